/*
 * Takes entries of the history back in a temporary workspace on the real disk, and checks both
 * what the undo answers and what the files then hold. The tests record edits under an entry, let
 * something else happen, before or during the undo, and then hand the entry's id to the undo.
 * Actions of the researcher get an entry per call, while those of the agent share one request id,
 * so edits made far apart can belong to one entry. A refused undo answers with the conflicting
 * paths and the labels of who wrote there. Several tests depend on exact timing, so the order of
 * their awaits matters.
 */
import { once } from 'node:events'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { openWorkspace } from '../../index'
import type { Workspace } from '../model/workspace'
import { serially } from '../serially'
import { newEntryId } from './entry-id'

async function workspaceWith(files: Record<string, string | Uint8Array>) {
  const temporary = await temporaryWorkspace({ files })
  const { workspace } = temporary
  const { history } = workspace
  /** One action of the researcher; gives the id of its entry. */
  const act = async (label: string, work: () => Promise<unknown>) => {
    let id = ''
    await history.within(label, async () => {
      // The id can be read only while the entry is current, so it is caught in here and handed out
      // once the work has ended.
      id = history.currentId()!
      await work()
    })
    return id
  }
  // Drawn once, before any edit: each call of `agent` goes on with the same request, and ids drawn
  // for later actions compare greater.
  const id = newEntryId()
  /** The agent's request, which goes on over several edits. */
  const agent = (work: () => Promise<unknown>) =>
    history.action({ id, actor: 'agent', label: 'Agent: tidy' }, work)
  // `undo` is taken off the workspace here and called on its own, so it has to work without its
  // receiver.
  return { ...temporary, history, act, agent, request: id, undo: workspace.undo }
}

type Each = Awaited<ReturnType<typeof workspaceWith>>

/**
 * Appending is a read and then a write. Both go in as one piece of work, since two appends that
 * interleave would lose a line.
 */
const add = (workspace: Workspace, path: string, line: string) =>
  serially(workspace, async () => {
    const text = await workspace.readFile(path)
    await workspace.writeFile(path, `${text}${line}\n`, { over: text })
  })

// The second column tells what to expect: null for an undo that succeeds, a list for one that is
// refused, with the labels that the conflict names.
test.each<[string, string[] | null, (each: Each) => unknown]>([
  [
    'a Note',
    ['Create note'],
    ({ workspace, act }) => act('Create note', () => add(workspace, 'notes.yaml', 'mine')),
  ],
  [
    'a Note that was undone',
    null,
    async ({ workspace, act, undo }) =>
      undo(await act('Create note', () => add(workspace, 'notes.yaml', 'mine'))),
  ],
  [
    'a Note that was undone, and the undoing too',
    ['Create note'],
    async ({ workspace, act, undo, history }) => {
      await undo(await act('Create note', () => add(workspace, 'notes.yaml', 'mine')))
      // An undo has an entry of its own, which is now first in the list. Undoing that brings the
      // Note's line back, and the conflict then names the Note's label, not that of an undo.
      await undo((await history.list())[0]!.id)
    },
  ],
  [
    'what the app keeps up in the same lines',
    null,
    ({ workspace, history }) =>
      history.action({ actor: 'you', owner: 'upkeep', label: 'Move' }, () =>
        workspace.writeFile('notes.yaml', 'OLD\nfirst\n'),
      ),
  ],
  [
    'what another program wrote',
    [],
    async ({ read, write }) => write('notes.yaml', `${await read('notes.yaml')}theirs\n`),
  ],
])('between two edits of one request: %s', async (_, by, between) => {
  const each = await workspaceWith({ 'notes.yaml': 'old\n' })
  const { workspace, agent, request, undo, read } = each
  await agent(() => add(workspace, 'notes.yaml', 'first'))
  await between(each)
  await agent(() => add(workspace, 'notes.yaml', 'second'))
  // Read before the undo, so that a refusal can be shown to have left the file exactly as it was.
  const text = await read('notes.yaml')
  const outcome = await undo(request)
  // An empty list counts as true: what another program wrote is a conflict too, only without a
  // label to name.
  if (by) {
    expect(outcome).toEqual({ undone: false, conflicts: [{ path: 'notes.yaml', by }] })
    expect(await read('notes.yaml')).toBe(text)
  } else {
    expect(outcome).toMatchObject({ undone: true })
    // Where the app had turned `old` into `OLD` between the edits, its own upkeep doesn't stand in
    // the way either, and the file still goes back to its first text.
    expect(await read('notes.yaml')).toBe('old\n')
  }
})

