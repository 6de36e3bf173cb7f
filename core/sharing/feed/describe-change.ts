import { basename, extensionOf } from '../../base/text'
import { asMapping, isMapping, readYaml } from '../../base/yaml'
import { splitSummary } from '../../records/files/front-matter'
import { pathForm, SUMMARY_PATH, SYNTHESIS_FILE } from '../../records/model/paths'

/** What one change is about. */
export interface Delta {
  /** One of them, and several. */
  noun: [singular: string, plural: string]
  /** Empty for a file that nobody signs. */
  items: ChangedItem[]
}

export interface ChangedItem {
  /** Its id, or the path of a record that has a file of its own. */
  thing: string
  author: string | null
  /** Written by the author's agent. */
  agent: boolean
}

interface Items {
  key: string
  byId: Map<string, Record<string, unknown>>
}

/** What a teammate changed between two texts of a file; null when it isn't worth telling. */
export function describeChange(path: string, before: string, after: string): Delta | null {
  const name = basename(path)
  const extension = extensionOf(name)
  if (extension === '.yaml' || extension === '.yml') {
    const [old, now] = [itemsOf(readYaml(before)), itemsOf(readYaml(after))]
    if (old || now) return itemsChanged(old, now)
  }
  if (['.md', '.markdown', '.qmd'].includes(extension)) {
    if (KEY_TAKEAWAY.test(path) && takeawayIn(before) === takeawayIn(after)) return null
    const front = asMapping(readYaml(splitSummary(after).front ?? ''))
    const noun = nounOf(path)
    if (noun) return { noun, items: [signed(path, front ?? {})] }
    if (front && ('author' in front || 'source' in front))
      return { noun: [name, name], items: [signed(path, front)] }
  }
  return { noun: [name, name], items: [] }
}

const KEY_TAKEAWAY = pathForm(`studies/*/${SYNTHESIS_FILE}`)

/** The file also has the order of the Findings, to which each new one is added. */
function takeawayIn(text: string): string {
  const { front, body } = splitSummary(text)
  const { findings, ...about } = asMapping(readYaml(front ?? '')) ?? {}
  return JSON.stringify([about, body.trim()])
}

/** What a file holds one of, by where it lies; others go by their names. */
const RECORDS: [path: RegExp, noun: Delta['noun']][] = [
  [/(^|\/)findings\/[^/]+$/, ['Finding', 'Findings']],
  [/(^|\/)insights\/[^/]+$/, ['Insight', 'Insights']],
  [SUMMARY_PATH, ['session summary', 'session summaries']],
  [KEY_TAKEAWAY, ['Key takeaway', 'Key takeaways']],
  [/^studies\/[^/]+\/reports\/(.+\/)?report\.md$/, ['report', 'reports']],
]

const nounOf = (path: string) => RECORDS.find(([form]) => form.test(path))?.[1]

/** The first list of records with ids in a file. */
export function itemsOf(document: unknown): Items | null {
  if (!isMapping(document)) return null
  for (const [key, list] of Object.entries(document)) {
    const items = Array.isArray(list)
      ? list.filter((item) => isMapping(item) && typeof item.id === 'string')
      : []
    if (items.length > 0) return { key, byId: new Map(items.map((item) => [item.id, item])) }
  }
  return null
}

function itemsChanged(old: Items | null, now: Items | null): Delta | null {
  const key = (now ?? old)!.key
  const [before, after] = [old, now].map((items) => (items?.key === key ? items.byId : new Map()))
  const written = (item: unknown) => JSON.stringify(item)
  const changed = [...after!].filter(([id, item]) => written(item) !== written(before!.get(id)))
  const removed = [...before!].filter(([id]) => !after!.has(id))
  const items = [...changed, ...removed].map(([id, item]) => signed(id, item))
  return items.length > 0 ? { noun: [singular(key), key], items } : null
}

const signed = (thing: string, { author, source }: Record<string, unknown>): ChangedItem => ({
  thing,
  author: (typeof author === 'string' && author.trim()) || null,
  agent: source === 'agent',
})

const singular = (word: string): string =>
  word.endsWith('ies') ? `${word.slice(0, -3)}y` : word.replace(/s$/, '')
