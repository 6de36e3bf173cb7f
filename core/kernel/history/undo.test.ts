/*
 * Checks undo from end to end on real temporary folders: an action is recorded as one entry,
 * undone, and the files are compared with a snapshot. `workspaceWith` gives most tests their
 * shared helpers: `act` runs work as one entry and returns its id, and `content` takes the
 * snapshot. Changes made with the workspace's own methods are recorded, while `write` and node:fs
 * go around the History and can stand for another program. The last tests damage a stored version
 * or the log and expect undo to refuse and leave the files alone.
 */
import {
  link,
  readdir,
  readFile,
  rename,
  rm,
  stat,
  symlink,
  utimes,
  writeFile,
} from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { sha256 } from '../../system/hash'
import type { Workspace } from '../model/workspace'

async function workspaceWith(files: Record<string, string | Uint8Array> = {}) {
  const { workspace, root, write } = await temporaryWorkspace({ files })
  const { history } = workspace
  /** Every file with its text, and folders that are empty, one a line. */
  const content = async () => {
    const lines: string[] = []
    for (const name of await readdir(root, { recursive: true })) {
      const path = join(root, name)
      if (name.startsWith('.quillmoor')) continue
      // A folder with something in it shows through its files. An empty one gets a line such as
      // `reports/`, so a folder that undo forgets to remove makes the comparison fail.
      if (!(await stat(path)).isDirectory()) lines.push(`${name}: ${await readFile(path, 'utf8')}`)
      else if ((await readdir(path)).length === 0) lines.push(`${name}/`)
    }
    return lines.sort()
  }
  /** One action; gives the id of its entry. */
  const act = async (work: () => Promise<unknown>) => {
    await history.within('Tidy up', work)
    return (await history.list())[0]!.id
  }
  return { workspace, history, root, write, content, act, undo: workspace.undo }
}

const FILES = { 'studies/a/notes.md': 'notes', 'studies/a/plan.md': 'plan', 'talk.docx': 'Word' }

test.each<[string, (workspace: Workspace) => Promise<void>]>([
  ['a new file in new folders', (ws) => ws.writeFile('studies/b/c/new.md', 'new')],
  ['a deleted folder', (ws) => ws.remove('studies/a')],
  [
    'a file written, then moved with its folder, then written again',
    async (ws) => {
      await ws.writeFile('studies/a/notes.md', 'better')
      await ws.rename('studies/a', 'studies/b')
      await ws.writeFile('studies/b/notes.md', 'best')
      await ws.writeFile('studies/b/more.md', 'more')
    },
  ],
  [
    'a folder renamed twice',
    async (ws) => {
      await ws.rename('studies/a', 'studies/b')
      await ws.rename('studies/b', 'studies/c')
    },
  ],
  [
    'two files that changed places',
    async (ws) => {
      // The swap goes by way of x.md: in the end plan.md holds `better`, the former notes, and
      // notes.md holds `new plan`. Both names exist before and after, so undo has to follow the
      // moves to tell the files apart.
      await ws.writeFile('studies/a/notes.md', 'better')
      await ws.rename('studies/a/notes.md', 'studies/a/x.md')
      await ws.rename('studies/a/plan.md', 'studies/a/notes.md')
      await ws.rename('studies/a/x.md', 'studies/a/plan.md')
      await ws.writeFile('studies/a/notes.md', 'new plan')
    },
  ],
  [
    'a file replaced by another',
    async (ws) => {
      await ws.remove('studies/a/plan.md')
      await ws.rename('studies/a/notes.md', 'studies/a/plan.md')
      await ws.writeFile('studies/a/plan.md', 'joined')
      await ws.createFile('studies/a/notes.md', 'fresh')
    },
  ],
  [
    'a folder replaced by a file of its name',
    async (ws) => {
      await ws.remove('studies/a')
      await ws.createFile('studies/a', 'fresh')
    },
  ],
  [
    'a folder moved and then deleted',
    async (ws) => {
      await ws.rename('studies/a', 'studies/b')
      await ws.remove('studies/b')
    },
  ],
  [
    'a Word file sorted into a Study',
    async (ws) => {
      await ws.writeFile('studies/a/original.docx', 'Word')
      await ws.remove('talk.docx', { keep: true })
    },
  ],
])('%s: undone, and the undoing undone', async (_, work) => {
  const { workspace, history, content, act, undo } = await workspaceWith(FILES)
  const before = await content()
  const id = await act(() => work(workspace))
  const after = await content()
  expect(after).not.toEqual(before)

  expect(await undo(id)).toMatchObject({ undone: true, entry: { id, label: 'Tidy up' } })
  expect(await content()).toEqual(before)
  const [undoing] = await history.list()
  expect(undoing).toMatchObject({ label: 'Undo: Tidy up', undoes: id, actor: 'you' })
  expect(await history.entry(id)).toMatchObject({ undoneBy: undoing!.id })

  // An undo is an entry like others, so it can be undone too. The first entry keeps its `undoneBy`
  // all the same, which is why a second undo of `id` is refused.
  expect(await undo(undoing!.id)).toMatchObject({ undone: true })
  expect(await content()).toEqual(after)
  await expect(undo(id)).rejects.toThrow('“Tidy up” is already undone.')
})

