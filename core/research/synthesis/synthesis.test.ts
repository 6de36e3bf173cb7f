/*
 * Runs the synthesis commands against temporary Workspaces and checks both what they return and
 * the text that they leave on disk. The fixtures put Study files in place, run calls a command by
 * name, and the files are then compared, often to the letter, because people and agents edit them
 * as well. Between them the tests cover counting, the order kept in the summary, refusals that
 * leave a file alone, changes that meet somebody else's, and ids that are shared or lead out of
 * the folder.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { analysisFiles, findingFiles, idOf, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { FindingInput } from '../../records/model/synthesis-records'
import { runResearch as run } from '../../records/run-research'
import { DiskFullError } from '../../system/atomic-file'
import { codebookStarter } from '../codebook/starter-dimensions'

const STUDY = 'studies/a'
const SUMMARY = `${STUDY}/synthesis/summary.md`
const findingPath = (id: string) => `${STUDY}/synthesis/findings/${id}.md`
const note = (name: string) => ({ type: 'transcript-note', v: 1, id: idOf('note-', name) })

/**
 * S01, S02 and S10 count for Study a. S03 is a stakeholder interview and S04 belongs to Study b,
 * so evidence from them must stay out of the count.
 */
const threeSessions = {
  'codebook/codebook.yaml': codebookStarter(),
  ...sessionFiles('a', 'S01', { a: 1, b: 65 }, 'attributes: { segment: SMB }\n'),
  ...sessionFiles('a', 'S02', { c: 9 }),
  ...sessionFiles('a', 'S10'),
  ...sessionFiles('a', 'S03', { boss: 3 }, 'kind: stakeholder\n'),
  ...sessionFiles('b', 'S04', { far: 3 }),
}

test('a Finding counts the Sessions that its evidence comes from', async () => {
  // The P3 under notApplicable is no Session of the Study, and the nonsense line is no reference:
  // reading has to cope with both.
  const { workspace } = await temporaryWorkspace({
    files: {
      ...threeSessions,
      ...analysisFiles('a', 'churn', 'n', 120),
      ...findingFiles('a', 'x', {
        cited: '+a +b -c +boss +far +gone +qr:n f:x',
        more: '  - nonsense\nnotApplicable: [P3, S10]\ncount: on\n',
      }),
    },
  })
  const { findings, sessions, attributes } = await run(workspace, 'readSynthesis', STUDY)
  expect(sessions).toEqual(['S01', 'S02', 'S10'])
  expect(attributes.S01).toEqual({ segment: 'SMB' })
  // Three Sessions count and S10 is not applicable, so two are left; S01 supports and S02
  // contradicts, which makes 1/2. S04 is cited from another Study and only listed as outside.
  expect(findings[0]).toMatchObject({
    headline: 'Finding x',
    count: { label: '1/2 sessions', exceptions: ['S02'], outside: ['S04'], notApplicable: ['S10'] },
    respondents: 120,
    latest: '2026-02-03',
    problems: ['An Evidence Reference is a map with `type`, `v` and `id`.'],
  })
  // Among the citations only one, from the stakeholder's Session, carries such a text; the filter
  // drops the empty ones.
  expect(findings[0]?.evidence.map(({ support }) => support).filter(Boolean)).toEqual([
    'Stakeholders said',
  ])
  const { rows } = await run(workspace, 'synthesisMatrix', STUDY)
  const cells = Object.entries(rows[0]!.cells).map(([id, cell]) => `${id} ${cell.state}`)
  expect(cells).toEqual(['S01 supports', 'S02 contradicts', 'S10 not-applicable'])
})

