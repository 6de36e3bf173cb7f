/*
 * Plays out syncs between two members of a team, Ana and Ben, where one deletes or moves a record
 * while the other still writes in it. Whoever syncs first publishes their side, so the second
 * one's sync has to bring both together, and the order of the `sync` calls decides who meets the
 * clash. Where that sync answers with `kind: 'merge'`, `finishGitMerge` takes one pick per folder,
 * and further syncs carry the result to the other. The checks then look both at what git lists and
 * at what stands on disk, as recordings may be in one and not the other.
 */
import { rename, rm, truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { begin, notes, SESSION, STUDY, studyTeam } from '../../../../test/study-team'
import { leftSessions } from '../left-sessions'
import { turnOnLfs } from '../lfs'
import { finishGitMerge } from './finish-merge'
import { gitMergeView } from './open-merge'
import { undoPull } from './undo-pull'

/** Each starts git some hundred times, which a busy machine takes its time for. */
const ANA = { name: 'Ana', email: 'ana@example.com' }

test.each([
  ['tidied away', (file: string) => rm(file)],
  ['broke', (file: string) => writeFile(file, '{ "id": "../other" }\n')],
])('a Workspace that a teammate %s stays one', async (_, change) => {
  const [ana, ben] = await studyTeam()
  // Ben's own sync isn't checked: what counts is that Ana's file still has its id after she took
  // his change.
  await change(join(ben.root, '.quillmoor/workspace.json'))
  await ben.sync()
  await ana.sync()
  expect(await ana.read('.quillmoor/workspace.json')).toContain('ws-1')
})

test.each(['ours', 'theirs'] as const)(
  'a Session that one deleted while the other took a Note is one pick: %s',
  async (pick) => {
    const [ana, ben] = await studyTeam()
    // Ben deletes and syncs first, so the clash opens at Ana's: "ours" keeps her Session with the
    // new Note, "theirs" is his deletion.
    await rm(join(ben.root, SESSION), { recursive: true })
    await ben.sync()
    await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
    expect(await ana.sync()).toMatchObject({ kind: 'merge', files: [SESSION] })
    expect(await gitMergeView(ana.repo)).toMatchObject({
      files: [
        { path: SESSION, name: 'Kim', kind: 'deleted-there', written: { theirs: { by: 'Ben' } } },
      ],
    })
    // Undoing must leave Ana's uncombined Notes as she wrote them. The next sync then meets the
    // same clash again, which `finishGitMerge` needs.
    await undoPull(ana.repo)
    expect(await ana.read(`${SESSION}/notes.yaml`)).toBe(notes('a', 'b'))
    await ana.sync()
    await finishGitMerge(ana.repo, { [SESSION]: pick }, ANA)
    await ana.sync()
    await ben.sync()
    const kept = ['notes.yaml', 'session.yaml', 'transcript.yaml']
    // With "theirs" git prints nothing, and splitting that gives one empty string, which the
    // filter drops.
    const listed = (await ben.run('ls-files', '--', SESSION)).split('\n').filter(Boolean)
    expect(listed).toEqual(pick === 'ours' ? kept.map((name) => `${SESSION}/${name}`) : [])
    // Holds for both picks: the recording isn't among the files git lists, so the deletion must
    // not take it from Ana's disk.
    expect(await ana.read(`${SESSION}/recording.mp4`)).toContain('S01')
  },
)

test.each([
  [notes('a', 'b'), notes('a')],
  [notes('b'), null],
])('Notes on a Document that is a Session elsewhere go along', async (written, before) => {
  const [ana, ben] = await studyTeam()
  const [talk, session] = [`${STUDY}/sources/talk`, `${STUDY}/sessions/talk`]
  await ana.write(`${talk}/source.yaml`, 'id: src-a000000000\n')
  await ana.write(`${talk}/original.txt`, 'Ana: So?\nBo: No.\n')
  if (before) await ana.write(`${talk}/notes.yaml`, before)
  await ana.sync()
  await ben.sync()
  await rm(join(ben.root, talk), { recursive: true })
  // The id, folder and file names all differ from the Document's; only the text is the same in
  // both.
  await ben.write(`${session}/session.yaml`, 'id: S02\nname: Talk\n')
  await ben.write(`${session}/original-transcript.txt`, 'Ana: So?\nBo: No.\n')
  // The indented line lands in the last Note of `before`, so note-a has a speaker on Ben's side
  // only, and Ana's note-b must join it without losing that.
  if (before) await ben.write(`${session}/notes.yaml`, `${before}    speaker: Bo\n`)
  await ben.sync()
  await ana.write(`${talk}/notes.yaml`, written)
  expect(await ana.sync()).toMatchObject({ ok: true })
  await ben.sync()
  for (const mate of [ana, ben]) {
    const all = await mate.read(`${session}/notes.yaml`)
    expect(all.match(/id: .*|speaker: .*/g)).toEqual(
      before ? ['id: note-a', 'speaker: Bo', 'id: note-b'] : ['id: note-b'],
    )
    expect(await mate.run('ls-files', '--', talk)).toBe('')
  }
})

test('a recording that only one has stays with them when they pick “deleted”', async () => {
  const [ana, ben] = await studyTeam()
  await rm(join(ben.root, SESSION), { recursive: true })
  await ben.sync()
  await turnOnLfs(ana.repo)
  await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
  expect(await ana.sync()).toMatchObject({ kind: 'merge' })
  await finishGitMerge(ana.repo, { [SESSION]: 'theirs' }, ANA)
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.read(`${SESSION}/recording.mp4`)).toContain('S01')
  expect(await leftSessions(ana.repo, [SESSION])).toMatchObject([{ name: 'Kim', by: 'Ben' }])
  // Lists commits that touched a recording: none may have reached the shared branch, even with LFS
  // on.
  expect(await ana.run('log', '--format=%h', 'origin/main', '--', '*.mp4')).toBe('')
})

