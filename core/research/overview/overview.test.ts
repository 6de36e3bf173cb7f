/*
 * Runs the overview commands and the next-step lines on small Workspaces made of files, and
 * compares what they derive. Each test builds a Workspace of its own, so the counts follow from
 * the files listed in it. Broken, empty and loose files are mixed in on purpose of the
 * expectations: they show what counts and what is passed over.
 */
import { expect, test } from 'vitest'
import { analysisFiles, findingFiles, insightFiles, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch as run } from '../../records/run-research'
import { nextStepLines } from './next-step-lines'

test('the home page tells where Studies stand and what changed last', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/old/study.yaml': 'archived: true\n',
      ...sessionFiles('a', 'S01', { a: 1 }),
      'studies/a/sessions/s01-copy/session.yaml': 'id: S01\n',
      ...findingFiles('a', 'x'),
      'studies/b/reports/one/report.md': '',
      'studies/b/reports/two/report.md': '',
    },
  })
  const study = await run(workspace, 'createStudy', 'New')
  await workspace.history.action({ actor: 'agent', label: 'Agent: “Tidy”' }, () =>
    workspace.writeFile('studies/a/sessions/s01/notes.yaml', 'notes: []\n'),
  )
  await workspace.createFile('gone.md')
  await workspace.remove('gone.md')
  const { studies, recent } = await run(workspace, 'workspaceHome')
  // The archived Study is missing, and the copy that shares the id S01 doesn't raise the count of
  // Sessions. Empty report files still count as drafted.
  expect(studies.map(({ name, status }) => `${name}: ${status}`)).toEqual([
    'A: 1 Session · 1 Finding · no report yet',
    'B: No Sessions yet · 2 reports drafted',
    'New: No Sessions yet',
  ])
  // The newest change comes first, so the two oldest end the list: the Study was created before
  // the agent tidied. The actor is split off the label, which is why “Tidy” stands alone.
  expect(recent.map(({ label, actor, what }) => `${actor} ${label}: ${what}`).slice(-2)).toEqual([
    'agent “Tidy”: Interview S01',
    'you Create study: New',
  ])
  // The newest change concerns `gone.md`, which no longer exists, so there is nothing to open.
  expect(recent[0]).toMatchObject({ open: null, what: '' })
  expect(recent.at(-1)?.open).toMatchObject({ view: { id: 'research.study', ref: study.id } })
})

test('a Study’s lists', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...sessionFiles('a', 'S02', { a: 1, b: 2 }),
      ...sessionFiles('a', 'S10', {}, 'transcript: { file: original-transcript.vtt }\n'),
      'studies/a/sessions/s10/notes.yaml': 'notes: [broken\n',
      'studies/a/sessions/s10/summary.md': 'Short',
      'studies/a/sessions/call.mp4': 'video',
      'studies/a/reports/old/report.md': '---\nwritten: 2026-03-01\nsource: agent\n---\n',
      'studies/a/reports/new/report.md':
        '---\ndate: 2026-05-10T10:00\nform: deck\ntitle: New\n---\n',
      'studies/a/reports/undated/report.md': '',
      'studies/a/reports/empty/notes.txt': '',
    },
  })
  const { sessions, loose, recordings } = await run(workspace, 'sessionList', 'studies/a')
  // S10 has a broken notes file, which counts as 0 Notes without failing the list. It is text only
  // because it has a transcript file and no recording; S02 has neither and so isn't.
  expect(sessions.map((row) => [row.id, row.notes, row.summary, row.textOnly, row.place])).toEqual([
    ['S02', 2, false, false, null],
    ['S10', 0, true, true, null],
  ])
  // The video lies beside the Session folders, not in one, which makes it the one loose file.
  expect([loose.length, recordings]).toEqual([1, null])
  const { reports } = await run(workspace, 'reportList', 'studies/a')
  // `written` stands in for a missing `date`, the time of day is cut off, and the folder's name
  // serves as title. A folder without `report.md` is no report.
  expect(reports.map(({ title, form, date, by }) => [title, form, date, by])).toEqual([
    ['New', 'deck', '2026-05-10', 'researcher'],
    ['old', 'document', '2026-03-01', 'agent'],
    ['undated', 'document', null, 'researcher'],
  ])
})

