/*
 * Filters, sorts and groups Insights into a board, working only on the contents it is handed. The
 * order matters: the filtered list is sorted first and grouped afterwards, so the ids in a column
 * stand in the board's sort order. Columns hold ids alone; the records themselves are in the
 * board's `insights`. Its total counts the Insights before filtering.
 */
import { compareTitles } from '../../base/text'
import type {
  BoardColumn,
  BoardContents,
  BoardFilters,
  BoardSpec,
  InsightBoard,
  InsightRecord,
} from './insight-records'
import { STATUS_LABELS, STATUSES } from './insight-status'
import type { Dimension } from './records'

/** What a board can be sorted by. */
export const SORTS = ['impact', 'studies', 'sessions', 'latest'] as const
export type Sort = (typeof SORTS)[number]
export const SORT_LABELS: Record<Sort, string> = {
  impact: 'Impact',
  studies: 'Number of studies',
  sessions: 'Sessions',
  latest: 'Most recent evidence',
}

/** The board's grouping that is no general tag dimension. */
export const BY_STATUS = 'status'

/** The attributes of a counted Session, by its Study's folder and its id. */
export type AttributesOf = (study: string, session: string) => Record<string, string> | undefined

/** The Insights as a board's settings want them. */
export function layOut(contents: BoardContents, spec: BoardSpec): InsightBoard {
  const { attributes, options } = contents
  const { dimensions } = options
  const shown = contents.insights.filter((insight) =>
    passes(
      insight,
      spec.filters,
      dimensions,
      (study, session) => attributes[`${study}/${session}`],
    ),
  )
  const insights = sortInsights(shown, spec.sort)
  return {
    spec,
    insights,
    columns: groupInsights(insights, spec.groupBy, dimensions),
    total: contents.insights.length,
    options,
  }
}

/** Tags of one dimension are alternatives; different dimensions must all be met. */
export function passes(
  { status, tags, strength }: InsightRecord,
  filters: BoardFilters,
  dimensions: readonly Dimension[],
  attributesOf: AttributesOf,
): boolean {
  if (filters.statuses.length > 0 && !filters.statuses.includes(status)) return false
  // A tag that no dimension holds is a group of its own, so it has to be met by itself.
  const groupOf = (tag: string) =>
    dimensions.find(({ values }) => values.some(({ id }) => id === tag))?.id ?? tag
  // With a1 and a2 of one dimension and b1 of another wanted, an Insight tagged a2 and b1 passes;
  // one tagged a1 and a2 fails at b1.
  const isMet = (tag: string) =>
    filters.tags.some((other) => groupOf(other) === groupOf(tag) && tags.includes(other))
  if (!filters.tags.every(isMet)) return false
  const { byStudy } = strength
  // The evidence names a Study by its path, the filter by its bare folder name, so the prefix goes
  // before they are compared.
  if (
    filters.studies.length > 0 &&
    !byStudy.some(({ study }) => filters.studies.includes(study.replace(/^studies\//, '')))
  )
    return false
  // An attribute with no values wanted restricts nothing. Different attributes may be met by
  // different Sessions, even of different Studies; an Insight without counted Sessions fails as
  // soon as one attribute has values.
  return Object.entries(filters.attributes).every(
    ([attribute, values]) =>
      values.length === 0 ||
      byStudy.some(({ study, sessions }) =>
        sessions.some((session) =>
          values.includes(attributesOf(study, session)?.[attribute] ?? ''),
        ),
      ),
  )
}

type Measure = (a: InsightRecord, b: InsightRecord) => number

/**
 * An impact that isn't set counts as 0 and so comes after 1, the lowest that can be set.
 */
const byImpact: Measure = (a, b) => (b.impact ?? 0) - (a.impact ?? 0)
const byStudies: Measure = (a, b) => b.strength.studies - a.strength.studies

/**
 * The second measure is asked only where the first finds two Insights equal.
 */
const ORDERS: Record<Sort, [Measure, Measure]> = {
  impact: [byImpact, byStudies],
  studies: [byStudies, byImpact],
  sessions: [(a, b) => b.strength.sessions - a.strength.sessions, byImpact],
  latest: [(a, b) => compareTitles(b.strength.latest ?? '', a.strength.latest ?? ''), byImpact],
}

/** The most first; the statement decides between equals. */
function sortInsights(insights: readonly InsightRecord[], sort: Sort): InsightRecord[] {
  const [first, second] = ORDERS[sort] ?? ORDERS.impact
  // A result of 0 hands over to the next comparison. `toSorted` makes a new array, so the list
  // passed in keeps its order.
  return insights.toSorted(
    (a, b) => first(a, b) || second(a, b) || compareTitles(a.statement, b.statement),
  )
}

/** Every column is there, empty or not; an Insight with two values stands in both. */
function groupInsights(
  insights: readonly InsightRecord[],
  groupBy: string,
  dimensions: readonly Dimension[],
): BoardColumn[] {
  const idsOf = (belongs: (insight: InsightRecord) => boolean) =>
    insights.filter(belongs).map(({ id }) => id)
  if (groupBy === BY_STATUS)
    return STATUSES.map((status) => ({
      key: status,
      label: STATUS_LABELS[status],
      insights: idsOf((insight) => insight.status === status),
    }))
  const dimension = dimensions.find(({ id }) => id === groupBy)
  // A grouping that matches no dimension still gives a board: one column with everything.
  if (!dimension) return [{ key: 'none', label: 'All insights', insights: idsOf(() => true) }]
  const { name, values } = dimension
  return [
    ...values.map(({ id, name, colour }) => ({
      key: id,
      label: name,
      insights: idsOf(({ tags }) => tags.includes(id)),
      colour,
    })),
    {
      key: 'none',
      label: `No ${name.toLowerCase()}`,
      insights: idsOf(({ tags }) => !values.some(({ id }) => tags.includes(id))),
    },
  ]
}
