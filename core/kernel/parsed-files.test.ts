/*
 * Checks how parsed values are kept per file and parser, and how long a read pass shares what it
 * looked up. Most tests open a temporary Workspace, read a file to fill what is kept, change the
 * disk, and read again. The order matters, because the first read leaves the signature and the
 * last good value that later reads are judged by. One test instead counts lookups from inside a
 * command, where `run` has already opened a pass.
 */
import { writeFileSync } from 'node:fs'
import { rename, unlink, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import { readYaml } from '../base/yaml'
import type { Module } from './model/module'
import { parsedFile, readPass, sharedInPass } from './parsed-files'
import { serially } from './serially'
import { watchFiles } from './unreadable-files'

/**
 * Values are kept by parser object, so each call returns a new one that shares nothing with
 * earlier calls. `parsed` gains one text per real parse, which shows whether a read was answered
 * from what was kept.
 */
function lines() {
  const parsed: string[] = []
  const parser = {
    name: 'lines',
    parse(text: string) {
      parsed.push(text)
      return text.split(' ')
    },
  }
  return { parser, parsed }
}

test('a file is parsed again only when it changed, whoever changed it', async () => {
  const { workspace, root, write } = await temporaryWorkspace({ files: { 'a.txt': 'a b' } })
  const { parser, parsed } = lines()
  const read = () => parsedFile(workspace, 'a.txt', parser)
  // The first read to get there stores its entry before its text has arrived, so the second finds
  // the same signature and waits for the same promise.
  expect(await Promise.all([read(), read()])).toEqual([
    ['a', 'b'],
    ['a', 'b'],
  ])
  await read()
  expect(parsed).toEqual(['a b'])

  await workspace.writeFile('a.txt', 'c d')
  expect(await read()).toEqual(['c', 'd'])
  // Same length, same time: a drive put another file there.
  await write('b.txt', 'e f')
  await utimes(join(root, 'a.txt'), 1, 1)
  await utimes(join(root, 'b.txt'), 1, 1)
  // Keeps 'c d' under the new time. Both files are now 3 bytes with the same modification time, so
  // after the rename the inode number still tells them apart.
  await read()
  await rename(join(root, 'b.txt'), join(root, 'a.txt'))
  expect(await read()).toEqual(['e', 'f'])
  await unlink(join(root, 'a.txt'))
  expect(await read()).toBeNull()
  expect(await parsedFile(workspace, '', parser)).toBeNull()
})

test('a file that doesn’t parse for a moment reads as before, and whoever shows it is told', async () => {
  const { workspace, write } = await temporaryWorkspace({ files: { 'a.yaml': 'a: 1\n' } })
  const parser = { name: 'yaml', parse: (text: string) => readYaml(text) ?? 'nothing' }
  const read = () => watchFiles(() => parsedFile(workspace, 'a.yaml', parser))
  expect(await read()).toEqual({ result: { a: 1 }, unreadable: [] })
  await write('a.yaml', 'a: 1\nb\n')
  const problem = 'Line 2: This line is no "key: value": a key ends with a colon and a space.'
  const told = { path: 'a.yaml', problem, isKept: true }
  expect(await read()).toEqual({ result: { a: 1 }, unreadable: [told] })
  // The broken text isn't parsed again here, yet the problem is told on each read, not just on the
  // one that found it.
  expect(await read()).toEqual({ result: { a: 1 }, unreadable: [told] })
  // A change built on what it held before would bring that back.
  expect(await serially(workspace, read)).toMatchObject({
    result: 'nothing',
    unreadable: [{ isKept: false }],
  })
  await write('a.yaml', 'a: 2\n')
  expect(await read()).toEqual({ result: { a: 2 }, unreadable: [] })
})

/**
 * Timers run in their order, however late: the text is there before the last look. And on a clock that
 * stands still, the file always became empty just now.
 */
function soonWriter(root: string): () => void {
  // Date alone is faked: the 150 ms timer below has to run for real.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  return () => void setTimeout(() => writeFileSync(join(root, 'a.txt'), 'c d'), 150)
}

test('a file that is emptied before it is written never reads as empty', async () => {
  const { workspace, root, write } = await temporaryWorkspace({ files: { 'a.txt': 'a b' } })
  const { parser } = lines()
  // Without this earlier read with words in it, an emptied file would get one look instead of 20,
  // and would be taken as empty.
  await parsedFile(workspace, 'a.txt', parser)
  const writeSoon = soonWriter(root)
  await write('a.txt', '')
  writeSoon()
  expect(await parsedFile(workspace, 'a.txt', parser)).toEqual(['c', 'd'])
})

test('nor does one that is emptied just after it was looked at', async () => {
  const { workspace, root, write } = await temporaryWorkspace({ files: { 'a.txt': 'a b' } })
  const [one, other] = [lines().parser, lines().parser]
  await parsedFile(workspace, 'a.txt', other)
  // Gives the file a new signature, so `other` has to read it inside the pass. With 'a b'
  // unchanged, its kept value would answer without opening the file.
  await write('a.txt', 'a b c')
  await readPass(workspace, async () => {
    // One look at the disk serves both.
    await parsedFile(workspace, 'a.txt', one)
    const writeSoon = soonWriter(root)
    await write('a.txt', '')
    writeSoon()
    expect(await parsedFile(workspace, 'a.txt', other)).toEqual(['c', 'd'])
  })
})

test('a command looks things up once, until it writes; its jobs look again', async () => {
  let looks = 0
  const seen: number[] = []
  const module: Module = {
    id: 'test',
    label: 'Test',
    entityTypes: [],
    folders: [],
    commands: {
      async look(workspace) {
        const look = async () => {
          seen.push(await sharedInPass(workspace, 'looks', async () => ++looks))
        }
        // The nested pass joins the command's own, so both calls get one answer.
        await Promise.all([look(), readPass(workspace, look)])
        await workspace.writeFile('a.txt', 'x')
        await look()
        await workspace.jobs.start({ kind: 'k', title: 't' }, async () => {
          await look()
          await look()
        }).result
        await look()
      },
    },
  }
  const { workspace } = await temporaryWorkspace({ modules: [module] })
  await workspace.run('test', 'look')
  // The first two looks share 1, and the write makes the next one load 2. The job runs outside the
  // pass and loads 3 and 4. Back in the command nothing was written since, so 2 still holds.
  expect(seen).toEqual([1, 1, 2, 3, 4, 2])
})

test('what a pass looked up is let go when it ends, though the files it read stay known', async () => {
  const { workspace } = await temporaryWorkspace({ files: { 'a.txt': 'a b' } })
  const { parser, parsed } = lines()
  const lookedUp = await readPass(workspace, async () => {
    await parsedFile(workspace, 'a.txt', parser)
    return new WeakRef(await sharedInPass(workspace, 'all Notes', async () => ({ notes: [] })))
  })
  // A WeakRef's target stays alive until the current job ends, so collecting has to wait for a
  // later turn.
  await wait(0)
  setFlagsFromString('--expose_gc')
  // The flag adds `gc` to contexts created after it is set, hence the new one.
  runInNewContext('gc')()
  expect(lookedUp.deref()).toBeUndefined()
  await parsedFile(workspace, 'a.txt', parser)
  expect(parsed).toEqual(['a b'])
})