test('a Study’s stages follow from its files', async () => {
  const { workspace, write } = await temporaryWorkspace({
    files: {
      'studies/a/plan/plan.md': '# A: plan\n\n<!-- One\nquestion -->\n\n## Method\n',
      'studies/a/sessions/loose.mp4': '',
      'studies/a/surveys/loose.csv': '',
      'studies/a/plan/.gitkeep': '',
      'studies/a/analyses/.gitkeep': '',
    },
  })
  const stages = async () =>
    (await run(workspace, 'studyOverview', 'studies/a')).tracks.map(
      ({ id, stages }) => `${id}: ${stages.map(({ status }) => status).join(' ')}`,
    )
  // A plan of headings and a comment doesn't complete the first stage. The loose video brings up
  // no `qual` track, while the loose table is enough for `quant`.
  expect(await stages()).toEqual(['quant: done current', 'study: current todo todo'])

  // The first entry overwrites the plan with one that has a line of text, so its stage can turn to
  // done.
  const added = {
    'studies/a/plan/plan.md': '# Plan\nWhy?\n',
    ...sessionFiles('a', 'S01', { a: 1 }),
    ...findingFiles('a', 'x'),
    ...insightFiles('x', 'f:x'),
  }
  for (const [path, text] of Object.entries(added)) await write(path, text)
  // The Session brings up the `qual` track. `quant` stays as it was, since nothing was added to
  // it.
  expect(await stages()).toEqual([
    'qual: done todo done current todo',
    'quant: done current',
    'study: done todo done',
  ])
})

test('the next step is told in the terminal', async () => {
  const { workspace, write } = await temporaryWorkspace({
    files: { 'skills/take-session-notes/SKILL.md': '# Take notes\n' },
  })
  // Without a Study there is no "So far" line, and the step falls to the researcher although a
  // skill is there.
  expect(await nextStepLines(workspace)).toEqual([
    'Study: none yet',
    'Next step: Create a Study…',
    'By: the researcher, in the app (the Skills section in the left bar marks it Next)',
  ])
  const added = {
    'studies/pilot study/study.yaml': 'created: 2026-01-01\n',
    'studies/new/study.yaml': 'created: 2026-02-01\n',
    ...sessionFiles('pilot study', 'S01', { a: 1 }),
    ...sessionFiles('pilot study', 'S02'),
    'studies/pilot study/sessions/s01/summary.md': 'Short',
    'studies/pilot study/sessions/s01/transcript.yaml': 'segments: []\n',
    'studies/pilot study/sessions/s02/transcript.yaml': 'segments: []\n',
    'studies/pilot study/sessions/s02/notes.yaml': 'notes: [broken',
  }
  for (const [path, text] of Object.entries(added)) await write(path, text)
  // Without a reference the Study with the later `created` is taken, even though it is empty.
  expect((await nextStepLines(workspace))[0]).toBe('Study: New (studies/new)')
  // The id of a Session leads to the older Study. The broken notes file of S02 counts as no Notes,
  // which gives "1 with Notes" of 2 and makes taking Notes on S02 the next step.
  expect(await nextStepLines(workspace, 'S02')).toEqual([
    'Study: Pilot study (studies/pilot study)',
    'So far: 2 Sessions (2 transcribed, 1 with Notes, 1 summarised), 1 Note, 0 Findings, 0 Datasets, no report',
    'Next step: Take notes on S02',
    'By: you, with the skill take-session-notes about "studies/pilot study/sessions/s02"',
  ])
})

test('what the skills have to work with', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...sessionFiles('a', 'S01', { a: 1, b: 2 }),
      'studies/a/sessions/s01/transcript.yaml': 'segments: []\n',
      ...analysisFiles('a', 'x', 'x', 1),
      ...findingFiles('a', 'x'),
      ...findingFiles('a', 'y'),
      ...findingFiles('b', 'z'),
      ...insightFiles('x', 'f:x'),
    },
  })
  // Study a has x and y, Study b has z, which makes 3. The insight cites x alone, so 2 are
  // unlinked.
  expect(await run(workspace, 'skillFacts')).toEqual({ findings: 3, unlinked: 2 })
  expect(await run(workspace, 'skillFacts', { session: 'S01' })).toEqual({
    session: { transcript: true, notes: 2 },
  })
  // Within Study a only y is uncited. S01 is listed as unsummarised because it has Notes but no
  // summary file.
  expect(await run(workspace, 'skillFacts', { study: 'studies/a' })).toEqual({
    questions: 0,
    transcripts: 1,
    notes: 2,
    unsummarised: ['S01'],
    findings: 2,
    unlinked: 1,
    datasets: 0,
    outputs: 1,
  })
})
