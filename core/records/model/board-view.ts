import { asMapping, isMapping, type Mapping } from '../../base/yaml'
import { BY_STATUS, SORTS, STATUSES } from './constants'
import type { BoardFilters, BoardSpec } from './insight-records'
import type { Dimension } from './records'

export const LAYOUTS = ['board', 'table'] as const

/** The starter dimension Insight type. */
const DEFAULT_GROUP = 'dim-insight-type'

const noFilters = (): BoardFilters => ({ tags: [], studies: [], statuses: [], attributes: {} })

/** `dimensions` are the general tags that Insights may carry. */
export const defaultSpec = (dimensions: readonly Pick<Dimension, 'id'>[] = []): BoardSpec => ({
  layout: 'board',
  groupBy: (dimensions.find(({ id }) => id === DEFAULT_GROUP) ?? dimensions[0])?.id ?? BY_STATUS,
  filters: noFilters(),
  sort: 'impact',
})

const SETTINGS = ['name', 'layout', 'groupBy', 'filters', 'sort']
const FILTERS = ['tags', 'studies', 'status', 'attributes']

/** A saved view as its file says it. What is wrong there is told, and the fallback stands in. */
export function parseBoardView(
  raw: unknown,
  fallback: BoardSpec = defaultSpec(),
): { name: string | null; spec: BoardSpec; problems: string[] } {
  const problems: string[] = []
  const view = asMapping(raw) ?? {}
  if (raw != null && !isMapping(raw)) problems.push('A view must be a mapping of settings.')

  const spec = { ...fallback }
  if (view.layout !== undefined) {
    const layout = LAYOUTS.find((each) => each === view.layout)
    if (layout) spec.layout = layout
    else problems.push(`layout must be ${LAYOUTS.join(' or ')}.`)
  }
  if (view.groupBy !== undefined) {
    if (typeof view.groupBy === 'string' && view.groupBy.trim()) spec.groupBy = view.groupBy.trim()
    else problems.push('groupBy must be a dimension id (`dim-…`) or `status`.')
  }
  if (view.sort !== undefined) {
    // Sessions were once counted as participants.
    const sort = SORTS.find(
      (each) => each === (view.sort === 'participants' ? 'sessions' : view.sort),
    )
    if (sort) spec.sort = sort
    else problems.push(`sort must be ${SORTS.join(', ')}.`)
  }
  if (isMapping(view.filters)) spec.filters = parseFilters(view.filters, problems)
  else if (view.filters != null) problems.push(`filters must be a mapping (${FILTERS.join(', ')}).`)

  for (const key of Object.keys(view))
    if (!SETTINGS.includes(key))
      problems.push(`${key} is not a view setting (${SETTINGS.join(', ')}).`)
  return { name: (typeof view.name === 'string' && view.name.trim()) || null, spec, problems }
}

function parseFilters(given: Mapping, problems: string[]): BoardFilters {
  const texts = (value: unknown, name: string): string[] => {
    if (value == null) return []
    if (!Array.isArray(value)) {
      problems.push(`${name} must be a list.`)
      return []
    }
    return value.flatMap((item) => (typeof item === 'string' && item.trim() ? [item.trim()] : []))
  }
  const filters = noFilters()
  filters.tags = texts(given.tags, 'filters.tags')
  filters.studies = texts(given.studies, 'filters.studies').map((study) =>
    study.replace(/^studies\//, ''),
  )
  for (const value of texts(given.status, 'filters.status')) {
    const status = STATUSES.find((each) => each === value)
    if (status) filters.statuses.push(status)
    else problems.push(`${value} is not a status (${STATUSES.join(', ')}).`)
  }
  if (isMapping(given.attributes)) {
    const wanted = Object.entries(given.attributes).map(([attribute, value]) => [
      attribute,
      typeof value === 'string' ? [value] : texts(value, `filters.attributes.${attribute}`),
    ])
    filters.attributes = Object.fromEntries(wanted.filter(([, values]) => values!.length > 0))
  } else if (given.attributes != null) {
    problems.push(
      'filters.attributes must map an attribute to its values, e.g. `segment: [admin]`.',
    )
  }
  for (const key of Object.keys(given))
    if (!FILTERS.includes(key))
      problems.push(`filters.${key} is not a filter (${FILTERS.join(', ')}).`)
  return filters
}

/** The keys a view's file holds; filters that narrow nothing are left out. */
export function boardViewFile(
  name: string,
  { layout, groupBy, sort, filters }: BoardSpec,
): Mapping {
  const { tags, studies, statuses, attributes } = filters
  const set = Object.entries({ tags, studies, status: statuses, attributes }).filter(
    ([, value]) => Object.keys(value).length > 0,
  )
  return {
    name,
    layout,
    groupBy,
    sort,
    ...(set.length > 0 && { filters: Object.fromEntries(set) }),
  }
}
