/*
 * Checks that a file is replaced or removed as a whole or not at all, by making the write fail or
 * another writer step in halfway. Nearly every test ends by listing the folder, since a temporary
 * file left behind would be a fault even where the content is right.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { removeIf, replaceWith, writeFileAtomic } from './atomic-file'

test('a write cut short leaves the file as it was, and says what to do', async () => {
  const folder = await temporaryFolder()
  const file = join(folder, 'notes.yaml')
  await writeFile(file, 'whole')
  const full = Object.assign(new Error('no space left on device'), { code: 'ENOSPC' })
  const cutShort = replaceWith(file, {}, async (temporary) => {
    await writeFile(temporary, 'ha')
    throw full
  })
  await expect(cutShort).rejects.toMatchObject({
    message: 'Not enough disk space. The disk is full. Free up space and try again.',
    code: 'ENOSPC',
  })
  expect(await readFile(file, 'utf8')).toBe('whole')
  expect(await readdir(folder)).toEqual(['notes.yaml'])
})

test('a file that is locked is named as such, not its temporary one', async () => {
  const folder = await temporaryFolder()
  const file = join(folder, 'notes.yaml')
  await writeFile(file, 'whole')
  const refused = { code: 'EPERM', syscall: 'rename' }
  // Stands in for a last rename that is refused. Its message has the temporary name, which must
  // not reach the user.
  const atLast = () => Promise.reject(Object.assign(new Error('.~notes.yaml.tmp'), refused))
  await expect(writeFileAtomic(file, 'new', { atLast })).rejects.toThrow(`Locked: ${file} can’t`)
  const elsewhere = join(folder, 'gone/notes.yaml')
  await expect(writeFileAtomic(elsewhere, 'new')).rejects.toMatchObject({ path: elsewhere })
  expect(await readdir(folder)).toEqual(['notes.yaml'])
})

test('the longest names that a disk takes can be written too', async () => {
  const folder = await temporaryFolder()
  // 84 characters of 3 bytes and `.md` make 255 bytes, the usual limit for a name. A temporary
  // name made by adding to it would be too long.
  const name = `${'日本語'.repeat(28)}.md`
  await writeFileAtomic(join(folder, name), 'a')
  await writeFileAtomic(join(folder, name), 'b')
  expect(await readdir(folder)).toEqual([name])
})

test('a file is removed only as it was seen, whoever writes it at that moment', async () => {
  const folder = await temporaryFolder()
  const file = join(folder, 'notes.md')
  const remove = (meanwhile = () => {}) =>
    removeIf(file, (aside) => {
      // Runs while the old file is set aside, as if another program wrote the path just then.
      meanwhile()
      return readFileSync(aside, 'utf8') === 'seen'
    })
  await writeFile(file, 'seen')
  // The old text was as seen and is removed; the new file in its place stays.
  expect(remove(() => writeFileSync(file, 'new'))).toBe(true)
  expect(await readFile(file, 'utf8')).toBe('new')
  expect(remove()).toBe(false)
  expect(await readFile(file, 'utf8')).toBe('new')
  // What was set aside isn't as seen, but putting it back would overwrite `newer`, so the later
  // text wins.
  expect(remove(() => writeFileSync(file, 'newer'))).toBe(false)
  expect(await readFile(file, 'utf8')).toBe('newer')
  expect(await readdir(folder)).toEqual(['notes.md'])
})
