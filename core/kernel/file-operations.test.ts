/*
 * Tests reading, saving, creating, renaming and removing through a Workspace on real temporary
 * folders, along with what History records of it. Many tests play a second program that writes
 * straight to the disk, before, during or after an operation. The rule behind them is that such
 * text is either left standing or can be brought back by undoing the entry. Where the timing can't
 * be forced, a test notes which side was first and accepts the outcome that fits.
 */
import { execFile } from 'node:child_process'
import { pbkdf2 } from 'node:crypto'
import fs, { existsSync, readFileSync, writeFileSync } from 'node:fs'
import {
  chmod,
  lstat,
  mkdir,
  readdir,
  readFile,
  rename,
  rmdir,
  stat,
  symlink,
  writeFile,
} from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { promisify } from 'node:util'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { openWorkspace } from '../index'
import { OvertakenError } from './model/errors'
import type { Workspace } from './model/workspace'
import { serially } from './serially'
import { asOnDisk } from './workspace-path'

const entries = async ({ history }: { history: { list(): Promise<unknown[]> } }) =>
  (await history.list()) as { id: string; label: string; files: unknown[]; moves: unknown[] }[]

/** As copies of recordings do: whatever waits for the disk waits long. Gives the way to end it. */
function keepBusy(): () => void {
  // Each of the twelve chains starts its next hash when the last one ends, so Node's small thread
  // pool, which also serves asynchronous file calls, stays full. Clearing the flag lets every
  // chain run out after its current hash.
  let isBusy = true
  const work = () => pbkdf2('a', 'b', 20_000, 64, 'sha512', () => isBusy && work())
  for (let n = 0; n < 12; n++) work()
  return () => {
    isBusy = false
  }
}

test('however a path is written, it is one file to History', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files: { 'a/n.md': 'one' } })
  await workspace.writeFile('./a/../a/n.md', 'two')
  await workspace.writeFile(join(root, 'a', 'n.md'), 'three')
  expect(await read('a/n.md')).toBe('three')
  expect((await entries(workspace)).map(({ files }) => files)).toEqual([
    [expect.objectContaining({ path: 'a/n.md', kind: 'changed' })],
    [expect.objectContaining({ path: 'a/n.md', kind: 'changed' })],
  ])
})

test('an é is the same however it was typed, and names stay as the disk has them', async () => {
  // The first is one character, the second an e followed by a combining accent. They look alike
  // but differ as strings, so a plain comparison would see two files.
  const [typed, there] = ['caf\u00e9', 'cafe\u0301']
  const { workspace, read } = await temporaryWorkspace({
    files: { [`${there}/${there}.md`]: 'one' },
  })
  await workspace.writeFile(`${typed}/${typed}.md`, 'two')
  await workspace.createFile(`${typed}/new.md`)
  expect(await read(`${there}/${there}.md`)).toBe('two')
  await expect(workspace.createFolder(typed)).rejects.toThrow('Already exists')
  expect((await workspace.list('')).map(({ name }) => name)).toContain(there)
  expect((await workspace.list(typed)).map(({ path }) => path)).toEqual([
    `${there}/${there}.md`,
    `${there}/new.md`,
  ])
  expect(await workspace.locate(`${typed}/${typed}.md`)).toMatchObject({
    file: `${there}/${there}.md`,
  })
})

test('what another program wrote since is read again, not written over', async () => {
  const { workspace, read, write } = await temporaryWorkspace({ files: { 'a.md': 'mine' } })
  const tries: string[] = []
  const add = () =>
    serially(workspace, async () => {
      const text = await workspace.readFile('a.md')
      tries.push(text)
      // Only the first try is disturbed: it read `mine`, so its save with `over: 'mine'` is
      // refused and `serially` runs the work again. The second try reads the agent's text and adds
      // to that.
      if (tries.length === 1) await write('a.md', 'mine, the agent’s')
      await workspace.writeFile('a.md', `${text}, mine again`, { over: text })
    })
  await add()
  expect(await read('a.md')).toBe('mine, the agent’s, mine again')
  const [entry] = await entries(workspace)
  await workspace.undo(entry!.id)
  expect(await read('a.md')).toBe('mine, the agent’s')
  // A lone 0xE9 byte is é in Latin-1 but no valid UTF-8, so the work must fail instead of being
  // tried again.
  await write('a.md', Buffer.from('caf\xe9', 'latin1'))
  await expect(add()).rejects.toThrow("a.md isn't UTF-8 text")
})

