/*
 * Plays whole Syncs between two teammates who share a remote, where one renames, moves or deletes
 * folders while the other writes in them. Each test but the one on capitals changes both clones
 * and then syncs them in turn. The order matters: who syncs first just hands over the changes, and
 * who comes second meets the merge, so "ours" and "theirs" are seen from there. The checks look at
 * the folders on disk, at what git lists and at what the researcher is asked, since recordings are
 * ignored by git and show up on disk alone.
 */
import { mkdir, readdir, rename, rm, symlink, truncate, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { emptyRemote, type Teammate, teammate } from '../../../../test/git-team'
import { pulledChanges } from '../pulled-changes'
import { finishGitMerge } from './finish-merge'
import { followFolders } from './follow-folders'
import { gitMergeView } from './open-merge'
import { undoPull } from './undo-pull'

/** Each starts git some hundred times, which a busy machine takes its time for. */
vi.setConfig({ testTimeout: 120_000 })

const ANA = { name: 'Ana', email: 'ana@example.com' }
const STUDY = 'studies/onboarding'
const SESSION = `${STUDY}/sessions/kim`

/**
 * Both clones end at the same commit, which is the start of the merges that follow. Since
 * `.gitignore` names `*.mp4`, Kim's recording exists in Ana's folder and never reaches Ben's, so a
 * test that asks where it went has to look at Ana's.
 */
async function team(): Promise<[Teammate, Teammate]> {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('.gitignore', '*.mp4\n')
  await ana.write('.quillmoor/workspace.json', '{ "id": "ws-1" }\n')
  await ana.write(`${STUDY}/study.yaml`, 'id: study-a000000000\nname: Onboarding\n')
  await ana.write(`${STUDY}/plan/plan.md`, '# Onboarding\n\nWhat we ask\n')
  await begin(ana, SESSION, 'S01')
  await ana.write(`${SESSION}/notes.yaml`, notes('a'))
  await ana.sync()
  await ben.sync()
  return [ana, ben]
}

/**
 * The id and the import time go into all three files, so any of them tells which Session it
 * belongs to. Two calls with one id and different times make two Sessions that are alike but for
 * the time.
 */
async function begin({ write }: Teammate, folder: string, id: string, imported = '2026-05-01') {
  await write(`${folder}/session.yaml`, `id: ${id}\nname: Kim\nimported: ${imported}\n`)
  await write(`${folder}/transcript.yaml`, `segments:\n  - text: ${id} ${imported}\n`)
  await write(`${folder}/recording.mp4`, `${id} ${imported}`)
}

/**
 * Each Note has an id of its own, so `notes('a', 'b')` on one side and `notes('a', 'c')` on the
 * other share one Note and add one each.
 */
const notes = (...ids: string[]) =>
  `notes:\n${ids.map((id) => `  - id: note-${id}\n    text: ${id}\n`).join('')}`

/**
 * Folder and name change but the id stays, which makes it the same Study under another name. Tests
 * that want a different Study in a folder write another id instead. The rename takes ignored files
 * along on this disk only.
 */
async function renameStudy(mate: Teammate, folder: string, name: string) {
  await rename(join(mate.root, STUDY), join(mate.root, 'studies', folder))
  await mate.write(`studies/${folder}/study.yaml`, `id: study-a000000000\nname: ${name}\n`)
}

/** What the researcher is asked: git alone stops at texts that merge without a clash. */
const picksIn = async ({ repo }: Teammate) =>
  (await gitMergeView(repo))!.files.flatMap((file) =>
    file.kind === 'items' && file.conflicts.length === 0 ? [] : [file.path],
  )

const studies = ({ root }: Teammate) => readdir(join(root, 'studies'))

// Ben's rename arrives while Ana has a new Session and a new Note under the old name. Git would
// move the tracked files at most, so the recordings show whether the folders themselves were
// followed.
test('recordings and new Sessions go along when a teammate renames their Study', async () => {
  const [ana, ben] = await team()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.sync()
  await begin(ana, `${STUDY}/sessions/lee`, 'S02')
  await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await studies(ana)).toEqual(['first-use'])
  // `S0` fits both Sessions, Kim's S01 and Lee's S02.
  for (const name of ['kim', 'lee'])
    expect(await ana.read(`studies/first-use/sessions/${name}/recording.mp4`)).toContain('S0')
  await ben.sync()
  expect(await studies(ben)).toEqual(['first-use'])
  expect(await ben.read('studies/first-use/sessions/lee/session.yaml')).toContain('S02')
  expect(await ben.read('studies/first-use/sessions/kim/notes.yaml')).toBe(notes('a', 'b'))
  // Ana is told of the new name alone: the files that merely lie elsewhere now aren't listed as
  // changes.
  const told = (await pulledChanges(ana.repo)).map(({ what, place }) => `${what} in ${place}`)
  expect(told).toEqual(['study.yaml in First use'])
  // What came before the new name is told where it lies now.
  expect((await pulledChanges(ben.repo)).map(({ place }) => place)).not.toContain('onboarding')
})

