import { writeFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { readSettledText } from './settled-text'

test('a file that is being written is not taken for an empty one', async () => {
  const file = join(await temporaryFolder(), 'notes.yaml')
  // However busy the machine, the file became empty just now.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await writeFile(file, '')
  const read = readSettledText(file)
  // Timers run in their order: the text is there before the second look.
  setTimeout(() => writeFileSync(file, 'notes: []\n'), 5)
  expect(await read).toBe('notes: []\n')
  await writeFile(file, '')
  expect(await readSettledText(file)).toBe('')
})
