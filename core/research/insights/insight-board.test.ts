/*
 * Tests the Insight board and its saved views against temporary Workspaces. The board tests share
 * one small set of files and check filters, columns and options. The others follow a view through
 * saving, joining, renaming a Study and deleting, and check the text in the file where its exact
 * form matters. Most go through the research commands; the one on wrong settings calls
 * parseBoardView directly.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { idOf, insightFiles, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { defaultSpec, parseBoardView } from '../../records/model/board-view'
import type { BoardChange, BoardFilters, BoardSpec } from '../../records/model/insight-records'
import { runResearch as run } from '../../records/run-research'
import { codebookStarter } from '../codebook/starter-dimensions'

/**
 * The three Insights differ on purpose: x has Study a, impact 2 and two tags, y has Study b,
 * impact 5 and is validated, and z has no Study, tags or impact, so it shows how the board treats
 * gaps.
 */
const files = {
  'codebook/codebook.yaml': codebookStarter(),
  ...sessionFiles('a', 'S01', { a: 1 }, 'attributes: { segment: SMB }\n'),
  ...sessionFiles('b', 'S02', { b: 1 }, 'attributes: { segment: Bank }\n'),
  ...insightFiles('x', 'a', 'impact: 2\ntags: [code-insight-gain, code-sentiment-idea]\n'),
  ...insightFiles('y', 'b', 'impact: 5\ntags: [code-insight-ux-issue]\nstatus: validated\n'),
  ...insightFiles('z', ''),
}

// Tags of one dimension widen the choice, while tags of different ones narrow it. Gain or UX issue
// shows both y and x; adding a sentiment tag leaves x, since y has none. The attribute row finds y
// through the session that backs it.
test.each<[string, Partial<BoardFilters>]>([
  ['y x z', {}],
  ['y x', { tags: ['code-insight-gain', 'code-insight-ux-issue'] }],
  ['x', { tags: ['code-insight-gain', 'code-insight-ux-issue', 'code-sentiment-idea'] }],
  ['y', { statuses: ['validated'] }],
  ['x', { studies: ['a'] }],
  ['y', { attributes: { segment: ['Bank'] } }],
])('the board shows %s with %j', async (shown, filters) => {
  const { workspace } = await temporaryWorkspace({ files })
  const { insights, total } = await run(workspace, 'insightBoard', { filters })
  // The order is compared too: y with impact 5 comes before x with 2, and z comes last.
  expect(insights.map(({ id }) => id)).toEqual(shown.split(' ').map((name) => idOf('ins-', name)))
  // The total counts the Insights before filtering, so it stays 3 in each case.
  expect(total).toBe(3)
})

// Columns without Insights are still shown, and z falls in the one for no insight type. A
// dimension that doesn't exist gives a single column with all three.
test.each<[BoardChange, string]>([
  [{}, 'Pain point 0, UX issue 1, Gain 1, General 0, Opportunity 0, No insight type 1'],
  [{ groupBy: 'status' }, 'Draft 2, Needs validation 0, Validated 1, No longer relevant 0'],
  [{ groupBy: 'dim-gone' }, 'All insights 3'],
])('the board with %j has the columns %s', async (change, columns) => {
  const { workspace } = await temporaryWorkspace({ files })
  const board = await run(workspace, 'insightBoard', change)
  expect(board.columns.map(({ label, insights }) => `${label} ${insights.length}`).join(', ')).toBe(
    columns,
  )
  // The filter options come from the files and don't change with the grouping.
  expect(board.options.attributes).toEqual([{ name: 'segment', values: ['Bank', 'SMB'] }])
  expect(board.options.studies.map(({ folder }) => folder)).toEqual(['a', 'b'])
})