test('several programs add to one file at once, and nothing is lost', async () => {
  const { workspace, root, dataRoot, read } = await temporaryWorkspace({ files: { 'a.md': '' } })
  const others = await Promise.all(
    [1, 2].map(() => openWorkspace(root, { watch: false, dataRoot })),
  )
  const add = (each: Workspace, line: string) =>
    serially(each, async () => {
      // Reading and writing are two steps, and another program may write between them. `over`
      // makes the save fail then, so the line is added to the newer text.
      const text = await each.readFile('a.md')
      await each.writeFile('a.md', `${text}${line}\n`, { over: text })
    })
  const added = [workspace, ...others].map(async (each, program) => {
    for (let n = 0; n < 30; n++) await add(each, `${program}-${n}`)
  })
  await Promise.all(added)
  // Three programs with thirty different lines each give 90. A set is counted, so a line written
  // twice can't hide one that was lost.
  expect(new Set((await read('a.md')).trim().split('\n')).size).toBe(90)
  for (const other of others) await other.close()
})

test('listings leave out what isn’t the researcher’s, and what is neither file nor folder', async () => {
  const { workspace, root } = await temporaryWorkspace({
    files: {
      'b10.md': '',
      'b2.md': '',
      'É.md': '',
      'A/x.md': '',
      '.DS_Store': '',
      '.git/HEAD': '',
      'node_modules/m.js': '',
      '.~b2.md.0123456789ab.tmp': '',
      '.quillmoor/history/old': '',
      '.quillmoor/presence/me.json': '',
    },
  })
  await symlink('b2.md', join(root, 'link.md'))
  await promisify(execFile)('mkfifo', [join(root, 'pipe')])
  const socket = createServer().listen(join(root, 'socket'))
  const names = (await workspace.list('')).map(({ name }) => name)
  // Numbers sort by value, so `b2.md` precedes `b10.md`, and É sorts as a letter after b. The
  // link, the pipe and the socket are missing, as are the temporary file and the folders of other
  // tools.
  expect(names).toEqual(['.quillmoor', 'A', 'b2.md', 'b10.md', 'É.md'])
  expect(await workspace.list('gone')).toEqual([])
  // Inside `.quillmoor` just `workspace.json` shows; the history and presence files made above are
  // left out.
  expect((await workspace.tree()).children?.slice(0, 2)).toEqual([
    expect.objectContaining({ children: [expect.objectContaining({ name: 'workspace.json' })] }),
    {
      name: 'A',
      path: 'A',
      kind: 'dir',
      children: [{ name: 'x.md', path: 'A/x.md', kind: 'file' }],
    },
  ])
  // Nobody ever writes into the pipe, so reading it must not wait.
  await expect(workspace.readFile('pipe')).rejects.toThrow('isn’t an ordinary file')
  socket.close()
})

