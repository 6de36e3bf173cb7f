/*
 * Checks `UndoHistory` against real folders: how changes are gathered into entries, which versions
 * are kept and for how long, and what survives failures, wrong clocks and other processes. Most
 * tests get a fresh history from one helper, make changes through it, and then read the entries
 * back, newest first. Some reach past it into the state folder, to damage, age or count the logs
 * and versions stored there. Others set the clock or build ids with an earlier time in them, since
 * age is judged by both.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  appendFile,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rm,
  stat,
  utimes,
  writeFile,
} from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'esbuild'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import type { HistoryEntry } from '../model/history'
import { entryTime, newEntryId } from './entry-id'
import { agentLabel, labelSkill } from './labels'
import { recordable, UndoHistory } from './undo-history'

const HOUR = 3_600_000
const stops: (() => Promise<void>)[] = []
afterEach(async () => {
  // `splice(0)` empties the list as it hands it over, so the hook after the next test doesn't
  // remove the same folders again.
  for (const stop of stops.splice(0)) await stop()
})

async function temporaryHistory(limit?: number) {
  const root = await mkdtemp(join(tmpdir(), 'history-'))
  // State lies outside `root`, so the logs and versions don't turn up among the files under test.
  const state = await mkdtemp(join(tmpdir(), 'history-state-'))
  stops.push(async () => {
    for (const folder of [root, state]) await rm(folder, { recursive: true })
  })
  const history = new UndoHistory(root, async () => state, limit)
  // Goes through `change`, so it is recorded. Where a test calls `writeFile` on `root` directly,
  // it sets up content that History isn't told of.
  const write = (path: string, text: string | Uint8Array) =>
    history.change(path, () => writeFile(join(root, path), text))
  return { history, root, state, write }
}

test('one action is one entry, with each file from its first version to its last', async () => {
  const { history, root, write } = await temporaryHistory()
  await writeFile(join(root, 'b'), 'old')
  await writeFile(join(root, 'c'), 'same')
  let id: string | undefined
  await history.action({ actor: 'agent', label: 'Tidy up', run: 's1' }, async () => {
    id = history.currentId()
    // Side by side, as commands write: the entry's header must still come first.
    await Promise.all([write('a', '1'), write('b', 'x'), write('c', 'y')])
    // An action within an action joins the outer one: its label shows nowhere, and its change to
    // `b` counts for `Tidy up`.
    await history.action({ actor: 'you', label: 'ignored' }, () => write('b', 'new'))
    await write('c', 'same')
    await history.change('b', () => rm(join(root, 'b')))
  })
  const [entry, ...others] = await history.list()
  expect(others).toEqual([])
  expect(entry).toMatchObject({ id, actor: 'agent', label: 'Tidy up', run: 's1', moves: [] })
  // `c` went from `same` to `y` and back to `same`, so it isn't listed. `b` went through `x` and
  // `new` before it was removed, and counts as one deletion.
  expect(entry?.files.map(({ path, kind }) => `${path} ${kind}`).sort()).toEqual([
    'a added',
    'b deleted',
  ])
  // The version before the entry's first change to `b`, not the `new` that stood there just before
  // the removal.
  const before = entry!.files.find((file) => file.path === 'b')!.before!
  expect(Buffer.from(await history.blob(before)).toString()).toBe('old')
})

test('outside an action each change is an entry; work that changes nothing leaves none', async () => {
  const { history, write } = await temporaryHistory()
  // Asking for the current id must not by itself leave an entry behind: the list below has none
  // for it.
  await history.within('Look around', () => history.currentId())
  await write('notes.md', 'a')
  await history.moved('notes.md', 'sub/other.md')
  await history.change('.quillmoor/skills.json', () => undefined)
  expect((await history.list()).map((entry) => entry.label)).toEqual([
    'Rename notes.md',
    'Edit notes.md',
  ])
  // The match is on a whole name in the path: `.git` counts below another folder too, while
  // `.quillmoor-notes.md` merely begins like the app's folder and is recorded. The empty path is
  // the root itself.
  expect(['a/.git/x', '.quillmoor', '', '.quillmoor-notes.md'].map(recordable)).toEqual([
    false,
    false,
    false,
    true,
  ])
})

test('what the app keeps up all day pushes out nothing that somebody did', async () => {
  const { history, write } = await temporaryHistory(3)
  for (const text of ['first', 'second']) {
    await write('plan.md', text)
    for (const place of ['1', '2', '3'])
      await history.action({ actor: 'you', owner: 'upkeep', label: 'Move' }, () =>
        write('notes.yaml', text + place),
      )
  }
  const labels = (await history.list()).map(({ label }) => label)
  // Eight actions under a limit of 3. Counting from the newest would leave three times `Move` and
  // neither edit. Instead both edits stay, with a single `Move` between them, though three were
  // made after the second edit.
  expect(labels).toEqual(['Edit plan.md', 'Move', 'Edit plan.md'])
})

test('whose an entry of an earlier version is shows in its label', async () => {
  const { history, write } = await temporaryHistory()
  for (const label of ['Merge conflict copy a', 'Read source notes', 'Edit a'])
    await history.within(label, () => write('a', label))
  // `within` passes no owner, so it has to come from the label. The newest is first, so the
  // answers stand in the reverse order of the labels above.
  expect((await history.list()).map(({ owner }) => owner)).toEqual([
    undefined,
    'upkeep',
    'teammate',
  ])
})

test.each([
  ['a.txt', 5 * 1024 * 1024, 'kept'],
  ['a.txt', 5 * 1024 * 1024 + 1, 'left out'],
  ['a.PNG', 2 * 1024 * 1024, 'kept'],
  ['a.PNG', 2 * 1024 * 1024 + 1, 'left out'],
  ['a.pdf', 1, 'left out'],
])('a changed %s of %i bytes is %s', async (name, bytes, outcome) => {
  const { history, root, write } = await temporaryHistory()
  await writeFile(join(root, name), Buffer.alloc(bytes))
  await write(name, 'new')
  // The limit itself is still within: 5 MiB of `.txt` and 2 MiB of `.PNG` are kept, one byte more
  // is not. A `.pdf` is left out even at one byte.
  expect(await history.list()).toHaveLength(outcome === 'kept' ? 1 : 0)
  const remove = () => rm(join(root, name))
  // Filled with ones, where the first content was zeros, so the removal has a version of its own
  // to keep.
  await writeFile(join(root, name), Buffer.alloc(bytes, 1))
  // With `force` the size and the kind of file no longer matter: even the large ones and the
  // `.pdf` must come back in full length.
  await history.change(name, remove, { force: true })
  const [removal] = await history.list()
  expect((await history.blob(removal!.files[0]!.before!)).length).toBe(bytes)
})

test('only the owner can read what History keeps', async () => {
  const { state, write } = await temporaryHistory()
  await write('survey.csv', 'name\nAna\n')
  // `mode` also holds the type of file: a plain file with 0o100600 becomes `600` once the mask has
  // dropped that.
  const modes = async (path: string) => ((await stat(join(state, path))).mode & 0o777).toString(8)
  const [version] = await readdir(join(state, 'history/blobs'))
  const [log] = await readdir(join(state, 'history/entries'))
  expect(
    await Promise.all(
      ['history', 'history/blobs', `history/blobs/${version}`, `history/entries/${log}`].map(modes),
    ),
  ).toEqual(['700', '700', '600', '600'])
})

test('a version that could not be written whole is no version', async () => {
  const { history, root, state, write } = await temporaryHistory()
  await write('a', 'precious')
  const versions = join(state, 'history/blobs')
  const [version] = await readdir(versions)
  await writeFile(join(versions, version!), 'prec') // as a power cut leaves it
  // The removal has the same content to keep as the damaged version. Were it enough that such a
  // version exists, undo would bring back `prec`.
  await history.change('a', () => rm(join(root, 'a')))
  const [removal] = await history.list()
  expect(Buffer.from(await history.blob(removal!.files[0]!.before!)).toString()).toBe('precious')
})

test('the oldest entries go, and versions that no entry has named for an hour', async () => {
  const { history, state, write } = await temporaryHistory(2)
  const folder = join(state, 'history/blobs')
  const age = async (...files: string[]) => {
    const then = new Date(Date.now() - 2 * HOUR)
    for (const file of files) await utimes(join(state, 'history', file), then, then)
  }
  await write('a', '1')
  const [first] = await readdir(folder)
  await write('b', '2')
  await write('c', '3')
  expect((await history.list()).map((entry) => entry.label)).toEqual(['Edit c', 'Edit b'])
  // The version of `a` is still there though its entry has gone: it is too new to be swept. An
  // entry being written elsewhere may not have named its version yet.
  expect(await readdir(folder)).toHaveLength(3)
  await age('swept', ...(await readdir(folder)).map((name) => `blobs/${name}`))
  await write('d', '2') // renews the version that b shares
  expect(await readdir(folder)).not.toContain(first)
  // Left are `2`, which the entry of `d` names, and `3`, which that of `c` names. The latter is
  // two hours old as well, but being named keeps it.
  expect(await readdir(folder)).toHaveLength(2)
  // Entries of over a month go too, however few there are.
  const old = `${(Date.now() - 31 * 24 * HOUR).toString(36).padStart(9, '0')}-abcdef`
  // The id alone makes this entry old: the part before the hyphen is its time in base 36, padded
  // to nine digits so that ids sort as text in the order of their times.
  await history.action({ id: old, actor: 'you', label: 'Old' }, () => write('e', '5'))
  await write('f', '6')
  expect(await history.entry(old)).toBeNull()
})

test('what was merged of a drive’s copies is known for a month, however much was done since', async () => {
  const { history, state, write } = await temporaryHistory(2)
  const labels = async () => (await history.listWithMerges()).map(({ label }) => label)
  // Just `Date` is replaced. The work on the disk needs real timers and goes on as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const now = Date.now()
  const merge = { actor: 'you', label: 'Merge', owner: 'teammate' } as const
  await history.action(merge, () => write('a', 'his'))
  const [{ id, files }] = (await history.list()) as [HistoryEntry]
  for (const days of [0, 1, 20]) {
    vi.setSystemTime(now + days * 24 * HOUR)
    // Two edits a round fill the limit of 2, so the merge is out of the plain list from the first
    // round on, and `listWithMerges` has to find it elsewhere.
    for (const name of ['b', 'c']) await write(name, `${days}`)
    expect(await history.list()).toHaveLength(2)
    expect(await labels()).toEqual(['Edit c', 'Edit b', 'Merge'])
    // The merge's version must outlast its place in the list too, or the merge would be known but
    // could not be taken back.
    expect(String(await history.blob(files[0]!.after!))).toBe('his')
  }
  // Marking has to reach an entry that the plain list no longer shows.
  await history.markUndone(id, 'later')
  expect(await history.events(id)).toContainEqual({ undoneBy: 'later' })
  vi.setSystemTime(now + 31 * 24 * HOUR)
  await write('b', 'x')
  // The merge is 31 days old now and goes. `Edit c` was made on day 20, so at 11 days it stays.
  expect(await labels()).toEqual(['Edit b', 'Edit c'])
  expect(await readdir(join(state, 'history/merges'))).toEqual([])
})

test('a clock with a wrong date costs no entry', async () => {
  const { history, state, root, write } = await temporaryHistory(3)
  const labels = async () => (await history.list()).map(({ label }) => label)
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const now = Date.now()
  const setClock = (days: number) => vi.setSystemTime(now + days * 24 * HOUR)
  await writeFile(join(root, 'a'), 'precious')
  // Empties the file, so from here on the version before is the one copy of `precious`.
  await write('a', '')
  setClock(1000)
  for (const name of ['b', 'c', 'd', 'e']) await write(name, name)
  // By this clock `Edit a` is 1000 days old and beyond the limit, yet it is just left off the
  // list. Its log must stay on the disk, as the list after the clock is put right shows it again.
  expect(await labels()).toEqual(['Edit e', 'Edit d', 'Edit c'])
  setClock(1)
  await write('f', 'f')
  await write('g', 'g')
  // Those of the wrong date count as the oldest.
  expect(await labels()).toEqual(['Edit g', 'Edit f', 'Edit a'])
  const edit = (await history.list()).at(-1)
  expect(String(await history.blob(edit!.files[0]!.before!))).toBe('precious')
  // Entries of the weeks before vouch for the date.
  setClock(20)
  await write('h', 'h')
  setClock(40)
  await write('i', 'i')
  // On day 40 the logs of `h`, 20 days old, and `i` are left. `f` and `g` are 39 days old and `a`
  // is 40, so they are past the month, and those dated day 1000 are gone too.
  expect(await readdir(join(state, 'history/entries'))).toHaveLength(2)
})

test('what a long job writes stays, however much was done since it began', async () => {
  const { history, state, write } = await temporaryHistory(2)
  const ago = (minutes: number) =>
    `${(Date.now() - minutes * 60_000).toString(36).padStart(9, '0')}-abcdef`
  const act = (id: string, work: () => Promise<unknown>) =>
    history.action({ id, actor: 'you', label: 'Act' }, work)
  for (const minutes of [80, 70, 60]) await act(ago(minutes), () => write(`${minutes}`, 'x'))
  const job = ago(90)
  // With 90 minutes the job is older than the three entries before it, which fill the limit of 2
  // already. By its id alone it would be the first to go.
  await act(job, async () => {
    await write('early', 'x')
    await rm(join(state, `history/entries/${job}.jsonl`)) // as later entries push it out
    await write('late', 'x')
    await write('early', 'y')
  })
  await act(ago(50), () => write('50', 'x'))
  // The log that told of `early` being added was lost, so its next change is noted anew, from `x`
  // to `y`: that makes it `changed`. `late` comes first for the same reason.
  expect((await history.entry(job))?.files).toMatchObject([
    { path: 'late', kind: 'added' },
    { path: 'early', kind: 'changed' },
  ])
})

test('an entry goes on in another process, whatever the last one was cut short in', async () => {
  const { history, root, state, write } = await temporaryHistory()
  await writeFile(join(root, 'a'), '0')
  const id = newEntryId()
  await history.action({ id, actor: 'agent', label: 'First' }, () => write('a', '1'))
  // Half an event without a line break. What the next process appends must not run on from it, or
  // that event would be unreadable as well.
  await appendFile(join(state, `history/entries/${id}.jsonl`), '{"path":"a","aft')
  const other = new UndoHistory(root, async () => state)
  await other.action({ id, actor: 'agent', label: 'Second' }, () =>
    other.change('a', () => writeFile(join(root, 'a'), '2')),
  )
  // The broken piece isn't among the three. The label stays `First`, since the entry keeps the
  // header it was begun with.
  expect(await history.events(id)).toHaveLength(3)
  const entry = await history.entry(id)
  expect(entry?.label).toBe('First')
  expect(entry?.files[0]?.after).toBe(await history.hashOf('a'))
})

test('twelve processes write one entry at once and lose nothing', async () => {
  const { history, root, state } = await temporaryHistory()
  const script = join(state, 'hook.mjs')
  // The child process runs plain JavaScript, so the class is bundled with the script into one
  // file. `resolveDir` is needed because code given as `stdin` has no folder from which to resolve
  // `./undo-history`.
  await build({
    stdin: {
      contents: `
        import { writeFile } from 'node:fs/promises'
        import { UndoHistory } from './undo-history'
        const [root, state, id, name] = process.argv.slice(2)
        const history = new UndoHistory(root, async () => state)
        await history.action({ id, actor: 'agent', label: 'Agent' }, () =>
          Promise.all([1, 2, 3].map((n) =>
            history.change(name + n, () => writeFile(root + '/' + name + n, 'text ' + name)))))`,
      resolveDir: import.meta.dirname,
    },
    outfile: script,
    bundle: true,
    platform: 'node',
    format: 'esm',
  })
  const id = newEntryId()
  const names = Array.from({ length: 12 }, (_, n) => `file-${n}-`)
  const ends = names.map(async (name) => {
    const hook = spawn(process.execPath, [script, root, state, id, name], { stdio: 'inherit' })
    // Code 0 and no signal: an error thrown in the child would end it with another code and fail
    // here.
    expect(await once(hook, 'exit')).toEqual([0, null])
  })
  await Promise.all(ends)
  const [entry, ...others] = await history.list()
  expect(others).toEqual([])
  // Twelve processes with three files each. They share one id, so their events meet in the same
  // log.
  expect(entry?.files).toHaveLength(36)
  for (const file of entry!.files) expect(await history.hashOf(file.path)).toBe(file.after)
})

test('a change fails when its version can’t be kept, and the next try keeps it', async () => {
  const { history, root, state, write } = await temporaryHistory()
  await writeFile(join(root, 'a'), 'old')
  await mkdir(join(state, 'history'))
  await writeFile(join(state, 'history/blobs'), 'in the way')
  await history.within('Edit twice', async () => {
    // The version before is kept ahead of the work, so when that fails the file is still `old`:
    // nothing is overwritten that could not be brought back.
    await expect(write('a', 'new')).rejects.toThrow()
    expect(await readFile(join(root, 'a'), 'utf8')).toBe('old')
    await rm(join(state, 'history/blobs'))
    // The failed try must not leave `a` marked as noted, or this one would go ahead without a
    // version before.
    await write('a', 'new')
  })
  expect((await history.list())[0]?.files).toHaveLength(1)
})

test('a change counts as done though the disk has no room for its later version', async () => {
  const { history, root, state } = await temporaryHistory()
  await writeFile(join(root, 'a'), 'old')
  const done = await history.change('a', async () => {
    await writeFile(join(root, 'a'), 'new')
    // The version before is stored by now. What fails here is the one after, when the file has
    // already changed, so an error would report a finished change as failed.
    await rm(join(state, 'history/blobs'), { recursive: true })
    await writeFile(join(state, 'history/blobs'), 'in the way')
    return 'done'
  })
  expect(done).toBe('done')
  expect((await history.list())[0]?.files).toMatchObject([{ path: 'a', kind: 'changed' }])
})

test('a change that failed has changed nothing: undoing it can’t take back later ones', async () => {
  const { history, write } = await temporaryHistory()
  const full = () => Promise.reject(new Error('The disk is full'))
  await expect(history.change('new.md', full)).rejects.toThrow('The disk is full')
  await write('new.md', 'hours of work')
  // Newest first: the later write has its one file, and the failed change left an entry with none.
  expect((await history.list()).map(({ files }) => files.length)).toEqual([1, 0])
})

test('what somebody else wrote while a change failed is the last that is known', async () => {
  const { history, root, state, write } = await temporaryHistory()
  await write('notes.md', 'old')
  const other = new UndoHistory(root, async () => state)
  const failing = history.change('notes.md', async () => {
    // Another history writes while the first one's change is still under way, so the file differs
    // from `old` although that change itself fails.
    await other.change('notes.md', () => writeFile(join(root, 'notes.md'), 'theirs'))
    throw new Error('Written since')
  })
  await expect(failing).rejects.toThrow('Written since')
  const known = (await history.lately(0)).get('notes.md')?.at(-1)
  expect(known?.hash).toBe(await history.hashOf('notes.md'))
})

test('what others wrote before a change that failed is no part of its entry', async () => {
  const { history, root, state, write } = await temporaryHistory()
  const save = (by: typeof history, text: string) =>
    by.change('notes.md', () => writeFile(join(root, 'notes.md'), text))
  await write('notes.md', 'old')
  const other = new UndoHistory(root, async () => state)
  let mine: string | null = null
  await history.action({ actor: 'you', label: 'Typing' }, async () => {
    await save(history, 'mine')
    mine = await history.hashOf('notes.md')
    await save(other, 'theirs')
    // `theirs` is on the disk when this fails. If the entry took that for its own result, undoing
    // `Typing` would take back the other's text as well.
    const refused = history.change('notes.md', () => Promise.reject(new Error('Written since')))
    await expect(refused).rejects.toThrow('Written since')
  })
  const entry = (await history.list()).find(({ label }) => label === 'Typing')
  expect(entry?.files).toMatchObject([{ after: mine }])
})

test('an agent’s request is a run of its own until the next prompt', async () => {
  const { history } = await temporaryHistory()
  const run = await history.agentRun('a/b:c', '/write-plan for the pilot')
  // The session's id holds a slash and a colon, and must come back unchanged as `run`.
  expect(run).toMatchObject({ label: 'Agent: write-plan', run: 'a/b:c' })
  // Without a prompt the session's present run is given back, so later calls within a request join
  // the same entry.
  expect(await history.agentRun('a/b:c')).toEqual(run)
  expect(await history.latestAgentRun()).toEqual(run)
  const open = (later: number) => history.agentRequestOpen(Date.now() + later)
  // A request that was not ended still counts as open now, but no longer three hours later, so a
  // session that broke off doesn't stay open for good.
  expect([await open(0), await open(3 * HOUR)]).toEqual([true, false])
  await history.endAgentRun('a/b:c')
  expect(await open(0)).toBe(false)
  expect(await history.latestAgentRun()).toEqual({ ...run, ended: expect.any(String) })
  // Ending closes the request but doesn't start another: what comes late still belongs to the same
  // run, until a prompt begins the next.
  expect((await history.agentRun('a/b:c')).id).toBe(run.id)
  expect((await history.agentRun('a/b:c', 'Next')).id).not.toBe(run.id)
  // Three calls at once for a session without a run must agree on one id, or its work would be
  // spread over several entries.
  const sideBySide = await Promise.all(['new', 'new', 'new'].map((s) => history.agentRun(s)))
  expect(new Set(sideBySide.map(({ id }) => id)).size).toBe(1)
})

test.each(['the request ends', 'the next one begins'])(
  'an edit that was announced and never made is no change once %s',
  async (end) => {
    const { history, root, write } = await temporaryHistory()
    await writeFile(join(root, 'a'), 'old')
    const { id, label, run } = await history.agentRun('s', 'Tidy up')
    await history.action({ id, actor: 'agent', label, run }, async () => {
      // Announces changes that are then not made. `a` exists and `refused` doesn't, so both an
      // edit and a new file are tried.
      for (const path of ['a', 'refused']) await history.before(path)
      await write('made', 'x')
    })
    if (end === 'the request ends') await history.endAgentRun('s')
    else await history.agentRun('s', 'Go on')
    expect((await history.entry(id))?.files.map(({ path }) => path)).toEqual(['made'])
  },
)

test('a folder that is no Workspace yet works without History', async () => {
  const history = new UndoHistory(tmpdir(), async () => null)
  // The work itself still runs and its result is passed on; there is just no record of it.
  expect(await history.change('x', () => 'done')).toBe('done')
  await history.moved('x', 'y')
  expect([await history.list(), await history.entry('0'), await history.events('0')]).toEqual([
    [],
    null,
    [],
  ])
  expect([await history.agentRequestOpen(0), await history.latestAgentRun()]).toEqual([false, null])
  // A run has to have an id to record under, so here there is an error instead of an empty answer.
  await expect(history.agentRun('s')).rejects.toThrow('Not a Workspace: there is no History')
})

test('an entry’s id can’t lead out of the History folder', async () => {
  const { history } = await temporaryHistory()
  // The id becomes part of a log's path, so one with `..` is refused before it is looked up.
  await expect(history.entry('../runs/latest')).rejects.toThrow(
    'Invalid history entry: ../runs/latest',
  )
})

test('ids increase within a millisecond and tell their time', () => {
  const ids = [newEntryId(), newEntryId(), newEntryId()]
  // Later entries are told from earlier ones by comparing ids as text, so even those made within
  // one millisecond must sort in the order they were made.
  expect(ids.toSorted()).toEqual(ids)
  expect(entryTime('0mjuohs00-abcdef.jsonl')).toBe(Date.UTC(2026, 0, 1))
  // `ä` is no digit in base 36. The answer is 0 and not NaN, with which each comparison of times
  // would be false.
  expect(entryTime('ä-1')).toBe(0)
})

test.each([
  ['/write-plan now', 'Agent: write-plan', 'write-plan'],
  ['Follow skills/summarise-session/SKILL.md', 'Agent: summarise-session', 'summarise-session'],
  [' \n ', 'Agent', null],
  ['Mend the notes\nplease', 'Agent: “Mend the notes”', null],
  [`${'x'.repeat(55)}  ${'y'.repeat(13)}`, `Agent: “${'x'.repeat(55)}…”`, null],
])('the request %j is shown as %s', (prompt, label, skill) => {
  // The last prompt has 55 + 2 + 13 = 70 characters. Its label ends after the 55 and leaves the
  // second word out whole, instead of cutting through it.
  expect(agentLabel(prompt)).toBe(label)
  // The quotation marks tell a prompt's own words from the name of a skill, so a quoted label
  // gives null.
  expect(labelSkill(label)).toBe(skill)
})