test('a folder that only got a capital keeps its files where a disk finds it by both names', async () => {
  const [ana] = await team()
  // The link lets the old and the new name lead to one folder, so this runs on a disk that tells
  // capitals apart, too. A move that took them for two folders could clear away the only copy.
  await symlink('onboarding', join(ana.root, 'studies/Onboarding')) // as a Mac's disk answers
  await followFolders(ana.repo, new Map([[STUDY, 'studies/Onboarding']]), 'HEAD')
  expect(await readdir(join(ana.root, SESSION))).toContain('recording.mp4')
})

test('a Session that moves to another Study leaves both Studies as they are', async () => {
  const [ana, ben] = await team()
  await ana.write('studies/prices/study.yaml', 'id: study-b000000000\nname: Prices\n')
  await ana.write('studies/prices/plan/plan.md', '# Prices\n\nWhat it costs\n')
  await ana.sync()
  await ben.sync()
  // `rename` doesn't make the folder above its target, and Prices has had no Session so far.
  await mkdir(join(ana.root, 'studies/prices/sessions'))
  await rename(join(ana.root, SESSION), join(ana.root, 'studies/prices/sessions/kim'))
  await ana.sync()
  // A change of Ben's own makes the two histories part, so that his Sync has to merge instead of
  // just stepping forward to Ana's commit.
  await ben.write('shared.md', 'Ben\n')
  await ben.sync()
  await ana.sync()
  for (const mate of [ana, ben]) {
    expect(await studies(mate)).toEqual(['onboarding', 'prices'])
    expect(await mate.read(`${STUDY}/plan/plan.md`)).toContain('What we ask')
    expect(await mate.read('studies/prices/sessions/kim/notes.yaml')).toBe(notes('a'))
  }
  // The move is told once, by the names of Session and Study and not by paths.
  const told = (await pulledChanges(ben.repo)).map(({ what }) => what)
  expect(told).toContain('Kim moved to Prices')
})

test('an import that a pull overtook, and recordings after a pull in a terminal, find their Study', async () => {
  const [ana, ben] = await team()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.sync()
  // A pull in the terminal renames what git tracks and leaves Kim's ignored recording in the old
  // folder. Lee is then imported there as well, so the next Sync finds an old folder with remains
  // of one Session and the whole of another.
  await ana.run('pull', '-q', 'origin', 'main')
  await begin(ana, `${STUDY}/sessions/lee`, 'S02')
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await studies(ana)).toEqual(['first-use'])
  for (const name of ['kim', 'lee'])
    expect(await ana.read(`studies/first-use/sessions/${name}/recording.mp4`)).toContain('S0')
})

test('undoing a pull takes folders back, with what was written in them meanwhile', async () => {
  const [ana, ben] = await team()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.write('shared.md', 'Ben\n')
  await ben.sync()
  // Both add `shared.md` with different words and no common start, which can't be merged. That
  // keeps the merge open, and only then is there a pull to undo.
  await ana.write('shared.md', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.md'] })
  const plan = '# Onboarding\n\nWhat we ask\n\nAnd why\n'
  // Written under the new name while the merge waits. Undoing has to carry this text back to the
  // old folder and not restore the plan from before the pull.
  await ana.write('studies/first-use/plan/plan.md', plan)
  await undoPull(ana.repo)
  expect(await studies(ana)).toEqual(['onboarding'])
  // A single file shows that the text came back in place of the old plan and not beside it.
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['plan.md'])
  expect(await ana.read(`${STUDY}/plan/plan.md`)).toBe(plan)
  expect(await ana.read(`${SESSION}/recording.mp4`)).toContain('S01')
})