describe('writes stay inside the Workspace', () => {
  test.each([
    ['../out.md', 'Path is outside the Workspace: ../out.md'],
    ['/etc/out.md', 'Path is outside the Workspace: /etc/out.md'],
    ['away/new.md', 'away is a link that leads out of the Workspace'],
    ['away/deep/new.md', 'away is a link that leads out of the Workspace'],
    ['key', 'key is a link that leads out of the Workspace'],
    ['', 'the Workspace root'],
  ])('%s', async (path, message) => {
    // The folder outside is made for each row, so the check at the end shows whether any of the
    // calls reached through a link.
    const outside = await temporaryFolder('outside')
    await writeFile(join(outside, 'secret'), 'mine')
    const { workspace, root } = await temporaryWorkspace({ files: { 'a.md': 'a' } })
    await symlink(outside, join(root, 'away'))
    await symlink(join(outside, 'secret'), join(root, 'key'))
    await expect(workspace.writeFile(path, 'x')).rejects.toThrow(message)
    await expect(workspace.editFile(path, 'x', null)).rejects.toThrow(message)
    // The root has its own message for removing and renaming; the other rows fail for the same
    // reason as a write.
    await expect(workspace.remove(path)).rejects.toThrow(path ? message : 'Cannot delete')
    await expect(workspace.rename(path, 'b.md')).rejects.toThrow(path ? message : 'Cannot rename')
    if (path) {
      await expect(workspace.createFile(path)).rejects.toThrow(message)
      await expect(workspace.createFolder(path)).rejects.toThrow(message)
      // The target of a rename is checked as well as its source, or a good file could be moved out
      // through `away`.
      await expect(workspace.rename('a.md', path)).rejects.toThrow(message)
    }
    expect(await readdir(outside)).toEqual(['secret'])
    expect(await readFile(join(outside, 'secret'), 'utf8')).toBe('mine')
  })

  test('a link inside keeps working and stays a link', async () => {
    const { workspace, root, read } = await temporaryWorkspace({ files: { 'real/a.md': 'one' } })
    await symlink('real', join(root, 'short'))
    await symlink('real/a.md', join(root, 'a.md'))
    // The text goes to the file behind the link. Replacing the link itself would leave `real/a.md`
    // old and cut the two apart.
    await workspace.writeFile('a.md', 'two')
    await workspace.writeFile('short/b.md', 'new')
    expect(await read('real/a.md')).toBe('two')
    expect(await read('real/b.md')).toBe('new')
    expect((await lstat(join(root, 'a.md'))).isSymbolicLink()).toBe(true)
    // History records the real path, so a file reached through `short` and through `real` has one
    // line of versions.
    expect((await entries(workspace))[0]?.files).toEqual([
      expect.objectContaining({ path: 'real/b.md' }),
    ])
  })
})

describe('the text editor’s saves', () => {
  test('one stretch is one entry, until somebody else writes or it is undone', async () => {
    const { workspace, write } = await temporaryWorkspace({ files: { 'a.md': '0' } })
    const first = await workspace.editFile('a.md', '1', null)
    expect(await workspace.editFile('a.md', '2', first)).toBe(first)
    // The file already holds `2`, so nothing is written and the given stretch comes back.
    expect(await workspace.editFile('a.md', '2', first)).toBe(first)
    await write('a.md', 'theirs')
    // The editor last knew `2` but the disk holds `theirs`, so the save is refused before anything
    // is recorded.
    await expect(workspace.editFile('a.md', '3', first, '2')).rejects.toThrow(
      'a.md was changed meanwhile.',
    )
    // Now `over` matches the disk, yet the file no longer holds what the first stretch left. The
    // save therefore starts an entry of its own, and undoing it can't take the other program's
    // text along.
    const second = await workspace.editFile('a.md', '3', first, 'theirs')
    expect(second).not.toBe(first)
    await workspace.undo(second!)
    expect(await workspace.editFile('a.md', '4', second)).not.toBe(second)
    // Newest first: the save after the undo, the undo, the second stretch, and the first stretch
    // with its two saves in one entry.
    expect((await entries(workspace)).map(({ label }) => label)).toEqual([
      'Edit a.md',
      'Undo: Edit a.md',
      'Edit a.md',
      'Edit a.md',
    ])
  })

  test.each([
    ['a Latin-1 table', Buffer.from('name;caf\xe9\n', 'latin1')],
    ['a picture', Buffer.from([0x89, 0x50, 0x4e, 0x47, 0xff, 0x00])],
  ])('%s isn’t ruined by a save', async (_what, bytes) => {
    const { workspace, root } = await temporaryWorkspace({ files: { 'data.csv': bytes } })
    // What is shown has lost the bytes that aren't UTF-8, so saving it would write the loss back.
    // The bytes on the disk are compared for that reason.
    const shown = await workspace.readFile('data.csv')
    await expect(workspace.editFile('data.csv', `${shown}x`, null)).rejects.toThrow(
      "data.csv isn't UTF-8 text",
    )
    expect(await readFile(join(root, 'data.csv'))).toEqual(bytes)
    expect(await entries(workspace)).toEqual([])
  })
})

