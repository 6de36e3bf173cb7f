/** What YAML and JSON files hold at their top. */
export type Mapping = Record<string, unknown>

export const isMapping = (value: unknown): value is Mapping =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)

export const asMapping = (value: unknown): Mapping | null => (isMapping(value) ? value : null)