test('a recording too large for memory hides no clash', async () => {
  const [ana, ben] = await studyTeam()
  const recording = `${SESSION}/recording.mp4`
  // Forced, as git may be told to ignore recordings; here Ben's deletion has to include a tracked
  // one.
  await ana.run('add', '-f', recording)
  await ana.sync()
  await ben.sync()
  await rm(join(ben.root, SESSION), { recursive: true })
  await ben.sync()
  await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
  await ana.sync()
  // Grows the file to 3 GiB, more than Node's `readFile` takes in one go, once the merge is
  // already open.
  await truncate(join(ana.root, recording), 3 * 1024 ** 3)
  expect((await gitMergeView(ana.repo))?.files).toMatchObject([{ path: SESSION }])
})

test.each(['ours', 'theirs'] as const)(
  'a Session that was moved into a deleted Study keeps what both wrote: %s',
  async (pick) => {
    const [ana, ben] = await studyTeam()
    await ana.write('studies/prices/study.yaml', 'id: study-d000000000\nname: Prices\n')
    await begin(ana, 'studies/prices/sessions/lee', 'S02')
    await ana.sync()
    await ben.sync()
    await rename(join(ben.root, SESSION), join(ben.root, 'studies/prices/sessions/kim'))
    await ben.write('studies/prices/sessions/kim/notes.yaml', notes('a', 'b'))
    await ben.sync()
    await rm(join(ana.root, 'studies/prices'), { recursive: true })
    await ana.write(`${SESSION}/notes.yaml`, notes('a', 'c'))
    expect(await ana.sync()).toMatchObject({ kind: 'merge' })
    // Not by the name of a Session in it.
    expect(await gitMergeView(ana.repo)).toMatchObject({
      files: [{ path: 'studies/prices', name: 'Prices' }],
    })
    await finishGitMerge(ana.repo, { 'studies/prices': pick }, ANA)
    await ana.sync()
    await ben.sync()
    const moved = 'studies/prices/sessions/kim'
    // Ana deleted the Study, so "ours" leaves Kim's Session in its first folder and nothing in
    // `studies/prices`; "theirs" has it where Ben moved it and nothing in the old place.
    const [kim, other] = pick === 'ours' ? [SESSION, 'studies/prices'] : [moved, SESSION]
    for (const mate of [ana, ben]) {
      // Either way the Notes of both survive, Ana's c before Ben's b: the pick settles the place,
      // not the content.
      expect(await mate.read(`${kim}/notes.yaml`)).toBe(notes('a', 'c', 'b'))
      expect(await mate.run('ls-files', other)).toBe('')
    }
    expect(await ana.read(`${kim}/recording.mp4`)).toContain('S01')
  },
)