test('a new file or folder never replaces what is there', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files: { 'a.md': 'mine' } })
  // A link to nothing still takes the name, though asking whether its target exists would say no.
  await symlink('nowhere', join(root, 'dangling'))
  for (const path of ['a.md', 'dangling']) {
    await expect(workspace.createFile(path, 'x')).rejects.toThrow(`Already exists: ${path}`)
    await expect(workspace.createFolder(path)).rejects.toThrow(`Already exists: ${path}`)
  }
  // All three may find the name free at first; the exclusive save lets just one of them through.
  const made = await Promise.allSettled([1, 2, 3].map((n) => workspace.createFile('n.md', `${n}`)))
  expect(made.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect(await read('a.md')).toBe('mine')
})

test.each([
  ['with its folder', false],
  ['and left its folder empty', true],
])('a Workspace whose drive is away %s isn’t made anew by a save', async (_, leavesFolder) => {
  const { workspace, root, read } = await temporaryWorkspace({ files: { 'a/n.md': 'kept' } })
  await workspace.remove('a/n.md')
  const [entry] = await entries(workspace)
  await rename(root, `${root}-away`)
  // An unplugged drive can leave its empty mount point behind, so a folder at the root's path is
  // no proof that the Workspace is there.
  if (leavesFolder) await mkdir(root)
  const works = [
    () => workspace.editFile('a/n.md', 'typed', null),
    () => workspace.createFolder('b'),
    () => workspace.undo(entry!.id),
    () => workspace.scaffold(),
  ]
  for (const work of works) await expect(work()).rejects.toThrow('Connect its drive')
  // Neither a new folder nor any file in the empty one may appear, or the work would land beside
  // the real Workspace.
  expect(await readdir(root).catch(() => null)).toEqual(leavesFolder ? [] : null)
  if (leavesFolder) await rmdir(root)
  await rename(`${root}-away`, root)
  await workspace.undo(entry!.id)
  expect(await read('a/n.md')).toBe('kept')
})

test('what another program writes just before a file is replaced can be brought back', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files: { 'a.md': 'old' } })
  const idle = keepBusy()
  const saving = workspace.writeFile('a.md', 'mine')
  // The entry shows up once History has taken the old version, which is before the new text is in
  // place. That gap is where the other program writes.
  await expect.poll(() => entries(workspace), { interval: 1 }).toHaveLength(1)
  // Reading and writing are synchronous, so nothing else in this process runs between them. If the
  // save was quicker, `theirs` isn't written and undoing must give `old`.
  const isFirst = readFileSync(join(root, 'a.md'), 'utf8') === 'old'
  if (isFirst) writeFileSync(join(root, 'a.md'), 'theirs')
  await saving
  idle()
  expect(await read('a.md')).toBe('mine')
  await workspace.undo((await entries(workspace))[0]!.id)
  expect(await read('a.md')).toBe(isFirst ? 'theirs' : 'old')
})