test('undoing a pull leaves the names and places that folders got since', async () => {
  const [ana, ben] = await team()
  // Gives Prices the Session S10, imported at 10:00, and Trust the Session S11, imported at 10:01.
  // With different times, no two Sessions can be mistaken for each other once they move.
  for (const [n, name] of ['prices', 'trust'].entries()) {
    await ana.write(`studies/${name}/study.yaml`, `id: study-${n}\nname: ${name}\n`)
    await begin(ana, `studies/${name}/sessions/lee`, `S1${n}`, `2026-05-02T10:0${n}`)
  }
  await begin(ana, 'studies/prices/sessions/mia', 'S12', '2026-05-02T10:02')
  await ana.sync()
  await ben.sync()
  const move = ({ root }: Teammate, from: string, to: string) =>
    rename(join(root, 'studies', from), join(root, 'studies', to))
  await renameStudy(ben, 'first-use', 'First use')
  await move(ben, 'trust', 'faith')
  // Ben's Note in a Session that Ana already has must go when the pull is undone, although Ana
  // renames both the Session and its Study before that.
  await ben.write('studies/prices/sessions/lee/notes.yaml', notes('b'))
  await ben.write('studies/costs/study.yaml', 'id: study-new\nname: Costs\n')
  await begin(ben, 'studies/costs/sessions/kim', 'S13', '2026-05-02T10:03')
  await ben.write('shared.md', 'Ben\n')
  await ben.sync()
  await ana.write('shared.md', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.md'] })

  // From here on Ana changes folders while the merge is open: some that Ben's changes renamed,
  // some that are Ana's own and one that only Ben brought.
  await move(ana, 'prices', 'prices-2025')
  await gitMergeView(ana.repo) // the window looks in between
  await move(ana, 'first-use/sessions/kim', 'first-use/sessions/kim-1')
  // This lies in a Study that was renamed a moment ago, before the view looked, so two moves have
  // to be followed one on top of the other.
  await move(ana, 'prices-2025/sessions/lee', 'prices-2025/sessions/lee-1')
  await move(ana, 'prices-2025/sessions/mia', 'costs/sessions/mia')
  // Ben had renamed Trust to this. Since Ana deletes it after the pull, undoing must not bring it
  // back under either name.
  await rm(join(ana.root, 'studies/faith'), { recursive: true })
  await undoPull(ana.repo)
  // In the order of `sort()`, in which `notes.yaml` comes before all three. Lee's and Mia's lists
  // must lack it, while Kim had Notes before the pull.
  const files = ['recording.mp4', 'session.yaml', 'transcript.yaml']
  const below = async (folder: string) => (await readdir(join(ana.root, folder))).sort()
  // What Ben brought is gone, and with it the Study that Mia was moved into.
  expect(await studies(ana)).toEqual(['onboarding', 'prices-2025'])
  // The Study gets its old name back, for that change came with the pull, but the Session keeps
  // `kim-1`, which Ana chose afterwards.
  expect(await below(`${STUDY}/sessions`)).toEqual(['kim-1'])
  expect(await below(`${STUDY}/sessions/kim-1`)).toEqual(['notes.yaml', ...files])
  // Mia returns to the Study of before the pull, under the name that this has by now.
  expect(await below('studies/prices-2025/sessions')).toEqual(['lee-1', 'mia'])
  for (const name of ['lee-1', 'mia'])
    expect(await below(`studies/prices-2025/sessions/${name}`)).toEqual(files)
})

test('undoing a pull leaves what was written anew where it had deleted something', async () => {
  const [ana, ben] = await team()
  await ben.write('shared.md', 'Ben\n')
  // Ana changed nothing in the Study, so its deletion merges without a question and only
  // `shared.md` is asked about.
  await rm(join(ben.root, STUDY), { recursive: true })
  await ben.sync()
  await ana.write('shared.md', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.md'] })
  await ana.write(`${STUDY}/plan/plan.md`, 'A new plan\n')
  // Another Study in its folder would get its Sessions.
  await ana.write(`${STUDY}/study.yaml`, 'id: study-b000000000\nname: Onboarding\n')
  // Undoing has to fail as a whole here, as the next lines go on with the merge still open and
  // call it again.
  await expect(undoPull(ana.repo)).rejects.toThrow('study.yaml was changed meanwhile')
  // With the old id it is the same Study again, and undoing goes through. The new plan stays, and
  // what nobody wrote anew comes back from before the pull.
  await ana.write(`${STUDY}/study.yaml`, 'id: study-a000000000\nname: Onboarding\n')
  await undoPull(ana.repo)
  expect(await ana.read(`${STUDY}/plan/plan.md`)).toBe('A new plan\n')
  expect(await ana.read(`${SESSION}/notes.yaml`)).toBe(notes('a'))
  expect(await ana.read('shared.md')).toBe('Ana\n')
})

test('picks hold for a Study that got another name while they were made', async () => {
  const [ana, ben] = await team()
  const file = `${SESSION}/notes.yaml`
  await ben.write(file, notes('a').replace('text: a', 'text: of Ben'))
  await ben.sync()
  // Both change the text of the same Note, which makes one conflict within the file instead of two
  // Notes side by side.
  await ana.write(file, notes('a').replace('text: a', 'text: of Ana'))
  await ana.sync()
  const [asked] = (await gitMergeView(ana.repo))!.files
  const conflicts = asked?.kind === 'items' ? asked.conflicts : []
  await renameStudy(ana, 'first-use', 'First use')
  await gitMergeView(ana.repo) // the window looks again before it hears of the picks
  // The pick is given under the path that was asked about, which no longer exists since the Study
  // was renamed. It has to reach the file at its new place.
  await finishGitMerge(ana.repo, { [file]: { [conflicts[0]!.key]: 'theirs' } }, ANA)
  expect(await ana.read('studies/first-use/sessions/kim/notes.yaml')).toContain('of Ben')
})

test('what a teammate writes in texts that were renamed or moved goes along', async () => {
  const [ana, ben] = await team()
  const texts = ['first', 'second', 'third']
  for (const name of texts) await ana.write(`${STUDY}/plan/${name}.md`, `# ${name}\n`)
  await ana.sync()
  await ben.sync()
  await mkdir(join(ana.root, STUDY, 'old'))
  // Two texts get a new name in their folder and the third keeps its name in another folder, so
  // both ways of moving are covered by one Sync.
  for (const [name, place] of [
    ['first', 'plan/one'],
    ['second', 'plan/two'],
    ['third', 'old/third'],
  ])
    await rename(join(ana.root, `${STUDY}/plan/${name}.md`), join(ana.root, STUDY, `${place}.md`))
  for (const name of texts) await ben.write(`${STUDY}/plan/${name}.md`, `# ${name}\n\nOf Ben\n`)
  await ben.sync()
  expect(await ana.sync()).toMatchObject({ ok: true })
  for (const place of ['plan/one', 'plan/two', 'old/third'])
    expect(await ana.read(`${STUDY}/${place}.md`)).toContain('Of Ben')
  // None of the old names may return: Ben's edits go into the moved texts and don't bring back the
  // files that they were written in.
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['one.md', 'plan.md', 'two.md'])
})

// Only Ben changes the file, so a plain three-way merge would take over the deletion or the other
// id. Ana's must stay as it was.
test.each([
  ['tidied away', (file: string) => rm(file)],
  ['broke', (file: string) => writeFile(file, '{ "id": "../other" }\n')],
])('a Workspace that a teammate %s stays one', async (_, change) => {
  const [ana, ben] = await team()
  await change(join(ben.root, '.quillmoor/workspace.json'))
  await ben.sync()
  await ana.sync()
  expect(await ana.read('.quillmoor/workspace.json')).toContain('ws-1')
})

test('two who rename one Study are asked for its name, and for nothing else', async () => {
  const [ana, ben] = await team()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.write('studies/first-use/sessions/kim/notes.yaml', notes('a', 'b'))
  await ben.sync()
  // Both renames start from the same folder and go to different ones. Ana syncs second, so the
  // Study lies in Ana's `first-days`, and the question about its name is put there.
  await renameStudy(ana, 'first-days', 'First days')
  expect(await ana.sync()).toMatchObject({
    kind: 'merge',
    files: ['studies/first-days/study.yaml'],
  })
  const [file] = (await gitMergeView(ana.repo))!.files
  const conflicts = file?.kind === 'items' ? file.conflicts : []
  expect(conflicts).toMatchObject([{ ours: 'First days', theirs: 'First use' }])
  await finishGitMerge(ana.repo, { [file!.path]: { [conflicts[0]!.key]: 'theirs' } }, ANA)
  expect(await ana.sync()).toMatchObject({ ok: true })
  // Picking Ben's name changes what `study.yaml` says and not the folder, which nobody was asked
  // about.
  expect(await studies(ana)).toEqual(['first-days'])
  expect(await ana.read('studies/first-days/sessions/kim/notes.yaml')).toBe(notes('a', 'b'))
  expect(await ana.read('studies/first-days/sessions/kim/recording.mp4')).toContain('S01')
})

test.each(['ours', 'theirs'] as const)(
  'a Session that one deleted while the other took a Note is one pick: %s',
  async (pick) => {
    const [ana, ben] = await team()
    await rm(join(ben.root, SESSION), { recursive: true })
    await ben.sync()
    await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
    // The Session has three tracked files, of which just the Notes clash, yet the one thing asked
    // about is its folder. Otherwise a pick could leave half a Session.
    expect(await ana.sync()).toMatchObject({ kind: 'merge', files: [SESSION] })
    expect(await gitMergeView(ana.repo)).toMatchObject({
      files: [
        { path: SESSION, name: 'Kim', kind: 'deleted-there', written: { theirs: { by: 'Ben' } } },
      ],
    })
    // Undoing must give back Ana's Notes and leave the question open for later: the next Sync asks
    // again, and the pick is made then.
    await undoPull(ana.repo)
    expect(await ana.read(`${SESSION}/notes.yaml`)).toBe(notes('a', 'b'))
    await ana.sync()
    await finishGitMerge(ana.repo, { [SESSION]: pick }, ANA)
    await ana.sync()
    await ben.sync()
    const kept = ['notes.yaml', 'session.yaml', 'transcript.yaml']
    // Asked in Ben's clone, which shows that the pick travelled: with `ours` the three tracked
    // files return to the one who deleted them, with `theirs` none is left.
    const listed = (await ben.run('ls-files', '--', SESSION)).split('\n').filter(Boolean)
    expect(listed).toEqual(pick === 'ours' ? kept.map((name) => `${SESSION}/${name}`) : [])
    // Holds for both picks: git doesn't have the recording, so deleting the Session for the team
    // must not take the only copy from Ana's disk.
    expect(await ana.read(`${SESSION}/recording.mp4`)).toContain('S01')
  },
)

test('a recording too large for memory hides no clash', async () => {
  const [ana, ben] = await team()
  const recording = `${SESSION}/recording.mp4`
  // `-f` gets past `.gitignore`, so this recording is tracked and part of the merge, unlike those
  // in the other tests.
  await ana.run('add', '-f', recording)
  await ana.sync()
  await ben.sync()
  await rm(join(ben.root, SESSION), { recursive: true })
  await ben.sync()
  await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
  await ana.sync()
  // Makes the file 3 × 1024³ = 3221225472 bytes long without writing that many. The view must
  // still name the Session, whatever it can or can't read of the recording.
  await truncate(join(ana.root, recording), 3 * 1024 ** 3)
  expect((await gitMergeView(ana.repo))?.files).toMatchObject([{ path: SESSION }])
})

test('what is written in a text goes along with its new name, and never into another Session', async () => {
  const [ana, ben] = await team()
  await rename(join(ben.root, STUDY, 'plan/plan.md'), join(ben.root, STUDY, 'plan/guide.md'))
  // Ben changes the heading along with the file's name and Ana adds a last paragraph under the old
  // name, so the expected text has a part from each.
  await ben.write(`${STUDY}/plan/guide.md`, '# Guide\n\nWhat we ask\n')
  await rm(join(ben.root, SESSION), { recursive: true })
  // Lee has Kim's id and almost the same transcript, while Kim's folder is gone. Going by likeness
  // alone, this would pass for a rename, and Ana's correction would end up in another Session.
  await begin(ben, `${STUDY}/sessions/lee`, 'S01', '2026-05-02')
  await ben.sync()
  await ana.write(`${STUDY}/plan/plan.md`, '# Onboarding\n\nWhat we ask\n\nAnd why\n')
  await ana.write(`${SESSION}/transcript.yaml`, 'segments:\n  - text: S01 2026-05-01, corrected\n')
  expect(await ana.sync()).toMatchObject({ files: [SESSION] })
  await finishGitMerge(ana.repo, { [SESSION]: 'ours' }, ANA)
  expect(await ana.read(`${STUDY}/plan/guide.md`)).toBe('# Guide\n\nWhat we ask\n\nAnd why\n')
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['guide.md'])
  expect(await ana.read(`${STUDY}/sessions/lee/transcript.yaml`)).not.toContain('corrected')
})

