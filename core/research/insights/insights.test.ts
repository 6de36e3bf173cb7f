/*
 * Runs the Insight commands on temporary workspaces and checks both what they return and what the
 * files hold afterwards. Helpers build the files from short names, which idOf turns into ids, and
 * twoStudies is the common starting point. The later tests turn to awkward files: broken front
 * matter, two files with one id, and ids that look like paths.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { shortTexts } from '../../../test/short-texts'
import {
  analysisFiles,
  findingFiles,
  idOf,
  insightFiles,
  sessionFiles,
} from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { strengthParts } from '../../records/model/evidence-strength-text'
import type { InsightInput } from '../../records/model/insight-records'
import { runResearch as run } from '../../records/run-research'
import { codebookStarter } from '../codebook/starter-dimensions'
import { ageingBefore } from './evidence-strength'

const insightPath = (name: string) => `insights/${idOf('ins-', name)}.md`
const findingRef = (name: string) => ({ type: 'study-finding', v: 1, id: idOf('f-', name) })

/**
 * Study a has note a in S01 and note b in S02, and Study b has note c in S07. Finding x cites a
 * and b, and carries one tag that Insights can take and one, code-old, that is dropped when it is
 * promoted.
 */
const twoStudies = {
  'codebook/codebook.yaml': codebookStarter(),
  ...sessionFiles('a', 'S01', { a: 1 }),
  ...sessionFiles('a', 'S02', { b: 1 }),
  ...sessionFiles('b', 'S07', { c: 1 }),
  ...analysisFiles('a', 'x', 'x', 120),
  ...analysisFiles('a', 'y', 'y', 80),
  ...analysisFiles('b', 'z', 'z', 50),
  ...findingFiles('a', 'x', { cited: '+a +b', more: 'tags: [code-insight-gain, code-old]\n' }),
}

test('an Insight adds up what its evidence says over all Studies', async () => {
  // The evidence mixes a Finding, two notes, three quant results and a note that doesn't exist. An
  // impact of 9 is out of range and has to read as null.
  const { workspace } = await temporaryWorkspace({
    files: { ...twoStudies, ...insightFiles('x', 'f:x b c qr:x qr:y qr:z gone', 'impact: 9\n') },
  })
  const [insight] = await run(workspace, 'listInsights')
  expect(insight).toMatchObject({ statement: 'Insight x', impact: null, status: 'draft' })
  // S01 counts only through Finding x, which cites note a. S02 is reached twice, through the
  // Finding and through note b, yet appears once. The missing note is the one unavailable
  // reference.
  expect(insight!.strength).toMatchObject({
    byStudy: [
      { study: 'studies/a', name: 'A', sessions: ['S01', 'S02'] },
      { study: 'studies/b', name: 'B', sessions: ['S07'] },
    ],
    latest: '2026-02-03',
    unavailable: 1,
  })
  const { links, dimensions } = await run(workspace, 'readInsight', insight!.id)
  expect(links[0]?.finding).toMatchObject({ headline: 'Finding x', study: { ref: 'studies/a' } })
  expect(dimensions.map(({ name }) => name)).toEqual(['Sentiment', 'Insight type'])
  // 170 is 120 + 50: Study a has results with 120 and 80 respondents, and the larger one counts
  // instead of their sum. The latest date and ageing are overridden so that the text doesn't
  // depend on the day of the run.
  expect(strengthParts({ ...insight!.strength, latest: '2020-01-01', ageing: true })).toEqual([
    '3 sessions',
    '170 respondents',
    '2 studies',
    'latest 2020-01-01 (ageing)',
    'backed by quant',
  ])
})

test('evidence ages after 18 months', () => {
  // The expected day stays the same while the month goes from 9 back to 3 of the year before.
  expect(ageingBefore(new Date('2026-09-26T10:00:00Z'))).toBe('2025-03-26')
})