test('what another program writes in the very moment of a save is never replaced unseen', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files: { 'a.md': 'old' } })
  const file = join(root, 'a.md')
  const theirs: string[] = []
  const { linkSync } = fs
  // After the last look, and before the new text is there.
  const linked = vi.spyOn(fs, 'linkSync').mockImplementation((from, to) => {
    linkSync(from, to)
    // The real link is made first, then the other program writes, once for each text waiting in
    // `theirs`. With the list empty, the call behaves as usual.
    if (from === file && theirs.length > 0) writeFileSync(file, theirs.pop()!)
  })
  // Modules that import `linkSync` by name see the replaced function only after this call, and the
  // real one again only after the second.
  syncBuiltinESMExports()
  onTestFinished(() => {
    linked.mockRestore()
    syncBuiltinESMExports()
  })
  theirs.push('theirs')
  // With `over` the caller asked for one certain text, so the save gives up and the other
  // program's text stays.
  await expect(workspace.writeFile('a.md', 'mine', { over: 'old' })).rejects.toThrow(OvertakenError)
  expect(await read('a.md')).toBe('theirs')
  theirs.push('theirs again')
  // Without `over` the save goes through, but only after `theirs again` is in History, which is
  // why undoing brings back that text and not `theirs`.
  await workspace.writeFile('a.md', 'mine')
  expect(await read('a.md')).toBe('mine')
  await workspace.undo((await entries(workspace))[0]!.id)
  expect(await read('a.md')).toBe('theirs again')
  // Neither the refused save nor the finished one leaves a temporary file behind.
  expect(await readdir(root)).toEqual(['.quillmoor', 'a.md'])
})

describe('renaming', () => {
  test.each([
    ['', 'b', 'Cannot rename the Workspace root'],
    ['a', 'a/b', 'Cannot move a into itself'],
    ['a', 'c.md', 'Already exists: c.md'],
    ['gone', 'b', 'ENOENT'],
  ])('%s to %s is refused', async (from, to, message) => {
    const { workspace } = await temporaryWorkspace({ files: { 'a/x.md': '', 'c.md': '' } })
    await expect(workspace.rename(from, to)).rejects.toThrow(message)
  })

  test('never replaces what another program makes meanwhile, however busy this one is', async () => {
    const { workspace, root, read } = await temporaryWorkspace({ files: { 'a.md': 'mine' } })
    const idle = keepBusy()
    // The rename may rightly be refused when the other program gets there first, so its failure is
    // swallowed and the file's content decides.
    const renaming = workspace.rename('a.md', 'new/b.md').catch(() => undefined)
    // The parent folder is made before the move, so its appearance marks the start of the gap in
    // which another program could take the name.
    await expect.poll(() => workspace.exists('new'), { interval: 1 }).toBe(true)
    await setTimeout(5)
    const isFree = !existsSync(join(root, 'new/b.md'))
    if (isFree) writeFileSync(join(root, 'new/b.md'), 'theirs')
    await renaming
    idle()
    expect(await read('new/b.md')).toBe(isFree ? 'theirs' : 'mine')
  })

  test('moves a folder into one that isn’t there yet, as one entry', async () => {
    const { workspace, read } = await temporaryWorkspace({ files: { 'a/x.md': 'x' } })
    await workspace.rename('a', 'new/b')
    expect(await read('new/b/x.md')).toBe('x')
    expect(await entries(workspace)).toMatchObject([
      { label: 'Rename a', files: [], moves: [{ from: 'a', to: 'new/b' }] },
    ])
  })
})

test('removing a folder keeps every version, and an empty one leaves no entry', async () => {
  const { workspace, root, read } = await temporaryWorkspace({
    files: { 'a/x.md': 'x', 'a/b/y.md': 'y', 'a/b/video.mp4': 'v' },
  })
  // `keep` has every version stored whatever its type or size, so the video comes back as well.
  await workspace.remove('a', { keep: true })
  expect(await workspace.exists('a')).toBe(false)
  const [entry] = await entries(workspace)
  await workspace.undo(entry!.id)
  expect([await read('a/b/y.md'), await read('a/b/video.mp4')]).toEqual(['y', 'v'])
  await mkdir(join(root, 'empty'))
  await workspace.remove('empty')
  // These are the removal and its undo; the empty folder had no file to keep and added nothing.
  expect(await entries(workspace)).toHaveLength(2)
})