test('a new Finding, its changes and its place are written so that people can read them', async () => {
  const { workspace, read } = await temporaryWorkspace({ files: threeSessions })
  const first = await run(workspace, 'createFinding', STUDY)
  // A Finding created without input still gets its place, and the summary file is made for it.
  expect(await read(SUMMARY)).toBe(`---\nfindings:\n  - ${first.id}\n---\n`)
  const second = await run(workspace, 'createFinding', STUDY, {
    headline: ' Setup\n takes   long ',
    tags: ['code-insight-gain'],
    evidence: [
      { ref: note('a'), role: 'supports' },
      { ref: note('a'), role: 'contradicts' },
    ],
    count: false,
  })
  const author = await workspace.researcher()
  // The whole text is compared: the headline is on one line, the Note cited twice stands once with
  // its first role, and count false is written as off.
  expect(await read(findingPath(second.id))).toBe(`---
id: ${second.id}
tags:
  - code-insight-gain
questions: []
evidence:
  - { type: transcript-note, v: 1, id: ${idOf('note-', 'a')}, role: supports }
notApplicable: []
count: off
source: manual
author: ${author}
---

# Setup takes long
`)
  // Places count from 0, so the second Finding goes before the first.
  const moved = await run(workspace, 'moveFinding', second.id, 0)
  expect(moved.findings.map(({ id }) => id)).toEqual([second.id, first.id])
  await run(workspace, 'updateFinding', first.id, { narrative: 'Why. ', count: true }, {})
  // The s flag lets the dot run over line breaks. The headline that wasn't given at creation is
  // "New finding", and the space after "Why." is gone.
  expect(await read(findingPath(first.id))).toMatch(/count: on\n.*\n# New finding\n\nWhy\.\n$/s)
  await run(workspace, 'deleteFinding', second.id)
  expect(await read(SUMMARY)).toContain(`findings:\n  - ${first.id}\n---`)
})

test('a Finding that is written counts as done though the disk has no room for its place', async () => {
  const { workspace } = await temporaryWorkspace({ files: threeSessions })
  const full: typeof workspace = {
    ...workspace,
    // Only the summary can't be written; the Finding's own file goes through to the real
    // Workspace.
    async writeFile(path, ...rest) {
      if (path.endsWith('summary.md')) throw new DiskFullError(null)
      return workspace.writeFile(path, ...rest)
    },
  }
  // The Finding exists by the time its place fails to be saved, so the call must not reject: a
  // second try would make a duplicate.
  const { id } = await run(full, 'createFinding', STUDY, { headline: 'Prices' })
  expect(await run(workspace, 'readFinding', id)).toMatchObject({ headline: 'Prices' })
  await run(full, 'deleteFinding', id)
  expect((await run(workspace, 'readSynthesis', STUDY)).findings).toEqual([])
})

test('what people and agents wrote around the app’s keys stays', async () => {
  const file = findingPath(idOf('f-', 'x'))
  const { workspace, read, write } = await temporaryWorkspace({
    files: {
      ...threeSessions,
      [file]: '---\n# ours\nseverity: major\ntags: [code-old] # keep\n---\n## Old #\nText',
      [SUMMARY]: '---\nsource: agent # written by skill\nfindings: [gone]\n---\n\nBefore\n',
    },
  })
  // code-old isn't in the Codebook, but the Finding carries it already, so sending it again
  // passes.
  const finding = await run(
    workspace,
    'updateFinding',
    idOf('f-', 'x'),
    { tags: ['code-old', 'code-sentiment-idea'] },
    {},
  )
  expect(finding).toMatchObject({ headline: 'Old', severity: 'major' })
  // Only the list of tags differs from before: the comments, the severity key, the closing # of
  // the heading and the missing last line break stay.
  expect(await read(file)).toBe(
    '---\n# ours\nseverity: major\ntags: [code-old, code-sentiment-idea] # keep\n---\n## Old #\nText',
  )
  // One that no reader understands isn't dropped with the first click.
  await write(file, '---\nevidence:\n  - { type: transcript-note, id: mine } # ask Ana\n---\nOld\n')
  await run(
    workspace,
    'updateFinding',
    idOf('f-', 'x'),
    { evidence: [{ ref: note('a'), role: 'supports' }] },
    {},
  )
  // The new citation goes in front of the unreadable one, which keeps its comment.
  expect(await read(file)).toMatch(
    /role: supports \}\n {2}- \{ type: transcript-note, id: mine \} # ask Ana/,
  )

  const { keyTakeaway, takeawayProvenance } = await run(
    workspace,
    'writeKeyTakeaway',
    STUDY,
    'Now',
    'Before',
  )
  expect([keyTakeaway, takeawayProvenance.source]).toEqual(['Now', 'agent'])
  expect(await read(SUMMARY)).toBe(
    '---\nsource: agent # written by skill\nfindings: [gone]\n---\n\nNow\n',
  )
  await write(SUMMARY, '---\nfindings: [broken\n---\nMine')
  // The summary can't be changed in place while its front matter doesn't parse, so the write is
  // refused and the body stays.
  expect(await refusal(run(workspace, 'writeKeyTakeaway', STUDY, 'Lost?', ''))).toBe(
    `The front matter of ${SUMMARY} doesn't parse. Fix it first (quillmoor validate).`,
  )
  expect(await read(SUMMARY)).toContain('Mine')
})

// A row holds the message and then the change that must bring it about.
test.each<[string, unknown]>([
  ['A Finding change is a map of fields.', []],
  ['No general tag "code-x" in the Codebook.', { tags: ['code-x'] }],
  [
    'code-task-end is a topic code; a Finding carries general tags (e.g. Insight type).',
    { tags: ['code-task-end'] },
  ],
  [
    'Sentiment takes one value, but this has Positive and Idea.',
    { tags: ['code-sentiment-idea', 'code-sentiment-positive'] },
  ],
  ['No research question "rq-x" in the Study\'s plan.', { questions: ['rq-x'] }],
  ['"S03" is not a counted Session of A.', { notApplicable: ['S03'] }],
  ['count is on (true) or off (false).', { count: 'on' }],
  [
    'An Evidence Reference is a map with `type`, `v` and `id`.',
    { evidence: [{ role: 'supports' }] },
  ],
  [
    'An evidence role is supports or contradicts, not "maybe".',
    { evidence: [{ ref: note('a'), role: 'maybe' }] },
  ],
  ['A Finding needs a headline.', { headline: ' ' }],
])('refused: %s', async (message, change) => {
  const { workspace, read } = await temporaryWorkspace({
    files: { ...threeSessions, ...findingFiles('a', 'x') },
  })
  const file = findingPath(idOf('f-', 'x'))
  const before = await read(file)
  // The cast lets through values that the type forbids, so that the check at run time gets to see
  // them.
  const update = run(workspace, 'updateFinding', idOf('f-', 'x'), change as FindingInput, {})
  expect(await refusal(update)).toBe(message)
  expect(await read(file)).toBe(before)
})

