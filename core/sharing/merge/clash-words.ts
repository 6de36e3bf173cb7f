import { capitalise } from '../../base/text'
import { asMapping, isMapping, writeYaml } from '../../base/yaml'
import { isTextList } from './lists'
import { SIGNED } from './signatures'

/** Stands for a side that has no such thing. */
export const REMOVED = '(removed)'

/** What says nothing to a researcher who decides whether a record stays. */
const UNSAID = ['id', 'anchor', ...SIGNED]

/** Two values as a clash shows them: of records, what is to be chosen. Undefined is none. */
export function shownSides(first: unknown, second: unknown): [string, string] {
  const keys = Object.keys({ ...asMapping(first), ...asMapping(second) })
  const isWhole = first === undefined || second === undefined
  const fields = isWhole ? keys.filter((key) => !UNSAID.includes(key)) : keys
  return [shownSide(first, fields), shownSide(second, fields)]
}

function shownSide(value: unknown, fields: string[]): string {
  if (value === undefined) return REMOVED
  if (typeof value === 'string') return value
  if (!isMapping(value)) return writeYaml(value).trimEnd()
  const lines = fields
    .filter((key) => Object.hasOwn(value, key))
    .map((key) => field(key, value[key]))
  return lines.join('\n') || '(nothing)'
}

const field = (key: string, value: unknown): string =>
  isTextList(value)
    ? `${key}: [${(value as string[]).join(', ')}]`
    : writeYaml({ [key]: value }, '', 0).trimEnd()

/** Lines of a text, by how many stand before them; none of ours for what a teammate added. */
export const linesLabel = (before: number, lines: number): string =>
  lines ? `Lines ${before + 1}–${before + lines}` : `After line ${before}`

/** Records without ids: `Quotes 3–4`. */
export function recordsLabel(path: string, before: number, records: number): string {
  const last = before + Math.max(records, 1)
  const name = capitalise(path.split('.').at(-1)!) || 'Records'
  return `${name} ${last > before + 1 ? `${before + 1}–${last}` : last}`
}

/** `Note note-3f9a2k7m1p: “Finished alone.”` */
export function itemLabel(path: string, id: string, item: unknown): string {
  const list = path.split('.').at(-1)!
  const name = `${capitalise(list.replace(/s$/, '')) || 'Item'} ${id}`
  const record = isMapping(item) ? item : {}
  const words = [record.name, record.title, record.text].find(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  )
  if (!words) return name
  const short = words.length > 60 ? `${words.slice(0, 57).trimEnd()}…` : words
  return `${name}: “${short.replace(/\s+/g, ' ')}”`
}