test('a text that holds something else by now isn’t removed', async () => {
  const { workspace, read } = await temporaryWorkspace({ files: { 'a.md': 'agent’s' } })
  await expect(workspace.remove('a.md', { over: 'merged' })).rejects.toThrow(OvertakenError)
  expect(await read('a.md')).toBe('agent’s')
  await workspace.remove('a.md', { over: 'agent’s' })
  expect(await workspace.exists('a.md')).toBe(false)
  // The refused removal stays as an entry without files, older than the one that worked.
  const [removal, refused] = await entries(workspace)
  expect(refused?.files).toEqual([])
  await workspace.undo(removal!.id)
  expect(await read('a.md')).toBe('agent’s')
})

test('what an agent writes into a folder that is being removed can be brought back', async () => {
  // The large recording makes keeping the versions slow enough for the writes below to fall within
  // it.
  const { workspace, root, read } = await temporaryWorkspace({
    files: { 'a/talk.mp4': Buffer.alloc(50_000_000, 'sound'), 'a/notes.md': 'old' },
  })
  const removing = workspace.remove('a', { keep: true })
  const versions = join((await workspace.history.dir())!, 'blobs')
  // The first stored version shows that the removal has already looked at the folder, so both
  // writes come after that look.
  await expect
    .poll(async () => (await readdir(versions).catch(() => [])).length, { interval: 1 })
    .toBeGreaterThan(0)
  await writeFile(join(root, 'a/notes.md'), 'agent’s')
  await writeFile(join(root, 'a/new.md'), 'agent’s')
  await removing
  expect(await workspace.exists('a')).toBe(false)
  await workspace.undo((await entries(workspace))[0]!.id)
  expect([await read('a/notes.md'), await read('a/new.md')]).toEqual(['agent’s', 'agent’s'])
})

test.runIf(process.platform === 'linux')('a file whose name is no text isn’t removed', async () => {
  const { workspace, root } = await temporaryWorkspace({ files: { 'zip/a.md': 'a' } })
  // The path is built from bytes because a JavaScript string can't carry a lone 0xE9; in a listing
  // it turns into U+FFFD, which no longer leads to the file.
  const file = Buffer.concat([Buffer.from(`${root}/zip/caf`), Buffer.from([0xe9])])
  await writeFile(file, 'precious')
  await expect(workspace.remove('zip')).rejects.toThrow("The name of zip/caf\ufffd can't be read.")
  expect(await readFile(file, 'utf8')).toBe('precious')
})

test('a write keeps the file’s permissions', async () => {
  const { workspace, root } = await temporaryWorkspace({ files: { 'run.sh': 'echo' } })
  await chmod(join(root, 'run.sh'), 0o750)
  await workspace.writeFile('run.sh', 'echo 2')
  // The mask drops the bits for the file type and leaves the permissions. A save puts a new file
  // in place, so the mode has to be carried over.
  expect((await stat(join(root, 'run.sh'))).mode & 0o777).toBe(0o750)
})

test('a path typed in other letters is the file’s own where the disk finds it so', async () => {
  const { root } = await temporaryWorkspace({ files: { 'studies/Checkout/Plan.md': 'Aims' } })
  // With `true` each part takes the spelling found on the disk. `New.md` isn't there, so it stays
  // as typed below the corrected folders; with `false` the whole path stays as typed.
  expect(asOnDisk(root, 'Studies/checkout/PLAN.md', true)).toBe('studies/Checkout/Plan.md')
  expect(asOnDisk(root, 'studies/checkout/New.md', true)).toBe('studies/Checkout/New.md')
  expect(asOnDisk(root, 'studies/checkout', false)).toBe('studies/checkout')
})