test('what another program adds within the millisecond after a save is its own', async () => {
  const { workspace, root, act, undo, read } = await workspaceWith({ 'notes.yaml': 'old\n' })
  // The thread reads the file in a tight loop and appends as soon as it sees `mine`, which puts
  // its write as close behind the save as can be.
  const other = new Worker(
    `const { appendFileSync, readFileSync } = require('node:fs')
    const { parentPort, workerData: file } = require('node:worker_threads')
    parentPort.postMessage('')
    while (!String(readFileSync(file)).includes('mine'));
    appendFileSync(file, 'theirs\\n')`,
    { eval: true, workerData: join(root, 'notes.yaml') },
  )
  // If the save never comes, the loop in the thread would run forever.
  onTestFinished(() => void other.terminate())
  // The thread has to be running before the save, or its write could come much later than the one
  // it is to follow.
  await once(other, 'message')
  // Listened for before the save: the thread may end while `act` is still at work, and an exit
  // that was missed would never be waited out.
  const ended = once(other, 'exit')
  const id = await act('Create note', () => add(workspace, 'notes.yaml', 'mine'))
  await ended
  expect(await undo(id)).toEqual({ undone: false, conflicts: [{ path: 'notes.yaml', by: [] }] })
  expect(await read('notes.yaml')).toBe('old\nmine\ntheirs\n')
})

test('an edit that was announced and never made takes nothing back', async () => {
  const { workspace, agent, request, undo, read, history } = await workspaceWith({ 'a.md': 'old' })
  // Only announced: no `after` follows, so the entry knows the file but no version that it made of
  // it. Putting `old` back would destroy the later text.
  await agent(() => history.before('a.md'))
  await workspace.writeFile('a.md', 'written later')
  expect(await undo(request)).toEqual({
    undone: false,
    conflicts: [{ path: 'a.md', by: ['Edit a.md'] }],
  })
  expect(await read('a.md')).toBe('written later')
})

test('typing can be undone though an agent announced an edit of the file meanwhile', async () => {
  const { workspace, history, agent, undo } = await workspaceWith({ 'plan.md': 'old' })
  const typing = await workspace.editFile('plan.md', 'old and new', null, 'old')
  await agent(() => history.before('plan.md')) // the researcher says no
  // Handing the id back goes on with the same entry, so one undo leads from `old and newer` past
  // `old and new` to `old`. The announcement in between wrote nothing and mustn't count as
  // somebody's change.
  await workspace.editFile('plan.md', 'old and newer', typing, 'old and new')
  expect(await undo(typing!)).toMatchObject({ undone: true })
  expect(await workspace.readFile('plan.md')).toBe('old')
})

test('what an agent goes on to do after its request was undone can be undone too', async () => {
  const { workspace, agent, request, undo, read, history } = await workspaceWith({ 'a.md': 'old' })
  for (const text of ['first', 'second']) {
    await agent(() => workspace.writeFile('a.md', text))
    const [entry] = (await history.list()).filter(({ actor }) => actor === 'agent')
    expect(entry).toMatchObject({ label: 'Agent: tidy', at: expect.any(String) })
    // In the first round the entry has the request's id. By the second that entry is undone, so
    // the same request gets a new entry with another id, which is first among the agent's.
    expect(entry!.id === request).toBe(text === 'first')
    expect(await undo(entry!.id)).toMatchObject({ undone: true })
    expect(await read('a.md')).toBe('old')
  }
})

