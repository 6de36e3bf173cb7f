import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { readSettledText } from './settled-text'

test('a file that is being written is not taken for an empty one', async () => {
  const file = join(await temporaryFolder(), 'notes.yaml')
  await writeFile(file, '')
  const read = readSettledText(file)
  setTimeout(() => writeFile(file, 'notes: []\n'), 5)
  expect(await read).toBe('notes: []\n')
  await writeFile(file, '')
  expect(await readSettledText(file)).toBe('')
})
