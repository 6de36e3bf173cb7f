import type { BoardFilters, BoardSpec } from '../../core/records/model/insight-records'
import { toggled } from '../kit/toggled'

export const NO_BOARD_FILTERS: BoardFilters = {
  tags: [],
  studies: [],
  statuses: [],
  attributes: {},
}

export const isUnfiltered = ({ tags, studies, statuses, attributes }: BoardFilters): boolean =>
  tags.length + studies.length + statuses.length === 0 &&
  Object.values(attributes).every((values) => values.length === 0)

/** Sessions' details are named by researchers, `constructor` too. */
export const wantedValues = (
  attributes: BoardFilters['attributes'],
  name: string,
): readonly string[] => (Object.hasOwn(attributes, name) ? (attributes[name] ?? []) : [])

/** An attribute without values left filters nothing: it goes. */
export function toggledAttribute(
  attributes: BoardFilters['attributes'],
  name: string,
  value: string,
): BoardFilters['attributes'] {
  const values = toggled(wantedValues(attributes, name), value)
  const { [name]: _, ...others } = attributes
  return values.length > 0 ? { ...attributes, [name]: values } : others
}

/** The settings alone, in one order of keys: two that are equal print the same. */
export const specOf = ({ layout, groupBy, filters, sort }: BoardSpec): BoardSpec => ({
  layout,
  groupBy,
  filters: {
    tags: filters.tags,
    studies: filters.studies,
    statuses: filters.statuses,
    attributes: filters.attributes,
  },
  sort,
})

export const isSameSpec = (a: BoardSpec, b: BoardSpec): boolean =>
  JSON.stringify(specOf(a)) === JSON.stringify(specOf(b))
