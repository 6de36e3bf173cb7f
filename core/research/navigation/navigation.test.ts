/*
 * Tests how IDs and paths lead to views, how a set of changes leads to one place, and what is
 * reported about the view in front. The cases run on temporary Workspaces built from the same
 * `files`, a new one for each table row. `show` flattens a target into one line of text, so that a
 * row can hold its input and its expected outcome side by side.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import {
  analysisFiles,
  findingFiles,
  idOf,
  insightFiles,
  sessionFiles,
} from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { Target } from '../../kernel/model/navigation'
import { changeTarget } from './change-target'

/**
 * The cases lean on these details: Session S01 has a recording of 600 seconds and a Note at 12,
 * the Finding cites that Note, and the folder `no-script` has an `analysis.yaml` but no
 * `analysis.R`. Changing one of them changes expected strings below.
 */
const files = {
  'studies/a/study.yaml': 'id: study-a\nname: Pilot\n',
  'studies/a/plan/plan.md': '# Plan',
  'studies/a/reports/final/report.md': '---\ntitle: Final\n---\n',
  'studies/a/surveys/wave/dataset.yaml': 'id: ds-wave000000\nname: Wave 1\n',
  'studies/a/codebook.yaml': 'codes: []\n',
  'studies/a/analyses/no-script/analysis.yaml': 'id: an-other00000\n',
  'reports/brands/acme.yaml': 'name: Acme\n',
  'codebook/codebook.yaml': 'codes: []\n',
  ...sessionFiles('a', 'S01', { a: 12 }, 'recording: { file: recording.mp4, duration: 600 }\n'),
  ...sessionFiles('a', 'S02', { b: 1 }),
  ...analysisFiles('a', 'churn', 'r', 3),
  ...findingFiles('a', 'x', { cited: '+a', headline: 'Setup is slow' }),
  ...insightFiles('x', 'a'),
}

/** `research.session S01 @754 note-…`, or the file. */
function show(target: Target): string {
  if ('file' in target) return `file ${target.file}`
  const { view, at } = target
  return [view.id.replace('research.', ''), view.ref, at && `@${at.time}`, at?.note]
    .filter(Boolean)
    .join(' ')
}

// The third column holds either the opened target or the message of the refusal. 754 - 154 is 600,
// exactly the length of the recording and still allowed, while 601 is refused. The second row also
// shows that `./`, a trailing slash and a lower-case folder name still lead to S01.
test.each<[string, number | undefined, string]>([
  ['S01', undefined, 'session S01'],
  ['./studies/a/sessions/s01/', 754 - 154, 'session S01 @600'],
  ['S01', 601, 'Interview S01 is only 10:00 long.'],
  [idOf('note-', 'a'), undefined, `session S01 @12 ${idOf('note-', 'a')}`],
  [idOf('note-', 'a'), 90, `session S01 @90 ${idOf('note-', 'a')}`],
  [idOf('note-', 'no'), undefined, `Can't open ${idOf('note-', 'no')}: Note deleted.`],
  [idOf('f-', 'x'), undefined, `synthesis study-a @0 ${idOf('f-', 'x')}`],
  [
    idOf('f-', 'x'),
    5,
    `${idOf('f-', 'x')} has no timeline; seek works on Sessions and transcript Notes.`,
  ],
  [
    `studies/a/synthesis/findings/${idOf('f-', 'x')}.md`,
    undefined,
    `synthesis study-a @0 ${idOf('f-', 'x')}`,
  ],
  [idOf('qr-', 'r'), undefined, `analysis studies/a/analyses/churn @0 ${idOf('qr-', 'r')}`],
  ['an-churn00000', undefined, 'analysis studies/a/analyses/churn'],
  ['studies/a/analyses/churn/analysis.R', undefined, 'analysis studies/a/analyses/churn'],
  [
    'studies/a/analyses/no-script',
    undefined,
    'studies/a/analyses/no-script is a folder the app has no view for; open a file in it, or a Study or Session.',
  ],
  ['ds-wave000000', undefined, 'dataset studies/a/surveys/wave'],
  ['ds-gone000000', undefined, 'No Dataset has the ID ds-gone000000.'],
  ['studies/a/codebook.yaml', undefined, 'codebook codebook'],
  ['studies/a/study.yaml', undefined, 'study study-a'],
  ['studies/a/synthesis', undefined, 'synthesis study-a'],
  ['studies/a/sessions/s01/session.yaml', undefined, 'session S01'],
  ['studies/a/sessions/s01/notes.yaml', undefined, 'file studies/a/sessions/s01/notes.yaml'],
])('%s at %s opens %s', async (target, time, expected) => {
  const { workspace } = await temporaryWorkspace({ files })
  const found = workspace.locate(target, time)
  // Both outcomes become strings here, so a refusal is compared like a success and a row that
  // wrongly opens or wrongly fails shows up as a different text.
  expect(await found.then(show, (problem: Error) => problem.message)).toBe(expected)
})

