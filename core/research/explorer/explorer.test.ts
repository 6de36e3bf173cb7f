/*
 * Checks the rows of the Explorer against Workspaces written to disk. The first test compares
 * whole sections as an indented outline, which shows nesting, order, details, views and what can
 * be added in one text. The second puts links to an outside folder among the records and expects
 * each to be reported by its list and shown as a row of its own.
 */
import { symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { findingFiles, sessionFiles } from '../../../test/study-files'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import type { ExplorerItem } from '../../kernel/model/explorer'
import { watchFiles } from '../../kernel/unreadable-files'
import { runResearch } from '../../records/run-research'

/** Rows as an indented outline: label, (detail), → view and + what can be added. */
const outline = (items: readonly ExplorerItem[], depth = 0): string =>
  items
    .map(({ label, detail, view, add, cloud, children = [] }) => {
      // Parts that a row lacks are undefined or false and are filtered out below. The trimEnd
      // takes away the space that an empty ref would leave.
      const parts = [
        label,
        detail && `(${detail})`,
        view && `→ ${view.id.replace('research.', '')} ${view.ref}`.trimEnd(),
        add && `+ ${add.command} ${add.arg}`,
        cloud && 'cloud',
      ]
      // The children's outline already ends each row with a line break, so rows are joined without
      // any separator.
      return `${'  '.repeat(depth)}${parts.filter(Boolean).join(' ')}\n${outline(children, depth + 1)}`
    })
    .join('')

test('the Explorer lists what a Workspace holds', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      'AGENTS.md': '',
      'studies/a/study.yaml': 'id: study-a\nname: Study 10\n',
      'studies/a/plan/plan.md': '',
      'studies/a/codebook.yaml': 'codes: [{ id: code-own, name: Own }]\n',
      ...sessionFiles('a', 'S01', { a: 1 }),
      'studies/a/sessions/s01-copy/session.yaml': 'id: S01\nname: Copy\n',
      ...sessionFiles('a', 'S02', {}, 'kind: stakeholder\n'),
      'studies/a/sessions/call.mp4': '',
      'studies/a/sessions/call.mp4.part': '',
      ...findingFiles('a', 'x'),
      'studies/a/sources/diary/source.yaml':
        'id: src-diary00000\ntitle: Day 1\nkind: diary-entry\nimported: 2026-02-03T10:00:00Z\n',
      'studies/a/surveys/wave/dataset.yaml': 'name: Wave 1\n',
      'studies/a/analyses/churn/analysis.R': '',
      'studies/a/reports/final/report.md': '---\nform: deck\ntitle: Final\n---\n',
      'studies/b/study.yaml': 'name: Study 2\narchived: true\n',
      'codebook/codebook.yaml':
        'codes:\n  - { id: code-b, name: B }\n  - { id: code-a, name: A, parent: code-b }\n  - { id: code-c, name: C, parent: code-gone }\ndimensions:\n  - { id: dim-mood, name: Mood, values: [{ id: code-sad, name: Sad }, { id: code-glad, name: Glad }] }\n',
      'insights/views/one.yaml': 'name: Mine\n',
      'reports/brands/acme.yaml': 'name: Acme\n',
      'reports/brands/default.yaml': 'name: Default\n',
    },
  })
  const sections = await workspace.explorer()
  // Context and Skills come from elsewhere than the research sections, and are placed among them
  // by order.
  expect(sections.map(({ label }) => label)).toEqual([
    'Insights',
    'Studies',
    'Context',
    'Codebook',
    'Report brands',
    'Skills',
  ])
  const items = (id: string) => outline(sections.find((section) => section.id === id)!.items)
  // The lookahead splits before the line that starts with Archived and keeps that word in the
  // second part. It relies on the group standing at the outermost level, without indentation.
  const [study, archived] = items('research.studies').split(/^(?=Archived)/m)
  // The folder s01-copy carries the id S01 as well, so it is opened by its folder and offers a new
  // id, while the other keeps S01 as its ref. The loose call.mp4 comes after the Sessions, and
  // call.mp4.part gets no row.
  expect(
    study,
  ).toBe(`Study 10 (2 Sessions · 1 Document · 1 Finding · report drafted) → study study-a
  Plan → plan study-a
  Discussion Guide (none yet) → guide study-a + guide.new study-a
  Survey Questions (none yet) → survey study-a + survey.new study-a
  Sources
    Sessions (2) → sessions study-a + session.import study-a
      Copy (Duplicate of S01) → session studies/a/sessions/s01-copy + session.newId studies/a/sessions/s01-copy
      Interview S01 (S01) → session S01
      Interview S02 (Stakeholder) → session S02
      call.mp4 (Not in a Session) + session.make studies/a/sessions/call.mp4
    Datasets (1) → datasets study-a + dataset.import study-a
      Wave 1 → dataset studies/a/surveys/wave
    Documents (1) → sources study-a + source.add study-a
      Day 1 (2026-02-03) → source src-diary00000
  Analyse
    Notes (1) → notes study-a
    Codebook (1) → codebook study-a + view.open {"id":"research.codebook","ref":"study-a","title":"Study 10 · Codebook"}
    Synthesis → synthesis study-a
    Quantitative Analyses (1) → analyses study-a + analysis.new study-a
      churn → analysis studies/a/analyses/churn
  Reports (1) → reports study-a + report.new study-a
    Final (Deck) → report studies/a/reports/final
`)
  // This Study has no id in its file, so its folder stands in for it in every view.
  expect(archived).toMatch(/^Archived \(1\)\n {2}Study 2 \(No Sessions yet\) → study studies\/b\n/)
  // It has the shared codes.
  expect(archived).toContain('Codebook → codebook studies/b')
  // The board of all Insights has an empty ref, the saved one that of its file name.
  expect(items('research.insights')).toBe('Insight board → insightBoard\nMine → insightBoard one\n')
  // Default comes before Acme, so these rows are not sorted by label.
  expect(items('research.brands')).toBe(
    'Default (default.yaml) → brand default\nAcme (acme.yaml) → brand acme\n',
  )
  // Every row opens the same view, so that part is removed to leave the tree readable. Code A is
  // nested by its parent, while C, whose parent doesn't exist, stands at the top instead of being
  // lost. Sad stays before Glad, as written in the file. Highlights is not in the file and still
  // counts among the general tags.
  expect(items('research.codebook').replaceAll(' → codebook codebook', '')).toBe(`B
  A
C
General tags (2)
  Mood (2)
    Sad
    Glad
  Highlights (1)
    Clip
Study 10 codes (1)
  Own
Reserved task codes (4)
  Task start
  Task end
  Task success
  Task fail
`)
})