test('a Finding becomes an Insight that people can read and change', async () => {
  const { workspace, read } = await temporaryWorkspace({ files: twoStudies })
  const { id } = await run(workspace, 'promoteFinding', idOf('f-', 'x'), { impact: 4 })
  const author = await workspace.researcher()
  const file = `insights/${id}.md`
  // Taken from the file itself, because it is the day on which the test runs.
  const created = /created: (\S+)/.exec(await read(file))![1]
  // Comparing the whole file pins down the order of the keys and the blank lines too. code-old is
  // absent, and so is statusBy, since the status is a draft.
  expect(await read(file)).toBe(`---
id: ${id}
tags:
  - code-insight-gain
impact: 4
status: draft
evidence:
  - { type: study-finding, v: 1, id: ${idOf('f-', 'x')} }
source: manual
author: ${author}
created: ${created}
---

# Finding x
`)
  // Setting draft on a draft is no change of status, so nobody is recorded for it. The spaces
  // around the narrative are gone by the next check of the file.
  await run(workspace, 'updateInsight', id, { status: 'draft', narrative: ' More. ' }, {})
  expect(await read(file)).not.toContain('statusBy')
  await run(workspace, 'updateInsight', id, { status: 'validated', impact: null }, {})
  // The s flag lets the dots run across lines, from the front matter down to the end of the body.
  expect(await read(file)).toMatch(
    /impact: null\nstatus: validated\n.*statusBy: .*# Finding x\n\nMore\.\n$/s,
  )
  const before = await read(file)
  // Promotion cited this Finding already, so linking it again must leave the file as it is,
  // character for character.
  await run(workspace, 'linkFinding', id, idOf('f-', 'x'))
  expect(await read(file)).toBe(before)
})

// Each row pairs a message with the change that has to cause it.
test.each<[string, unknown]>([
  ['An Insight needs a statement.', { statement: null }],
  [
    'No general tag "code-task-end" in the Codebook; an Insight carries general tags (e.g. Insight type).',
    { tags: ['code-task-end'] },
  ],
  ['Impact is a whole number from 1 (suggestion) to 5 (very big impact).', { impact: 2.5 }],
  [
    'A status is draft, needs-validation, validated, no-longer-relevant, not "done".',
    { status: 'done' },
  ],
  [
    'An Insight cites Study Findings, Notes and Quant Results, not video.',
    { evidence: [{ type: 'video', v: 1, id: 'x' }] },
  ],
  [`Can't cite ${idOf('f-', 'no')}: Finding deleted.`, { evidence: [findingRef('no')] }],
  [
    "Can't cite r1: Response note evidence isn't supported in this version yet.",
    { evidence: [{ type: 'response-note', v: 1, id: 'r1' }] },
  ],
])('refused: %s', async (message, change) => {
  // The Insight cites a missing note from the start, yet the messages expected above concern only
  // what the change brings in.
  const { workspace, read } = await temporaryWorkspace({
    files: { ...twoStudies, ...insightFiles('x', 'gone') },
  })
  const before = await read(insightPath('x'))
  const update = run(workspace, 'updateInsight', idOf('ins-', 'x'), change as InsightInput, {})
  expect(await refusal(update)).toBe(message)
  // A refused change must leave no half of itself behind.
  expect(await read(insightPath('x'))).toBe(before)
})

test('Findings linked at the same moment are all cited', async () => {
  const { workspace } = await temporaryWorkspace({
    files: { ...findingFiles('a', 'x'), ...findingFiles('a', 'y'), ...insightFiles('i', '') },
  })
  const link = (finding: string) =>
    run(workspace, 'linkFinding', idOf('ins-', 'i'), idOf('f-', finding))
  // Both calls start before either has finished. Each turn reads what the one before has written,
  // so the evidence grows from nothing to [x] and then [x, y].
  await Promise.all([link('x'), link('y')])
  const { evidence } = await run(workspace, 'readInsight', idOf('ins-', 'i'))
  expect(evidence.map(({ id }) => id)).toEqual([idOf('f-', 'x'), idOf('f-', 'y')])
})

