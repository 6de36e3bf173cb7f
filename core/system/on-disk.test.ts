import { basename } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'

/** Names in the order in which they were asked onto the disk. */
const asked = vi.hoisted((): string[] => [])
vi.mock('node:fs/promises', async (original) => {
  const fs = await original<typeof import('node:fs/promises')>()
  const open = async (...given: Parameters<typeof fs.open>) => {
    const file = await fs.open(...given)
    const sync = file.sync.bind(file)
    file.sync = async () => {
      await sync()
      asked.push(basename(String(given[0])))
    }
    return file
  }
  return { ...fs, open }
})

// Other files' tests have loaded the real one, and go on with that.
vi.resetModules()
const { temporaryWorkspace } = await import('../../test/temporary-workspace')
afterAll(() => void vi.resetModules())

test('what is saved goes to the disk behind the save, versions before the entry that names them', async () => {
  const { workspace, root } = await temporaryWorkspace({ files: { 'a.md': 'old' } })
  asked.length = 0
  await workspace.writeFile('a.md', 'new')
  await workspace.rename('a.md', 'b.md')
  const isOf = (kind: RegExp) => (name: string) => kind.test(name)
  await expect
    .poll(() => asked)
    .toEqual(expect.arrayContaining(['b.md', basename(root), 'entries']))
  expect(asked.filter(isOf(/^[0-9a-f]{64}$/))).toHaveLength(2)
  expect(asked.findLastIndex(isOf(/^[0-9a-f]{64}$|^blobs$/))).toBeLessThan(
    asked.findIndex(isOf(/\.jsonl$/)),
  )
})
