/*
 * Fills the sample Workspace of a running app so that its views have something to show, and lists
 * the views to open. The files are written from Node, past the window, so the code waits on the
 * sidebar before it asks the page for anything. Views come from the explorer's tree and from a
 * list written here by hand, while the known names are read from the source text of the window's
 * table.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { View } from '../core/kernel/model/navigation'
import { exampleStudy } from '../test/example-study'
import type { RunningApp } from './harness'

const SAMPLE = 'Documents/Quillmoor Sample'
const SCRIPT = 'studies/sso-setup/analyses/last-step/analysis.R'

/**
 * Opens the sample, and beside it Studies with what it lacks: answers, an Analysis, empty pages. Gives
 * its folder, and of every kind of view up to two, of different Studies.
 */
export async function openAllViews({
  page,
  home,
}: RunningApp): Promise<{ root: string; views: View[] }> {
  const listed = (study: string) =>
    page.waitForFunction(
      (study) =>
        [...document.querySelectorAll('[role=treeitem]')].some((row) =>
          row.textContent?.includes(study),
        ),
      {},
      study,
    )
  await page.evaluate(() => quillmoor.workspace.openSample())
  await listed('Why teams stall')
  const root = join(home, SAMPLE)
  // The script comes last in the spread, so it would win over an example file with the same path.
  for (const [path, text] of Object.entries({ ...exampleStudy, [SCRIPT]: 'answers <- 1\n' })) {
    const file = join(root, path)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, text)
  }
  // The explorer is asked only once the new Study is in the tree; earlier, its views would be
  // lacking from the answer.
  await listed('Single sign-on setup')
  const views = await page.evaluate(async () => {
    type Item = { view?: View; children?: readonly Item[] }
    const below = (items: readonly Item[]): View[] =>
      items.flatMap(({ view, children = [] }) => [...(view ? [view] : []), ...below(children)])
    const sections = await quillmoor.workspace.explorer()
    const [insight] = await quillmoor.run('research', 'listInsights')
    const all = [
      ...sections.flatMap(({ items }) => below(items)),
      { id: 'research.sessionSummary', ref: 'S02', title: 'Summary' },
      { id: 'research.insight', ref: insight!.id, title: 'Insight' },
      { id: 'research.analysis', ref: 'studies/sso-setup/analyses/last-step', title: 'Analysis' },
      { id: 'app.history', ref: 'workspace', title: 'History' },
      { id: 'app.settings', ref: 'app', title: 'Settings' },
      { id: 'app.machineRoom', ref: 'app', title: 'Machine Room' },
    ]
    // Keeps the first and the last view of each id, compared as objects: of sessions A, B and C it
    // leaves A and C, and a lone view stays once.
    return all.filter(({ id }, at) => {
      const same = all.filter((other) => other.id === id)
      return all[at] === same[0] || all[at] === same.at(-1)
    })
  })
  return { root, views }
}

/** What the window can show, by the table that hands it the views. */
export async function knownViews(): Promise<string[]> {
  const table = await readFile(join(import.meta.dirname, '../ui/views.ts'), 'utf8')
  // Takes quoted keys with a dot and a colon after them, so a line with 'research.insight': gives
  // research.insight. Keys written in another way are passed over.
  return [...table.matchAll(/'([a-z]+\.\w+)':/g)].map(([, id]) => id!)
}