test('merging keeps one Insight with the evidence of both', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...twoStudies,
      ...insightFiles('x', 'a gone', 'impact: 2\ntags: [code-insight-gain]\n'),
      ...insightFiles('y', 'c a', 'impact: 3\ntags: [code-insight-general, code-sentiment-idea]\n'),
      'insights/by-hand.md': '---\nid: ins-own\n---\n# By hand\n',
    },
  })
  // The first id is the Insight that stays, so its statement and its single-choice tag win over
  // those of the second.
  const merged = await run(workspace, 'mergeInsights', idOf('ins-', 'x'), idOf('ins-', 'y'))
  // Impact is the higher of 2 and 3. code-insight-general is left out because code-insight-gain
  // already fills that dimension, while the sentiment tag finds its own still free.
  expect(merged).toMatchObject({
    statement: 'Insight x',
    impact: 3,
    tags: ['code-insight-gain', 'code-sentiment-idea'],
  })
  // Note a is cited by both and appears once, in the place the kept Insight gave it.
  expect(merged.evidence.map(({ id }) => id)).toEqual(
    ['a', 'gone', 'c'].map((name) => idOf('note-', name)),
  )
  // One file answers to its name and to its own id: merging it with itself would delete it.
  const same = run(workspace, 'mergeInsights', 'by-hand', 'ins-own')
  expect(await refusal(same)).toBe('Pick two different Insights to merge.')
  // The second Insight is gone after the merge, and by-hand.md is still there, listed by the id it
  // claims.
  expect((await run(workspace, 'listInsights')).map(({ id }) => id)).toEqual([
    idOf('ins-', 'x'),
    'ins-own',
  ])
})

test('an id never leads out of the folder of Insights', async () => {
  // AGENTS.md lies one folder above the Insights, just where insights/../AGENTS.md would lead. The
  // other file has a bracket left open in its front matter.
  const { workspace, read } = await temporaryWorkspace({
    files: { 'AGENTS.md': 'Mine', 'insights/broken.md': '---\nid: [\n---\nText' },
  })
  expect(await refusal(run(workspace, 'deleteInsight', '../AGENTS'))).toBe(
    'No Insight ../AGENTS in the Workspace.',
  )
  expect(await read('AGENTS.md')).toBe('Mine')
  // The broken file is still listed, with its name for an id and its body for a statement. Writing
  // to it is refused, though, as its front matter can't be read.
  const [broken] = await run(workspace, 'listInsights')
  expect(broken).toMatchObject({ id: 'broken', statement: 'Text' })
  expect(broken!.problems).toEqual([expect.stringMatching(/^The front matter doesn't parse: ./)])
  expect(await refusal(run(workspace, 'updateInsight', 'broken', { impact: 1 }, {}))).toBe(
    "The front matter of insights/broken.md doesn't parse. Fix it first (quillmoor validate).",
  )
})

test('of two files with one id, what is written into the second stays out of the first', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'insights/ins-0000000001.md': '---\nid: ins-0000000001\n---\n\n# First\n',
      'insights/copied.md': '---\nid: ins-0000000001\n---\n\n# Second\n',
    },
  })
  // The first file is named after the id and so keeps it; the second is listed by its path, with a
  // problem that points to the first.
  const insights = await run(workspace, 'listInsights')
  const second = insights.find(({ statement }) => statement === 'Second')!
  expect(insights.map(({ id }) => id)).toEqual(['ins-0000000001', 'insights/copied.md'])
  expect(second.problems[0]).toContain('has the same id, ins-0000000001')
  // Going by the path reaches copied.md. The shared id would have led to the first file instead.
  await run(workspace, 'updateInsight', second.id, { statement: 'Mine' }, { statement: 'Second' })
  expect(await read('insights/copied.md')).toContain('# Mine')
  expect(await read('insights/ins-0000000001.md')).toContain('# First')
})

test('whatever an Insight has for its id, it is listed and opens by what it is listed with', async () => {
  // Ids made of a letter, slashes, dots and spaces can look like a path or like nothing at all.
  // JSON quotes keep YAML from reading them as anything but text, and the index in the headline
  // tells the files apart.
  const files = shortTexts(['a', '/', '.', ' '], 2).map((id, index) => [
    `insights/n${index}.md`,
    `---\nid: ${JSON.stringify(id)}\n---\n\n# ${index}\n`,
  ])
  const { workspace } = await temporaryWorkspace({ files: Object.fromEntries(files) })
  const listed = await run(workspace, 'listInsights')
  expect(listed).toHaveLength(files.length)
  // Opening by the listed id has to lead back to the same file, which its statement proves.
  for (const { id, statement } of listed)
    expect((await run(workspace, 'readInsight', id)).statement).toBe(statement)
})
