/*
 * Translates between the settings in a saved view's file and the `BoardSpec` that a board works
 * with. `parseBoardView` never rejects a file: it starts from the fallback, takes over each
 * setting that holds, and collects a problem with its key path for what it can't use. Filters go
 * through `parseFilters`, which reports into the same list by way of `tell`. `boardViewFile` goes
 * the other way and writes the keys that the parser reads, with `statuses` stored as `status`.
 */
import { asMapping, isMapping, type Mapping } from '../../base/yaml'
import { BY_STATUS, SORTS } from './insight-board'
import type { BoardFilters, BoardSpec } from './insight-records'
import { STATUSES } from './insight-status'
import type { Dimension } from './records'

const LAYOUTS = ['board', 'table'] as const

/** The starter dimension Insight type. */
const DEFAULT_GROUP = 'dim-insight-type'

/**
 * A new object at each call, because `parseFilters` fills the arrays in place; a shared constant
 * would carry statuses from one view to the next.
 */
const noFilters = (): BoardFilters => ({ tags: [], studies: [], statuses: [], attributes: {} })

/** `dimensions` are the general tags that Insights may carry. */
export const defaultSpec = (dimensions: readonly Pick<Dimension, 'id'>[] = []): BoardSpec => ({
  layout: 'board',
  groupBy: (dimensions.find(({ id }) => id === DEFAULT_GROUP) ?? dimensions[0])?.id ?? BY_STATUS,
  filters: noFilters(),
  sort: 'impact',
})

const SETTINGS = ['name', 'layout', 'groupBy', 'filters', 'sort']
/**
 * Keys as the file spells them: `status` here is `statuses` in `BoardFilters`.
 */
const FILTERS = ['tags', 'studies', 'status', 'attributes']

export interface BoardProblem {
  /** The keys that lead to the setting. */
  at: string[]
  message: string
}

/** A saved view as its file says it. What is wrong there is told, and the fallback stands in. */
export function parseBoardView(
  raw: unknown,
  fallback: BoardSpec = defaultSpec(),
): { name: string | null; spec: BoardSpec; problems: BoardProblem[] } {
  const problems: BoardProblem[] = []
  const tell: Tell = (at, message) => problems.push({ at, message })
  const view = asMapping(raw) ?? {}
  // An empty file, read as null, counts as a view without settings and is no problem.
  if (raw != null && !isMapping(raw)) tell([], 'A view must be a mapping of settings.')

  // A shallow copy is enough to protect the caller's fallback: settings, `filters` included, are
  // replaced whole and not changed inside.
  const spec = { ...fallback }
  if (view.layout !== undefined) {
    const layout = LAYOUTS.find((each) => each === view.layout)
    if (layout) spec.layout = layout
    else tell(['layout'], `layout must be ${LAYOUTS.join(' or ')}.`)
  }
  // Any text that isn't blank is accepted; whether such a dimension exists is not checked here.
  if (view.groupBy !== undefined) {
    if (typeof view.groupBy === 'string' && view.groupBy.trim()) spec.groupBy = view.groupBy.trim()
    else tell(['groupBy'], 'groupBy must be a dimension id (`dim-…`) or `status`.')
  }
  if (view.sort !== undefined) {
    // Sessions were once counted as participants.
    const sort = SORTS.find(
      (each) => each === (view.sort === 'participants' ? 'sessions' : view.sort),
    )
    if (sort) spec.sort = sort
    else tell(['sort'], `sort must be ${SORTS.join(', ')}.`)
  }
  // Given filters replace those of the fallback entirely, with no merging key by key.
  if (isMapping(view.filters)) spec.filters = parseFilters(view.filters, tell)
  else if (view.filters != null)
    tell(['filters'], `filters must be a mapping (${FILTERS.join(', ')}).`)

  for (const key of Object.keys(view))
    if (!SETTINGS.includes(key))
      tell([key], `${key} is not a view setting (${SETTINGS.join(', ')}).`)
  // A missing or blank name gives null without a problem, so the caller has to handle it.
  return { name: (typeof view.name === 'string' && view.name.trim()) || null, spec, problems }
}

type Tell = (at: string[], message: string) => void

function parseFilters(given: Mapping, tell: Tell): BoardFilters {
  // `name` is the path below `filters`, used for both the place and the message: the number 5
  // under `segment` is told as `filters.attributes.segment must be a list.` and counts as empty.
  const texts = (value: unknown, ...name: string[]): string[] => {
    if (value == null) return []
    if (!Array.isArray(value)) {
      const at = ['filters', ...name]
      tell(at, `${at.join('.')} must be a list.`)
      return []
    }
    // Items that are blank or not text are dropped without a problem.
    return value.flatMap((item) => (typeof item === 'string' && item.trim() ? [item.trim()] : []))
  }
  const filters = noFilters()
  filters.tags = texts(given.tags, 'tags')
  // A Study may be given by folder or by id: `studies/onboarding` and `onboarding` both become
  // `onboarding`.
  filters.studies = texts(given.studies, 'studies').map((study) => study.replace(/^studies\//, ''))
  for (const value of texts(given.status, 'status')) {
    const status = STATUSES.find((each) => each === value)
    if (status) filters.statuses.push(status)
    else tell(['filters', 'status'], `${value} is not a status (${STATUSES.join(', ')}).`)
  }
  if (isMapping(given.attributes)) {
    // A single text stands for a list of one, so `segment: admin` means the same as `segment:
    // [admin]`.
    const wanted = Object.entries(given.attributes).map(([attribute, value]) => [
      attribute,
      typeof value === 'string' ? [value] : texts(value, 'attributes', attribute),
    ])
    // An attribute left without values is removed, so that it doesn't remain as a filter that
    // names nothing.
    filters.attributes = Object.fromEntries(wanted.filter(([, values]) => values!.length > 0))
  } else if (given.attributes != null) {
    tell(
      ['filters', 'attributes'],
      'filters.attributes must map an attribute to its values, e.g. `segment: [admin]`.',
    )
  }
  for (const key of Object.keys(given))
    if (!FILTERS.includes(key))
      tell(['filters', key], `filters.${key} is not a filter (${FILTERS.join(', ')}).`)
  return filters
}

/** The keys a view's file holds; filters that narrow nothing are left out. */
export function boardViewFile(
  name: string,
  { layout, groupBy, sort, filters }: BoardSpec,
): Mapping {
  const { tags, studies, statuses, attributes } = filters
  // `Object.keys` gives the indices of an array and the keys of `attributes`, so one length test
  // covers both shapes.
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