test('two Sessions that were begun at once under one name are two', async () => {
  const [ana, ben] = await team()
  const place = `${STUDY}/sessions/lee`
  await begin(ben, place, 'S02', '2026-05-02T10:00')
  await ben.sync()
  // Same folder and same id, imported a minute later. Only the time tells that these are two
  // Sessions, whose files must not be merged into each other.
  await begin(ana, place, 'S02', '2026-05-02T10:01')
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.read(`${place}/session.yaml`)).toContain('10:00')
  // Ben's was there first and keeps the place. Ana's goes to `lee-2` with its recording, which
  // must not stay behind beside Ben's transcript.
  expect(await ana.read(`${place}-2/session.yaml`)).toContain('10:01')
  expect(await ana.read(`${place}-2/recording.mp4`)).toContain('10:01')
  expect(await readdir(join(ana.root, place))).not.toContain('recording.mp4')
})

/** Each has a Study of its own, so that one Sync merges them all. */
test('nobody is asked, and all is whole, where two want one name or one moves what another is at', async () => {
  const [ana, ben] = await team()
  const names = ['yearly', 'calls', 'visits', 'prices', 'costs', 'trust', 'old', 'kept']
  // Numbers run from `yearly` as 0 to `kept` as 7. So Visits, at 2, gets the Study id `study-2`
  // and a Session S12 imported at 10:02.
  for (const [n, name] of names.entries()) {
    const study = `studies/${name}`
    await ana.write(`${study}/study.yaml`, `id: study-${n}\nname: ${name}\n`)
    await ana.write(`${study}/plan/plan.md`, `# ${name}\n`)
    await begin(ana, `${study}/sessions/kim`, `S1${n}`, `2026-05-02T10:0${n}`)
    await ana.write(`${study}/sessions/kim/notes.yaml`, notes('a'))
  }
  await ana.sync()
  await ben.sync()
  const move = async ({ root }: Teammate, from: string, to: string) => {
    await mkdir(dirname(join(root, 'studies', to)), { recursive: true })
    await rename(join(root, 'studies', from), join(root, 'studies', to))
  }
  const kim = 'sessions/kim'

  // A Study is begun under the old name of one that a teammate writes in.
  await move(ana, 'yearly', 'yearly-2025')
  await ana.write('studies/yearly/study.yaml', 'id: study-new\nname: yearly\n')
  await ana.write('studies/yearly/plan/plan.md', '# Anew\n')
  await ben.write('studies/yearly/plan/plan.md', '# yearly\n\nOf Ben\n')
  await begin(ben, 'studies/yearly/sessions/lee', 'S20')
  // A Session is imported under the old name of one that a teammate writes in.
  await move(ana, `calls/${kim}`, `calls/${kim}-1`)
  await begin(ana, `studies/calls/${kim}`, 'S21', '2026-05-03T10:00')
  await ben.write(`studies/calls/${kim}/notes.yaml`, notes('a', 'b'))
  // A Session takes the place of a deleted one.
  await rm(join(ana.root, `studies/visits/${kim}`), { recursive: true })
  // S12 is also the id of the Session just deleted there; the import time alone sets the new one
  // apart.
  await begin(ana, `studies/visits/${kim}`, 'S12', '2026-05-03T10:01')
  // Two Studies get each other’s names.
  await move(ana, 'prices', 'between')
  // The detour by `between` leaves no trace in the commit, where the two Studies have simply
  // changed places. Ben's edits to either must follow the Study and not the folder name.
  await move(ana, 'costs', 'prices')
  await move(ana, 'between', 'costs')
  await ben.write('studies/prices/plan/plan.md', '# prices\n\nOf Ben\n')
  await ben.write(`studies/costs/${kim}/notes.yaml`, notes('a', 'c'))
  // A Study is renamed to what a teammate calls a new one.
  await move(ana, 'trust', 'faith')
  await ben.write(`studies/trust/${kim}/notes.yaml`, notes('a', 'd'))
  await ben.write('studies/faith/study.yaml', 'id: study-other\nname: faith\n')
  // A Session is moved out of a Study that a teammate deletes.
  await rm(join(ana.root, 'studies/old'), { recursive: true })
  // Ana deletes the Study with the Session in it, and Ben's move takes the Session out. It has to
  // survive without a pick, as it was no longer part of what was deleted.
  await move(ben, `old/${kim}`, 'kept/sessions/old-kim')
  // A file has the name of a teammate’s folder.
  await ana.write('ideas', 'Of Ana\n')
  // A path can't be a file and a folder at once, so one has to give way: the file becomes
  // `ideas-2`.
  await ben.write('ideas/one.md', 'Of Ben\n')
  // Two files differ in a capital, and one of the two works on a Mac.
  await ana.run('config', 'core.ignorecase', 'true')
  await ana.write('people.md', 'Of Ana\n')
  await ben.write('People.md', 'Of Ben\n')

  // Ben hands over first, Ana merges everything in one go, and Ben's second Sync fetches the
  // result. Each must end with `ok`, as any question would fail the test.
  for (const mate of [ben, ana, ben]) expect(await mate.sync()).toMatchObject({ ok: true })
  for (const [path, text] of [
    ['studies/yearly/plan/plan.md', '# Anew\n'],
    ['studies/yearly-2025/plan/plan.md', 'Of Ben\n'],
    ['studies/yearly-2025/sessions/lee/session.yaml', 'id: S20\n'],
    [`studies/calls/${kim}-1/notes.yaml`, notes('a', 'b')],
    [`studies/calls/${kim}/transcript.yaml`, 'S21'],
    [`studies/visits/${kim}/transcript.yaml`, '2026-05-03T10:01'],
    ['studies/costs/plan/plan.md', 'Of Ben\n'],
    [`studies/prices/${kim}/notes.yaml`, notes('a', 'c')],
    [`studies/faith/${kim}/notes.yaml`, notes('a', 'd')],
    ['studies/faith-2/study.yaml', 'study-other'],
    ['studies/kept/sessions/old-kim/notes.yaml', notes('a')],
    ['ideas-2', 'Of Ana\n'],
    ['ideas/one.md', 'Of Ben\n'],
    ['people.md', 'Of Ana\n'],
    ['People-2.md', 'Of Ben\n'],
  ])
    for (const mate of [ana, ben]) expect(await mate.read(path!), path).toContain(text)
  // The loop above finds only what is missing. Equal lists also rule out that one clone kept a
  // file that the other doesn't have.
  expect(await ana.run('ls-files')).toBe(await ben.run('ls-files'))
})

