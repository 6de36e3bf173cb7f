import { isMapping } from '../../base/yaml'

// What lists in YAML files hold. An empty one may be any.

export const idOf = (value: unknown): string | null =>
  isMapping(value) && (typeof value.id === 'string' || typeof value.id === 'number')
    ? String(value.id)
    : null

/** Records with ids. */
export const isItemList = (value: unknown): boolean =>
  Array.isArray(value) &&
  !value.some((item) => idOf(item) === null) &&
  new Set(value.map(idOf)).size === value.length

export const isRecordList = (value: unknown): boolean =>
  Array.isArray(value) && value.every(isMapping)

/** Names and ids, each once. */
export const isTextList = (value: unknown): boolean =>
  Array.isArray(value) &&
  value.every((text) => typeof text === 'string') &&
  new Set(value).size === value.length