test('an editor’s change is joined with what an agent wrote into the same fields', async () => {
  const file = findingPath(idOf('f-', 'x'))
  const { workspace, read, write } = await temporaryWorkspace({
    files: { ...threeSessions, [file]: '# Old\n\nIt takes long.\n' },
  })
  // What the editor had on opening is the common ground for telling its changes from those made
  // since.
  const opened = { headline: 'Old', narrative: 'It takes long.' }
  await write(file, '# Old\n\nIt takes long.\n\nFrom the agent.\n')
  const mine = { narrative: 'Most say: It takes long.' }
  await run(workspace, 'updateFinding', idOf('f-', 'x'), mine, opened)
  // Mine puts words in front and the agent adds a paragraph behind, so both fit into one text.
  expect(await read(file)).toContain('# Old\n\nMost say: It takes long.\n\nFrom the agent.\n')

  await write(file, '# Theirs\n\nIt takes long.\n')
  // Here both sides changed the headline from "Old", which can't be joined: the call rejects with
  // both versions, and the file keeps theirs.
  const clash = run(workspace, 'updateFinding', idOf('f-', 'x'), { headline: 'Mine' }, opened)
  await expect(clash).rejects.toMatchObject({
    clashes: [{ field: 'headline', ours: 'Mine', theirs: 'Theirs' }],
  })
  expect(await read(file)).toContain('# Theirs')
})

test('a Finding is found by its own id too, and never outside its folder', async () => {
  const { workspace } = await temporaryWorkspace({
    files: { [`${STUDY}/synthesis/findings/pricing.md`]: '---\nid: f-price\n---\nPrices scare' },
  })
  // The id in the file differs from the file's name, and without a heading the body's line serves
  // as the headline.
  expect((await run(workspace, 'readFinding', 'f-price')).headline).toBe('Prices scare')
  await run(workspace, 'createFinding', STUDY)
  // The file's name works as well, and the answer still goes by the id inside.
  const { findings } = await run(workspace, 'moveFinding', 'pricing', 0)
  expect(findings[0]?.id).toBe('f-price')
  // An id that leads out of the folder gets the same answer as one that doesn't exist.
  for (const id of ['../summary', '..', 'f-none'])
    expect(await refusal(run(workspace, 'readFinding', id))).toBe(
      `No Finding ${id} in the Workspace.`,
    )
})

test('two Findings with one id are two, and what is written into one stays there', async () => {
  const finding = (headline: string) => `---\nid: f-0000000001\n---\n\n# ${headline}\n`
  const copy = findingPath('copy')
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [findingPath('f-0000000001')]: finding('First'),
      [copy]: finding('Second'),
      'studies/b/synthesis/findings/f-0000000001.md': finding('Third'),
    },
  })
  const { findings } = await run(workspace, 'readSynthesis', STUDY)
  // The first keeps the shared id; the second goes by its path, so that a later call can tell them
  // apart.
  expect(findings.map(({ id, headline }) => [id, headline])).toEqual([
    ['f-0000000001', 'First'],
    [copy, 'Second'],
  ])
  expect(findings[1]?.problems[0]).toContain('has the same id, f-0000000001')
  await run(workspace, 'updateFinding', copy, { headline: 'Second, changed' }, {})
  const [other] = (await run(workspace, 'readSynthesis', 'studies/b')).findings
  await run(workspace, 'updateFinding', other!.id, { headline: 'Third, changed' }, {})
  // The two updates must reach just the files that were meant, though three files claim the same
  // id.
  expect(await read(findingPath('f-0000000001'))).toBe(finding('First'))
  expect(await read(copy)).toContain('# Second, changed')
  expect(await read('studies/b/synthesis/findings/f-0000000001.md')).toContain('# Third, changed')
})

test('Notes that no Finding cites are listed by tag', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...threeSessions,
      [`${STUDY}/sessions/s02/notes.yaml`]: `notes:
  - { id: ${idOf('note-', 'c')}, anchor: { kind: transcript, start: 1, end: 2 }, tags: [code-zz, code-task-end] }
`,
      ...findingFiles('a', 'x', { cited: '+a' }),
    },
  })
  // Of the Notes a, b, c and boss only a is cited. The far Note belongs to Study b and isn't
  // counted.
  const { total, uncited, groups } = await run(workspace, 'uncitedEvidence', STUDY)
  expect([total, uncited]).toEqual([4, 3])
  // c has two tags and stands in both groups, so the groups add up to 4 though 3 Notes are
  // uncited; b and boss are the untagged ones.
  expect(groups.map(({ label, notes }) => `${label} ${notes.length}`)).toEqual([
    'Task end 1',
    'code-zz 1',
    'Untagged 2',
  ])
})