test('what was done once the clock has been set back can be undone', async () => {
  const { workspace, content, act, undo } = await workspaceWith(FILES)
  // Only Date is faked, so timers still run. This write is dated five seconds ahead, and the next
  // entry, made by the real clock, seems older although it came later. Undoing that one must give
  // `mine`, not `notes`.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 })
  onTestFinished(() => void vi.useRealTimers())
  await workspace.writeFile('studies/a/notes.md', 'mine')
  vi.useRealTimers()
  const before = await content()
  await undo(await act(() => workspace.writeFile('studies/a/notes.md', 'better')))
  expect(await content()).toEqual(before)
})

test('nothing changes while a file was changed since, unless forced', async () => {
  const { workspace, write, content, act, undo } = await workspaceWith(FILES)
  const id = await act(async () => {
    await workspace.writeFile('studies/a/notes.md', 'mine')
    await workspace.writeFile('studies/a/plan.md', 'mine')
    await workspace.rename('talk.docx', 'studies/a/talk.docx')
  })
  // Three ways to be in conflict: an edit through the workspace is named by its label, a write
  // that goes around it leaves `by` empty, and a new talk.docx takes the old name that the move
  // back would need.
  await workspace.writeFile('studies/a/notes.md', 'later')
  await write('studies/a/plan.md', 'by another program')
  await write('talk.docx', 'another talk')
  const before = await content()
  expect(await undo(id)).toEqual({
    undone: false,
    conflicts: [
      { path: 'studies/a/notes.md', by: ['Edit notes.md'] },
      { path: 'studies/a/plan.md', by: [] },
      { path: 'studies/a/talk.docx', by: [] },
    ],
  })
  expect(await content()).toEqual(before)
  expect(await undo(id, { force: true })).toMatchObject({ undone: true })
  expect(await content()).toEqual([
    'studies/a/notes.md: notes',
    'studies/a/plan.md: plan',
    'studies/a/talk.docx: Word',
    'talk.docx: another talk',
  ])
})

test('a folder that took the name of a deleted one isn’t mistaken for it', async () => {
  const { workspace, content, act, undo } = await workspaceWith({
    'studies/a/plan.md': 'a',
    'studies/b/plan.md': 'b',
  })
  // Holds one state more than there are ids, five for four actions. Each round compares the newest
  // state and then undoes the action that led to it, so the state left at the end is the first
  // one.
  const states = [await content()]
  const ids: string[] = []
  for (const work of [
    () => workspace.writeFile('studies/a/plan.md', 'better'),
    () => workspace.remove('studies/a'),
    () => workspace.rename('studies/b', 'studies/a'),
    () => workspace.writeFile('studies/a/plan.md', 'best'),
  ]) {
    ids.push(await act(work))
    states.push(await content())
  }
  for (const id of ids.reverse()) {
    expect(await content()).toEqual(states.pop())
    expect(await undo(id)).toMatchObject({ undone: true })
  }
  expect(await content()).toEqual(states.pop())
})

test('folders left without files go, except at the top; what Finder left doesn’t hold them', async () => {
  const { workspace, write, content, act, undo } = await workspaceWith({ 'insights/.keep': '' })
  const id = await act(async () => {
    await workspace.writeFile('insights/views/a.yaml', 'a')
    await workspace.writeFile('reports/brands/b.yaml', 'b')
    await workspace.writeFile('surveys/x/y/c.csv', 'c')
  })
  await workspace.createFolder('reports/brands/logos')
  await write('reports/brands/.DS_Store', '')
  await write('surveys/x/.hidden', 'mine')
  await undo(id)
  // `logos` is empty and .DS_Store doesn't count, so `brands` goes, but `reports` stays because it
  // is at the top. `surveys/x` stays for .hidden, and only `y` below it goes.
  expect(await content()).toEqual(['insights/.keep: ', 'reports/', 'surveys/x/.hidden: mine'])
})

test('a recording taken away by undo comes back whole', async () => {
  const { workspace, root, write, act, undo, history } = await workspaceWith()
  // Six MiB is above MAX_FILE_BYTES and .mp4 is a media type, so the version is made with
  // shareFile and named by its size and by chance, not by a hash of its content.
  const recording = Buffer.alloc(6 * 1024 * 1024, 'sound')
  await write('talk.mp4', recording)
  const id = await act(() => workspace.remove('talk.mp4', { keep: true }))
  await undo(id)
  expect((await readFile(join(root, 'talk.mp4'))).equals(recording)).toBe(true)
  expect((await stat(join(root, 'talk.mp4'))).mode & 0o777).toBe(0o644)
  await undo((await history.list())[0]!.id)
  expect(await workspace.exists('talk.mp4')).toBe(false)
})