// The first column is a list of paths parted by spaces. A Session (rank 1) beats the Codebook
// (10), and a Finding (5) beats the plan (6) although the plan is named first. In the row with
// three lost paths only the last one names a Study, which is what opens.
test.each([
  ['studies/a/sessions/s02/notes.yaml codebook/codebook.yaml', 'session S02', 'Interview S02'],
  [
    `studies/a/plan/plan.md studies/a/synthesis/findings/${idOf('f-', 'x')}.md`,
    `synthesis study-a @0 ${idOf('f-', 'x')}`,
    'Setup is slow',
  ],
  ['studies/a/synthesis/findings/f-gone.md', 'synthesis study-a', 'Pilot · Synthesis'],
  [`insights/${idOf('ins-', 'x')}.md`, `insight ${idOf('ins-', 'x')}`, 'Insight x'],
  ['reports/brands/acme.yaml', 'brand acme', 'Acme'],
  ['studies/a/reports/final/logo.png', 'report studies/a/reports/final', 'Final'],
  ['gone.md reports/brands/logo.png studies/a/gone/x.md', 'study study-a', 'Pilot'],
  ['CLAUDE.md', null, ''],
])('a change of %s leads to %s', async (paths, expected, what) => {
  const { workspace } = await temporaryWorkspace({ files })
  const found = await changeTarget(workspace, paths.split(' '))
  expect(found && show(found.open)).toBe(expected)
  // No target at all is written as an empty string in the table, hence the fallback.
  expect(found?.what ?? '').toBe(what)
})

test('the agent is told what is in front', async () => {
  const { workspace, root } = await temporaryWorkspace({ files })
  const inFront = async (id: string, ref: string) => {
    // The title `T` tells where a name comes from: `Insight, T` takes it from the view, `Plan,
    // Pilot` from the record.
    await workspace.setFocus({ view: { id, ref, title: 'T' } })
    const focus = await workspace.focus()
    return focus && `${focus.view}, ${focus.name}, ${focus.path}`
  }
  expect(await inFront('research.plan', 'study-a')).toBe('Plan, Pilot, studies/a/plan/plan.md')
  expect(await inFront('research.sessionSummary', 'S01')).toBe(
    'Session summary, Interview S01, studies/a/sessions/s01/summary.md',
  )
  expect(await inFront('research.insight', idOf('ins-', 'x'))).toBe(
    `Insight, T, insights/${idOf('ins-', 'x')}.md`,
  )
  expect(await inFront('research.insightBoard', '')).toBe('Insight board, Insight board, insights')
  // Deleting the Studies has to come after the checks that read them. From here on the view in
  // front points at a lost Study, and the focus must be null instead of an error.
  await rm(join(root, 'studies'), { recursive: true })
  expect(await inFront('research.notes', 'study-a')).toBeNull()
  expect(await refusal(workspace.locate('S01'))).toMatch(/^Nothing to open at “S01”/)
})
