/*
 * Gathers what a board of Insights is drawn from and has it laid out: the Insights, the attributes
 * of counted sessions and the choices a filter can offer. insightBoard collects the contents,
 * settles the spec from a saved view's name, a partial change or the default, and passes both to
 * layOut. boardContents opens a read pass of its own, so it also works when called alone.
 */
import { compareTitles } from '../../base/text'
import { isMapping } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { defaultSpec } from '../../records/model/board-view'
import { layOut } from '../../records/model/insight-board'
import type {
  BoardChange,
  BoardContents,
  BoardSpec,
  InsightBoard,
} from '../../records/model/insight-records'
import { listStudies } from '../../records/studies/list-studies'
import { readDimensions } from '../codebook/codebook-file'
import { countedSessions } from '../synthesis/counted-sessions'
import { readBoardView } from './board-views'
import { listInsights } from './insight-file'

type View = string | BoardChange | null

/** All Insights, laid out as a view or settings say. */
export const insightBoard = (workspace: Workspace, view: View = null): Promise<InsightBoard> =>
  readPass(workspace, async () => {
    const contents = await boardContents(workspace)
    return layOut(contents, await specOf(workspace, view, contents.spec))
  })

export const boardContents = (workspace: Workspace): Promise<BoardContents> =>
  readPass(workspace, async () => {
    const dimensions = await readDimensions(workspace, 'insights')
    const insights = await listInsights(workspace)

    // An archived Study stays among the options while the strength of some Insight counts it;
    // other archived Studies drop out.
    const behind = new Set(
      insights.flatMap(({ strength }) => strength.byStudy.map(({ study }) => study)),
    )
    const studies = (await listStudies(workspace)).filter(
      ({ archived, path }) => !archived || behind.has(path),
    )
    const attributes: BoardContents['attributes'] = {}
    const values = new Map<string, Set<string>>()
    for (const { path } of studies) {
      for (const session of await countedSessions(workspace, path)) {
        // The Study's path is part of the key, as in studies/a/S01, because two Studies can each
        // have an S01.
        attributes[`${path}/${session.id}`] = session.attributes
        for (const [name, value] of Object.entries(session.attributes))
          values.set(name, (values.get(name) ?? new Set()).add(value))
      }
    }
    return {
      insights,
      attributes,
      options: {
        dimensions,
        studies: studies.map(({ path, name }) => ({
          folder: path.replace(/^studies\//, ''),
          name,
        })),
        attributes: [...values]
          .map(([name, found]) => ({ name, values: [...found].sort(compareTitles) }))
          .sort((a, b) => compareTitles(a.name, b.name)),
      },
      spec: defaultSpec(dimensions),
    }
  })

async function specOf(workspace: Workspace, view: View, usual: BoardSpec): Promise<BoardSpec> {
  // An empty string names no view and falls through to the default spec, as null does.
  if (typeof view === 'string' && view) {
    const { layout, groupBy, filters, sort } = await readBoardView(workspace, view)
    return { layout, groupBy, filters, sort }
  }
  if (!isMapping(view)) return usual
  const change = view as BoardChange
  // Filters merge one level deeper than the rest: a change that sets one filter keeps the other
  // default filters, which a plain spread would drop.
  return { ...usual, ...change, filters: { ...usual.filters, ...change.filters } }
}