test('a recording that a forced undo writes over isn’t lost', async () => {
  const { workspace, write, act, content, undo, history } = await workspaceWith({
    'a.mp4': 'first',
  })
  const id = await act(() => workspace.remove('a.mp4', { keep: true }))
  // No entry has this text, so the undo itself has to keep a version of it before it writes
  // `first` over it.
  await write('a.mp4', 'second')
  await undo(id, { force: true })
  expect(await content()).toEqual(['a.mp4: first'])
  await undo((await history.list())[0]!.id)
  expect(await content()).toEqual(['a.mp4: second'])
})

test('undoing the oldest entry works though the undo pushes it out', async () => {
  const { workspace, root, write } = await temporaryWorkspace({ historyLimit: 2 })
  const { history } = workspace
  for (const name of ['a', 'b']) await write(`${name}.md`, name)
  await history.within('Oldest', async () => {
    for (const name of ['a', 'b']) await workspace.remove(`${name}.md`)
  })
  await workspace.writeFile('c.md', 'c')
  const [, oldest] = await history.list()
  const versions = join((await history.dir())!, 'blobs')
  // Two hours back, so that the versions look old to a sweep that goes by their times. The undo
  // still has to find them when it puts a.md and b.md back.
  const then = new Date(Date.now() - 7_200_000)
  for (const name of await readdir(versions)) await utimes(join(versions, name), then, then)
  // The History has room for two entries, so the undo, being the third, pushes out the one it
  // takes back. The outcome must still carry `undoneBy`, the later of the two ids that are left.
  const outcome = await workspace.undo(oldest!.id)
  expect(outcome).toMatchObject({
    undone: true,
    entry: { undoneBy: (await history.ids()).sort()[1] },
  })
  expect(await readFile(join(root, 'b.md'), 'utf8')).toBe('b')
  expect(await history.list()).toHaveLength(2)
})

test('a rename in letter case only can be undone where case doesn’t count', async () => {
  const { workspace, root, act, undo } = await workspaceWith({ 'notes.md': 'a' })
  const id = await act(() => workspace.rename('notes.md', 'Notes.md'))
  // The hard link lets the old name lead to the same file, as it does on a disk that ignores case.
  // Undo must not take notes.md for another file that is in the way.
  await link(join(root, 'Notes.md'), join(root, 'notes.md')) // one file at both names
  expect(await undo(id)).toMatchObject({ undone: true })
})

test('an entry that isn’t there can’t be undone', async () => {
  const { undo } = await workspaceWith()
  await expect(undo('0mjuohs00-abcdef')).rejects.toThrow(
    'No such entry in the History: 0mjuohs00-abcdef',
  )
})

const ELSEWHERE = 'f'.repeat(64)
// `notes` and the five zero bytes have the same length, so only the hash shows that damage. The
// link leads to the right content, so its hash would match, and only `lstat` in isWholeVersion
// tells that it isn't a plain file.
test.each<[string, (version: string) => Promise<unknown>]>([
  ['emptied', (version) => writeFile(version, '')],
  ['filled with zeros', (version) => writeFile(version, '\0\0\0\0\0')],
  ['gone', (version) => rm(version)],
  [
    'a link',
    async (version) => {
      await rename(version, join(dirname(version), ELSEWHERE))
      await symlink(ELSEWHERE, version)
    },
  ],
])('a version that is %s is not put back', async (_, damage) => {
  const { workspace, act, content } = await workspaceWith({ 'a.md': 'notes', 'b.md': 'other' })
  const entry = await act(async () => {
    await workspace.writeFile('b.md', 'changed')
    await workspace.writeFile('a.md', 'later')
  })
  await damage(join((await workspace.stateDir())!, 'history/blobs', sha256('notes')))
  await expect(workspace.undo(entry, { force: true })).rejects.toThrow('earlier version of a.md')
  expect(await content()).toEqual(['a.md: later', 'b.md: changed'])
})

test('what an entry calls a version leads nowhere else', async () => {
  const { workspace, act, content } = await workspaceWith({ 'a.md': 'notes' })
  const entry = await act(() => workspace.writeFile('a.md', 'later'))
  const state = (await workspace.stateDir())!
  // From `history/blobs`, `../../secret` leads to this file, so a path that was simply joined
  // would find something to copy. versionIn refuses the name because it isn't 64 hex digits.
  await writeFile(join(state, 'secret'), 'key')
  const log = join(state, 'history/entries', `${entry}.jsonl`)
  await writeFile(log, (await readFile(log, 'utf8')).replace(sha256('notes'), '../../secret'))
  await expect(workspace.undo(entry, { force: true })).rejects.toThrow('Not a version')
  expect(await content()).toEqual(['a.md: later'])
})