test.each<[string, (each: Each, undo: () => Promise<unknown>) => Promise<unknown>]>([
  [
    'announced',
    async ({ agent, history, write }, undo) => {
      // `before` and `after` enclose a write that doesn't go through the workspace. The undo falls
      // between them, so the edit ends in a request that is already taken back.
      await agent(() => history.before('b.md'))
      await undo()
      await write('b.md', 'made after all')
      await agent(() => history.after('b.md'))
    },
  ],
  [
    'the second of its file',
    async ({ agent, history, workspace, write }, undo) => {
      await agent(() => workspace.writeFile('b.md', 'first'))
      await agent(() => history.before('b.md'))
      await undo()
      await write('b.md', 'made after all')
      await agent(() => history.after('b.md'))
    },
  ],
  [
    'under way in another program',
    async ({ root, dataRoot, request, write }, undo) => {
      // A second workspace on the same folder and data stands for the other program. It holds its
      // change open while the first one undoes the request.
      const other = await openWorkspace(root, { watch: false, dataRoot })
      await other.history.action({ id: request, actor: 'agent', label: 'Agent: tidy' }, () =>
        other.history.change('b.md', async () => {
          await undo()
          await write('b.md', 'made after all')
        }),
      )
      await other.close()
    },
  ],
])('an edit made after its request was undone can be undone too: %s', async (_, edit) => {
  const each = await workspaceWith({ 'a.md': 'old', 'b.md': 'old' })
  const { workspace, agent, request, undo, read, history } = each
  await agent(() => workspace.writeFile('a.md', 'new'))
  await edit(each, async () => expect(await undo(request)).toMatchObject({ undone: true }))
  expect([await read('a.md'), await read('b.md')]).toEqual(['old', 'made after all'])
  // The undone entry is marked with `undoneBy`, so this finds the one that took up the late edit.
  // It may list `b.md` only, as `a.md` was already put back.
  const late = (await history.list()).find(({ actor, undoneBy }) => actor === 'agent' && !undoneBy)
  expect(late?.files.map(({ path }) => path)).toEqual(['b.md'])
  expect(await undo(late!.id)).toMatchObject({ undone: true })
  expect(await read('b.md')).toBe('old')
})

function signal() {
  let give = () => {}
  const given = new Promise<void>((resolve) => {
    // A promise runs this function at once, so `give` is the real one by the time it is returned.
    give = resolve
  })
  return { given, give }
}

test('what is still under way is undone once it has ended, and its jobs go on in another entry', async () => {
  const { workspace, history, undo, read } = await workspaceWith({ 'a.md': 'old', 'b.md': 'copy' })
  let id = ''
  let job = Promise.resolve()
  const [undoAsked, undone] = [signal(), signal()]
  const merging = history.within('Merge', async () => {
    id = history.currentId()!
    await workspace.writeFile('a.md', 'merged')
    await history.before('b.md') // and then nothing for a while
    await undoAsked.given
    await workspace.remove('b.md')
    // Not awaited here, so Merge can end without it. The write waits until the undo is through,
    // and so needs an entry other than the undone one.
    job = undone.given.then(() => workspace.writeFile('c.md', 'c'))
  })
  // Waits until both files are in the entry, so that the undo is asked for in the middle of the
  // work.
  await expect.poll(async () => (await history.entry(id))?.files.length).toBe(2)
  // Not awaited yet: the undo waits for Merge to end, and Merge waits for the signal on the next
  // line. Awaiting it here would block both.
  const undoing = undo(id)
  undoAsked.give()
  expect(await undoing).toMatchObject({ undone: true })
  undone.give()
  expect([await read('a.md'), await read('b.md')]).toEqual(['old', 'copy'])
  await merging
  await job
  const late = (await history.list()).find(({ files }) => files[0]?.path === 'c.md')
  expect(await undo(late!.id)).toMatchObject({ undone: true })
  expect(await workspace.exists('c.md')).toBe(false)
})

test('who wrote since is named by when they wrote, not by when their request began', async () => {
  const { workspace, agent, act, undo, request } = await workspaceWith({ 'a.md': '', 'b.md': '' })
  await agent(() => workspace.writeFile('b.md', 'agent'))
  const mine = await act('Edit a.md', () => workspace.writeFile('a.md', 'mine'))
  await agent(() => workspace.writeFile('a.md', 'mine, the agent’s'))
  // Makes sure of the case: the request is older than this entry by its id, though the agent wrote
  // to `a.md` later. Going by ids would miss the agent.
  expect(mine > request).toBe(true)
  expect(await undo(mine)).toEqual({
    undone: false,
    conflicts: [{ path: 'a.md', by: ['Agent: tidy'] }],
  })
})

