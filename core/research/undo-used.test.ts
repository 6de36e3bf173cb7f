/*
 * Checks when undoing an entry of the History goes through and when it reports conflicts instead.
 * The tests make something, mostly let a later edit use it or touch what lies around it, and then
 * undo the making. A refusal returns undone as false, with the paths that stand in the way and a
 * reason for them. An undo is itself an entry that can be undone, so it matters at which moment
 * latest is called.
 */
import { copyFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { silence } from '../../scripts/endurance/actions/files'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import type { Workspace } from '../kernel/model/workspace'
import { runResearch } from '../records/run-research'

const STUDY = 'studies/trips'
const OLD = `${STUDY}/sessions/old`

/**
 * The newest entry comes first; with an empty History this would throw.
 */
const latest = async (workspace: Workspace) => (await workspace.history.list())[0]!.id

async function trips() {
  const temporary = await temporaryWorkspace({
    files: {
      [`${STUDY}/study.yaml`]: 'id: study-0123456789\nname: Trips\n',
      [`${OLD}/session.yaml`]: 'id: S01\nname: Old\n',
      [`${OLD}/notes.yaml`]: 'notes: []\n',
    },
  })
  const { workspace, root } = temporary
  /** Past the Workspace, as the agent's own editor does. */
  const edit = (path: string, text: string) => writeFile(join(root, path), text)
  // The source is written anew by a second call, so the same import can be run twice in one test.
  const importTranscript = async () => {
    const source = join(root, 'Ana.vtt')
    await writeFile(source, 'WEBVTT\n\n00:01.000 --> 00:02.000\nHello there\n')
    return runResearch(workspace, 'importSession', { study: STUDY, source })
  }
  return { ...temporary, edit, importTranscript }
}

test('a code with which somebody tagged since is asked about before it goes', async () => {
  const { workspace, edit, read } = await trips()
  const { id } = await runResearch(workspace, 'createCode', { name: 'Waiting' })
  // Taken before the second code is made, because latest would then give that one.
  const created = await latest(workspace)
  const other = await runResearch(workspace, 'createCode', { name: 'Unused' })
  // Nothing uses the second code, so it goes without force.
  await workspace.undo(await latest(workspace))
  expect(await read('codebook/codebook.yaml')).not.toContain(other.id)

  const path = `${OLD}/notes.yaml`
  await edit(path, `notes:\n  - id: note-0123456789\n    text: Long\n    tags: [${id}]\n`)
  const conflicts = [{ path, by: [], reason: 'in-use' }]
  expect(await workspace.undo(created)).toEqual({ undone: false, conflicts })
  expect(await workspace.undo(created, { force: true })).toMatchObject({ undone: true })
  // Force takes away the code, not the tag in the Note, which still names it.
  expect(await read(path)).toContain(id)
})

test('a Session in whose folder somebody took Notes since is asked about, too', async () => {
  const { workspace, root, edit, importTranscript } = await trips()
  const { folder } = await importTranscript()
  // Text that merely mentions S02 in a file outside the Study isn't a use, so the undo goes
  // through.
  await edit('AGENTS.md', 'Cite Sessions by their numbers, as S02.\n')
  expect(await workspace.undo(await latest(workspace))).toMatchObject({ undone: true })
  expect(await workspace.exists(folder)).toBe(false)

  // What an import moved in goes back with it.
  const video = join(root, 'Bo.mp4')
  await copyFile(new URL('../../resources/sample/team-lead.mp4', import.meta.url), video)
  const moving = {
    study: STUDY,
    source: video,
    mode: 'copy',
    move: true,
    transcribe: false,
  } as const
  await runResearch(workspace, 'importSession', moving)
  expect(await workspace.undo(await latest(workspace))).toMatchObject({ undone: true })
  // The import moved the video away, so undoing it has to put the video back and not just remove
  // the Session.
  expect(await workspace.exists('Bo.mp4')).toBe(true)

  // folder still holds the path from the first import: the undo freed that name, and this import
  // has to get it again for the paths below to fit.
  await importTranscript()
  const entry = await latest(workspace)
  const path = `${folder}/notes.yaml`
  await edit(path, 'notes:\n  - id: note-0123456789\n    text: Hello\n')
  const recording = `${folder}/recording.mp4`
  await edit(recording, 'Put there by hand')
  // The Notes count as a use, while the recording is a file that the import didn't make, hence the
  // other reason.
  const conflicts = [
    { path, by: [], reason: 'in-use' },
    { path: recording, by: [], reason: 'unknown' },
  ]
  expect(await workspace.undo(entry)).toEqual({ undone: false, conflicts })
})

// A row gives a label, the file that is made and its text, then the file that names it and the
// text that does so.
test.each<[string, string, string, string, string]>([
  [
    'a question',
    `${STUDY}/plan/plan.md`,
    '## Research questions\n\n- Why wait? <!-- rq-wait-1234 -->\n',
    `${STUDY}/synthesis/findings/f-0123456789.md`,
    '---\nquestions: [rq-wait-1234]\n---\n\n# They wait\n',
  ],
  [
    'a Dataset',
    `${STUDY}/surveys/exit/dataset.yaml`,
    'name: Exit\n',
    `${STUDY}/analyses/all/analysis.R`,
    'data <- qm_data("exit")\n',
  ],
  [
    'a brand',
    'reports/brands/acme.yaml',
    'name: Acme\n',
    `${STUDY}/reports/all/report.md`,
    '---\nbrand: acme\n---\n',
  ],
])('%s that somebody named since is asked about, too', async (_, made, text, user, naming) => {
  const { workspace, write } = await trips()
  await workspace.writeFile(made, text)
  const making = await latest(workspace)
  expect(await workspace.undo(making)).toMatchObject({ undone: true })
  // The newest entry is now the undo itself, so undoing that brings the made file back.
  await workspace.undo(await latest(workspace))
  await write(user, naming)
  const conflicts = [{ path: user, by: [], reason: 'in-use' }]
  // The same making could be undone a moment ago; only the file that names it has come since, and
  // that is the path reported.
  expect(await workspace.undo(await latest(workspace))).toEqual({ undone: false, conflicts })
})

test('a Study into which somebody moved a Session since is asked about', async () => {
  const { workspace } = await trips()
  const { path } = await runResearch(workspace, 'createStudy', 'New')
  const created = await latest(workspace)
  await workspace.rename(OLD, `${path}/sessions/old`)
  // Both files that came along with the Session are reported, though neither was made with the
  // Study.
  const conflicts = ['notes', 'session'].map((name) => ({
    path: `${path}/sessions/old/${name}.yaml`,
    by: [],
    reason: 'in-use',
  }))
  expect(await workspace.undo(created)).toEqual({ undone: false, conflicts })
})

test('what was done again can be undone once the History has dropped its first making', async () => {
  const { workspace } = await trips()
  const { path } = await runResearch(workspace, 'createStudy', 'New')
  const created = await latest(workspace)
  // The first round undoes the making and the second undoes that undo, so the Study is there again
  // under a newer entry.
  for (let times = 0; times < 2; times++) await workspace.undo(await latest(workspace))
  // With the first entry's file gone, the undo has to manage with the entries that are left.
  await rm(join((await workspace.stateDir())!, 'history/entries', `${created}.jsonl`))
  expect(await workspace.undo(await latest(workspace))).toMatchObject({ undone: true })
  expect(await workspace.exists(path)).toBe(false)
})

test('a Session made of a recording that lay there goes without a question', async () => {
  const { workspace, root } = await trips()
  const path = `${STUDY}/sessions/Call.wav`
  // Written straight to the disk, so the recording was there before the Workspace did anything
  // with it.
  await writeFile(join(root, path), silence())
  const { folder } = await runResearch(workspace, 'makeSession', path)
  expect(await workspace.undo(await latest(workspace))).toMatchObject({ undone: true })
  // The recording lies where it was, and only the Session's folder is gone.
  expect([await workspace.exists(path), await workspace.exists(folder)]).toEqual([true, false])
})

test('a new Finding goes without a question, whoever changes the Notes that it cites', async () => {
  const { workspace, edit } = await trips()
  const [path, id] = [`${OLD}/notes.yaml`, 'note-0123456789']
  const ref = { type: 'transcript-note', v: 1, id }
  await edit(path, `notes:\n  - id: ${id}\n    text: Long\n`)
  const evidence = [{ ref, role: 'supports' as const }]
  await runResearch(workspace, 'createFinding', STUDY, { headline: 'They wait', evidence })
  // The Finding points at the Note, not the other way round, so this change is no use of the
  // Finding.
  await edit(path, `notes:\n  - id: ${id}\n    text: Longer\n`)
  expect(await workspace.undo(await latest(workspace))).toMatchObject({ undone: true })
})