test('a link that leads out stands where its record would, as what it is', async () => {
  const outside = await temporaryFolder('outside')
  const { workspace, root } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'id: study-a\nname: Prices\n',
      'studies/a/reports/one/report.md': '# One',
      ...sessionFiles('a', 'S01'),
      'studies/a/sources/one/source.yaml': 'title: One\n',
      'studies/a/surveys/one/dataset.yaml': 'name: One\n',
      'studies/a/analyses/one/analysis.R': '',
    },
  })
  // Links lead to the outside folder unless another target is given.
  const link = (path: string, to = outside) => symlink(to, join(root, path))
  // These two must give no refused row: the first has the name of a system file, the second leads
  // to a folder within the Workspace.
  await link('studies/a/sessions/.DS_Store')
  await link('studies/a/sessions/same', join(root, 'studies/a/sessions/s01'))
  await link('studies/elsewhere')
  const lists = {
    sessions: 'sessionList',
    sources: 'sourceList',
    surveys: 'listDatasets',
    analyses: 'studyAnalyses',
    reports: 'reportList',
  } as const
  // Each area is read by its own list, so each has to report the link by itself.
  for (const [area, list] of Object.entries(lists)) {
    await link(`studies/a/${area}/foreign`)
    const { unreadable } = await watchFiles(() => runResearch(workspace, list, 'study-a'))
    const problem = expect.stringContaining('leads out')
    expect(unreadable).toContainEqual({ path: `studies/a/${area}/foreign`, problem, isKept: false })
  }
  // Rows with all that is below them in one flat list, since refused links stand at different
  // depths: among the Studies and within the areas of one.
  const rows = (items: readonly ExplorerItem[] = []): ExplorerItem[] =>
    items.flatMap((item) => [item, ...rows(item.children)])
  const [studies] = (await workspace.explorer()).filter(({ id }) => id === 'research.studies')
  const refused = rows(studies?.items).filter(({ detail }) => detail === 'Leads out')
  // Both sides are sorted, so only the set of rows counts here, not their place in the Explorer.
  expect(refused.map(({ path }) => path).sort()).toEqual([
    ...Object.keys(lists)
      .sort()
      .map((area) => `studies/a/${area}/foreign`),
    'studies/elsewhere',
  ])
})