test.each(['ours', 'theirs'] as const)(
  'a Session that was moved into a deleted Study keeps what both wrote: %s',
  async (pick) => {
    const [ana, ben] = await team()
    await ana.write('studies/prices/study.yaml', 'id: study-d000000000\nname: Prices\n')
    await begin(ana, 'studies/prices/sessions/lee', 'S02')
    await ana.sync()
    await ben.sync()
    await rename(join(ben.root, SESSION), join(ben.root, 'studies/prices/sessions/kim'))
    await ben.write('studies/prices/sessions/kim/notes.yaml', notes('a', 'b'))
    await ben.sync()
    // Ana deletes the Study that Ben has just moved Kim into, and then writes in Kim at the old
    // place. The deletion is a matter for a pick, but the Notes of both belong together either
    // way.
    await rm(join(ana.root, 'studies/prices'), { recursive: true })
    await ana.write(`${SESSION}/notes.yaml`, notes('a', 'c'))
    expect(await ana.sync()).toMatchObject({ kind: 'merge' })
    expect(await picksIn(ana)).toEqual(['studies/prices'])
    await finishGitMerge(ana.repo, { 'studies/prices': pick }, ANA)
    await ana.sync()
    await ben.sync()
    const moved = 'studies/prices/sessions/kim'
    // With `ours` Prices stays deleted and Kim is back in the first Study; with `theirs` Prices
    // stays and Kim lies in it. The second value is the place where git may list nothing any more.
    const [kim, other] = pick === 'ours' ? [SESSION, 'studies/prices'] : [moved, SESSION]
    for (const mate of [ana, ben]) {
      // Ana's Note comes before Ben's whichever side is picked, for the pick decides where the
      // Session lies and not what its Notes say.
      expect(await mate.read(`${kim}/notes.yaml`)).toBe(notes('a', 'c', 'b'))
      expect(await mate.run('ls-files', other)).toBe('')
    }
    expect(await ana.read(`${kim}/recording.mp4`)).toContain('S01')
  },
)
