/*
 * Holds the ways of reading a file to one rule: only ordinary files are read, and no further than
 * the size the system gives. The first two tests hand the same odd files to the readers, once with
 * a pipe and an endless device, once with a file that claims to be empty. The last one goes
 * through the sources and finds code that imports Node's own reading functions, which would get
 * round that rule.
 */
import { execFileSync } from 'node:child_process'
import { readdir, readFile as readSource, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { sha256OfFile } from './hash'
import { hasEnd, openFile, readFile, readFileNow, streamFile } from './read-file'
import { readSettledText } from './settled-text'

/**
 * Each takes a path and returns a promise; the `async` around `readFileNow` turns what it throws
 * into a rejection, as `rejects` needs.
 */
const readers: [string, (path: string) => Promise<unknown>][] = [
  ['readFile', readFile],
  ['readFileNow', async (path) => readFileNow(path)],
  ['readSettledText', readSettledText],
  ['openFile', async (path) => (await openFile(path)).file.close()],
  ['streamFile', sha256OfFile],
]

test.skipIf(process.platform === 'win32')('what never ends is never read', async () => {
  const folder = await temporaryFolder()
  const at = (name: string) => join(folder, name)
  // With no writer at its other end, a plain open of this pipe for reading would wait for ever.
  execFileSync('mkfifo', [at('pipe')])
  await symlink('/dev/zero', at('zeros'))
  await writeFile(at('notes.yaml'), 'notes: []\n')
  await symlink(at('notes.yaml'), at('link'))
  for (const [name, read] of readers) {
    for (const odd of ['pipe', 'zeros'])
      await expect(read(at(odd)), `${name} of ${odd}`).rejects.toThrow('isn’t an ordinary file')
    await read(at('link'))
    expect(await hasEnd(at('zeros'))).toBe(false)
    await expect(read(at('nothing')), name).rejects.toMatchObject({ code: 'ENOENT' })
  }
  expect(await readFile(at('link'), 'utf8')).toBe('notes: []\n')
  // Both ends count: bytes 2 to 4 of `notes: []` are `tes`.
  expect(await text(await streamFile(at('link'), { start: 2, end: 4 }))).toBe('tes')
})

test.runIf(process.platform === 'linux')('nothing is read beyond its size', async () => {
  // An ordinary file, by what the system says of it, of no size and without an end.
  const endless = '/proc/self/pagemap'
  expect(await readFile(endless)).toHaveLength(0)
  expect(readFileNow(endless)).toHaveLength(0)
  expect(await readSettledText(endless)).toBe('')
  expect(await text(await streamFile(endless))).toBe('')
  // A size of 0 settles nothing, so `hasEnd` tries one byte: only a read that succeeds with 0
  // bytes, as for the empty file below, means there is an end.
  expect(await hasEnd(endless)).toBe(false)
  const empty = join(await temporaryFolder(), 'empty.csv')
  await writeFile(empty, '')
  expect(await hasEnd(empty)).toBe(true)
})

const ALLOWED = [
  // These open files to write them.
  'app/download-file.ts',
  'core/sessions/recording/copy-in.ts',
  'core/system/on-disk.ts',
  'core/system/read-file.ts',
]

test('nobody reads files past it', async () => {
  const root = fileURLToPath(new URL('../..', import.meta.url))
  const reading = /import[^;]*?\b(readFile|readFileSync|createReadStream|open)\b[^;]*?from 'node:fs/
  const past: string[] = []
  for (const area of ['core', 'app', 'cli'])
    for (const name of await readdir(join(root, area), { recursive: true })) {
      const path = `${area}/${name}`
      if (!/(?<!\.test)\.ts$/.test(path) || ALLOWED.includes(path)) continue
      const source = await readSource(join(root, path), 'utf8')
      // Cut out one import at a time, since `[^']` stops at the first quote; the names of one
      // import are then never matched with the module of another.
      for (const [line] of source.matchAll(/^import [^']*? from 'node:fs(?:\/promises)?'/gm))
        if (reading.test(line)) past.push(path)
    }
  expect(past, 'read with core/system/read-file.ts instead').toEqual([])
})