test('views are saved under free names and never over another file', async () => {
  const { workspace, read } = await temporaryWorkspace({ files })
  const spec = { ...defaultSpec(), groupBy: 'status', sort: 'latest' as const }
  // The spaces around the name are trimmed, so both saves ask for the same file name and the
  // second has to get another.
  const first = await run(workspace, 'saveBoardView', ' Pain points ', spec)
  const second = await run(workspace, 'saveBoardView', 'Pain points', {
    ...spec,
    filters: { ...spec.filters, statuses: ['draft'], attributes: { segment: ['SMB'] } },
  })
  expect([first.id, second.id]).toEqual(['pain-points', 'pain-points-2'])
  // The whole text is compared: it starts with the header, uses the key status, and leaves out the
  // filters that are empty.
  expect(
    await read(second.file),
  ).toBe(`# A saved Insight board view. groupBy: a general tag dimension (dim-…) or status;
# sort: impact, studies, sessions or latest; filters narrow the Insights shown.
name: Pain points
layout: board
groupBy: status
sort: latest
filters:
  status:
    - draft
  attributes:
    segment:
      - SMB
`)
  // Of the two drafts, x and z, only x has a session in the SMB segment.
  expect((await run(workspace, 'insightBoard', second.id)).insights).toHaveLength(1)
  const codebook = await read('codebook/codebook.yaml')
  // As an id this would lead out of the views folder to the codebook. The save must be refused,
  // and the codebook must read the same afterwards.
  const outside = '../../codebook/codebook'
  expect(
    await refusal(
      run(workspace, 'saveBoardView', 'Lost', spec, outside, { ...spec, name: 'Lost' }),
    ),
  ).toBe(`No saved view ${outside} in insights/views.`)
  expect(await read('codebook/codebook.yaml')).toBe(codebook)
  await run(workspace, 'deleteBoardView', first.id)
  expect((await run(workspace, 'listBoardViews')).map(({ id }) => id)).toEqual([second.id])
})

test('what is wrong in a view is told, and the rest is used', () => {
  const { spec, problems } = parseBoardView({
    layout: 'grid',
    sort: 'participants',
    colour: 'red',
    filters: {
      status: ['done', 'draft'],
      studies: ['studies/a'],
      attributes: { segment: 'admin' },
      who: 1,
    },
  })
  // Wrong settings fall back while the good ones stay: 'done' goes and 'draft' remains. Three
  // forms are accepted without a message: 'participants' sorts by sessions, 'studies/a' is cut to
  // 'a', and a single attribute value becomes a list.
  expect(spec).toMatchObject({
    layout: 'board',
    sort: 'sessions',
    filters: { statuses: ['draft'], studies: ['a'], attributes: { segment: ['admin'] } },
  })
  expect(problems.map(({ message }) => message)).toEqual([
    'layout must be board or table.',
    'done is not a status (draft, needs-validation, validated, no-longer-relevant).',
    'filters.who is not a filter (tags, studies, status, attributes).',
    'colour is not a view setting (name, layout, groupBy, filters, sort).',
  ])
})

// Both saves start from the same opened view. The first changes the name, the sort and the
// statuses, the second just the statuses.
test('a view that two people change at once keeps what each of them chose', async () => {
  const { workspace } = await temporaryWorkspace({ files })
  const opened = { ...defaultSpec(), name: 'Mine' }
  const { id } = await run(workspace, 'saveBoardView', 'Mine', opened)
  const filtered = (statuses: BoardSpec['filters']['statuses']) => ({
    ...opened,
    filters: { ...opened.filters, statuses },
  })
  const theirs = { ...filtered(['draft']), sort: 'latest' as const }
  await run(workspace, 'saveBoardView', 'Ours', theirs, id, opened)
  // The name 'Mine' equals the one in the opened view, so it isn't a change and 'Ours' stays. Both
  // changed the statuses, so these are joined.
  const saved = await run(workspace, 'saveBoardView', 'Mine', filtered(['validated']), id, opened)
  expect(saved).toMatchObject({
    name: 'Ours',
    sort: 'latest',
    filters: { statuses: ['validated', 'draft'] },
  })
})

test('a saved view shows the same Study under its new name', async () => {
  const { workspace, read } = await temporaryWorkspace({ files })
  // Study b is put first to show that a rename keeps the order of the list.
  const spec = { ...defaultSpec(), filters: { ...defaultSpec().filters, studies: ['b', 'a'] } }
  const view = await run(workspace, 'saveBoardView', 'Mine', spec)
  const before = await read(view.file)
  // This file mentions the Study but doesn't parse. The rename has to get past it.
  await workspace.writeFile('insights/views/broken.yaml', 'filters: { studies: [a')
  const { path } = await run(workspace, 'renameStudy', 'studies/a', 'Chats', 'A')
  expect(path).toBe('studies/chats')
  // The broken view is listed as well, so the saved one is picked by its id.
  const [shown] = (await run(workspace, 'listBoardViews')).filter(({ id }) => id === view.id)
  expect(shown?.filters.studies).toEqual(['b', 'chats'])
  // Undoing the latest entry in the history brings back the view's exact text, so the rename and
  // the change to the view have to be undone together.
  await workspace.undo((await workspace.history.list())[0]!.id)
  expect(await read(view.file)).toBe(before)
})