test('a change is found where its folder went', async () => {
  const { workspace, act, undo, read, root } = await workspaceWith({
    'studies/a/notes.md': 'notes',
    'studies/a/plan.md': 'plan',
    'studies/a/guide.md': 'guide',
  })
  const edit = await act('Edit', () => workspace.writeFile('studies/a/notes.md', 'better'))
  const removal = await act('Remove', () => workspace.remove('studies/a/plan.md'))
  const early = await act('Early', () => workspace.writeFile('studies/a/guide.md', 'early'))
  await act('Between', () => workspace.writeFile('studies/a/guide.md', 'between'))
  const renaming = await act('Rename study', () => workspace.rename('studies/a', 'studies/b'))
  await act('Late', () => workspace.writeFile('studies/b/guide.md', 'late'))
  // The conflict is told at the path the file has now, with the latest writer first. The renaming
  // itself isn't named, as it left the text alone.
  expect(await undo(early)).toEqual({
    undone: false,
    conflicts: [{ path: 'studies/b/guide.md', by: ['Late', 'Between'] }],
  })
  // The file was removed before the folder was renamed, and yet it comes back in `studies/b`,
  // beside the rest of its folder.
  expect(await undo(removal)).toMatchObject({ undone: true })
  expect(await read('studies/b/plan.md')).toBe('plan')
  expect(await undo(renaming)).toMatchObject({ undone: true })
  // Undoes the undoing of the rename, so the folder is `studies/b` again when the edit is taken
  // back.
  await undo((await workspace.history.list())[0]!.id)
  expect(await undo(edit)).toMatchObject({ undone: true })
  expect(await read('studies/b/notes.md')).toBe('notes')
  await expect(readFile(join(root, 'studies/a/notes.md'))).rejects.toThrow('ENOENT')
})

test('a Note taken while an undo runs stays, from this program or another', async () => {
  const files = Object.fromEntries(Array.from({ length: 40 }, (_, n) => [`s/${n}/notes.yaml`, '']))
  const { workspace, root, dataRoot, act, undo, read } = await workspaceWith(files)
  const paths = Object.keys(files)
  const other = await openWorkspace(root, { watch: false, dataRoot })
  for (const by of [workspace, other]) {
    const merge = await act('Merge codes', async () => {
      for (const path of paths) await add(workspace, path, 'merged')
    })
    const undoing = undo(merge)
    const notes = paths.map((path, n) => add(by, path, `note ${n}`))
    // The undo may succeed or be refused, depending on who comes first, so its answer isn't looked
    // at. It may not throw, though.
    await Promise.all([undoing, ...notes])
    for (const [n, path] of paths.entries()) expect(await read(path)).toContain(`note ${n}\n`)
  }
  await other.close()
})

test.each([
  ['putting files back', 'merged'],
  ['taking files away', null],
])('%s is taken back when another program’s editor is faster', async (_, text) => {
  const names = Array.from({ length: 60 }, (_, n) => `s/${n}.md`)
  const [first, last] = [names[0]!, names.at(-1)!] // the last is undone first
  // With a text, the files exist as `old` and the undo puts them back. Without one, the edit
  // creates them and the undo removes them.
  const files = text ? Object.fromEntries(names.map((name) => [name, 'old'])) : {}
  const { workspace, root, act, undo, read, history } = await workspaceWith(files)
  const now = (name: string) =>
    existsSync(join(root, name)) && readFileSync(join(root, name), 'utf8')
  const edit = await act('Edit all', async () => {
    for (const name of names) await workspace.writeFile(name, text ?? 'new')
  })
  const undoing = undo(edit)
  // Ends as soon as the last file is put back or gone, since `now` gives false for a missing one.
  // Each turn lets the undo go on in between.
  while (now(last) === (text ?? 'new')) await new Promise(setImmediate)
  writeFileSync(join(root, first), 'theirs') // at once: the undo goes on
  expect(await undoing).toEqual({ undone: false, conflicts: [{ path: first, by: [] }] })
  expect(await read(first)).toBe('theirs')
  // The files that were already undone have to return to what the edit made of them: one that was
  // overtaken calls off the whole undo, not just its own step.
  expect(new Set(await Promise.all(names.slice(1).map(read)))).toEqual(new Set([text ?? 'new']))
  // Only the edit itself is listed: an undo that was called off leaves no entry.
  expect(await history.list()).toHaveLength(1)
})
