/** A key of a mapping or an item of a list, with what stands in it and around it. */
export interface Entry {
  /** A key, or the id of a record; null for an item that says no more than its words. */
  id: string | null
  /** How deep it stands, and as what: all that stand together are alike. Null for comments. */
  shape: string | null
  /** Comments, and the blank lines among them. */
  above: readonly string[]
  /** Its own lines: all of them, or the one above what stands in it; of a record the dash. */
  own: string
  /** Null for words and numbers. */
  inside: readonly Entry[] | null
  below: readonly string[]
}

const KEY = /^ *("[^"]*"|'[^']*'|[^\s#"'[\]{}&*!|>%@`,-][^#:]*):(?: +(.*))?$/
const RECORD = /^ *-(?: +-)* +(?=("[^"]*"|'[^']*'|[\w.-]+):(?: |$))/
const ITEM = /^ *-(?: |$)/
const [COMMENT, ASIDE, CLOSING] = [/^\s*#/, /^\s*(?:#|$)/, /^ *[\]}]/]

/** The lines of a YAML file as its entries. Together they hold every line, whatever it is. */
export function yamlEntries(lines: readonly string[]): Entry[] {
  const entries: Entry[] = []
  let above: string[] = []
  for (let at = 0; at < lines.length; ) {
    if (ASIDE.test(lines[at]!)) {
      above.push(lines[at++]!)
      continue
    }
    const depth = depthOf(lines[at]!)
    let next = at + 1
    while (next < lines.length && depthOf(lines[next]!) > depth) next++
    let last = next
    while (ASIDE.test(lines[last - 1]!)) last--
    // A comment that stands no deeper is about what comes next.
    const isNext = (line: string) => COMMENT.test(line) && 2 * line.search(/\S/) <= depth
    const comment = lines.slice(last, next).findIndex(isNext)
    const end = comment < 0 ? next : last + comment
    const kind = ITEM.test(lines[at]!) ? '-' : KEY.test(lines[at]!) ? ':' : null
    // Words stand alone.
    const shape = kind ? `${depth}${kind}` : `${at} ${lines.slice(at, last).join('\n')}`
    entries.push({ ...entryOf(lines.slice(at, last)), shape, above, below: lines.slice(last, end) })
    above = []
    at = end
  }
  if (above.length > 0)
    entries.push({ id: '', shape: null, above: [], own: above.join('\n'), inside: null, below: [] })
  return entries
}

/** Items of a list may stand as far left as its key. */
const depthOf = (line: string): number =>
  ASIDE.test(line) || CLOSING.test(line)
    ? Number.POSITIVE_INFINITY
    : 2 * line.search(/\S/) + Number(ITEM.test(line))

function entryOf(lines: readonly string[]): Pick<Entry, 'id' | 'own' | 'inside'> {
  const [first = '', ...rest] = lines
  const dash = RECORD.exec(first)?.[0]
  if (dash) {
    const inside = yamlEntries([' '.repeat(dash.length) + first.slice(dash.length), ...rest])
    const id = inside.find((entry) => entry.id === 'id')?.own.trim() ?? null
    return { id, own: dash, inside }
  }
  const [, id = null, value = ''] = KEY.exec(first) ?? []
  const next = rest.find((line) => !ASIDE.test(line)) ?? ''
  // A value that begins beside its key, or is neither keys nor items, goes on in the lines below.
  const isOpen = id !== null && ASIDE.test(value) && (KEY.test(next) || ITEM.test(next))
  return isOpen
    ? { id, own: first, inside: yamlEntries(rest) }
    : { id, own: lines.join('\n'), inside: null }
}

export const linesOf = (entries: readonly Entry[]): string[] =>
  entries.flatMap((entry) => [...entry.above, ...ownLines(entry), ...entry.below])

/** The lines of an entry without what stands around it. */
export const ownLines = ({ own, inside }: Entry): string[] =>
  inside ? withOwn(own, linesOf(inside)) : own.split('\n')

/** What stands in an entry, below its own line or behind its dash. */
export function withOwn(own: string, inside: readonly string[]): string[] {
  if (!/^[ -]+$/.test(own)) return [own, ...inside]
  const first = inside.findIndex((line) => !ASIDE.test(line))
  return first < 0 ? [...inside] : inside.with(first, own + inside[first]!.slice(own.length))
}
