import { isMap, isSeq, type YAMLMap, type YAMLSeq } from 'yaml'
import { sameData } from '../../base/mapping'
import { printYaml, setKey, topMap, type YamlDocument } from '../../base/yaml'
import { openMapping } from '../../records/files/open-mapping'
import {
  type CodeEntry,
  type DimensionEntry,
  parseCodeEntries,
  parseDimensionEntries,
} from './codebook-entries'

/** The lists of a codebook file, each as it is to be. */
export interface CodebookLists {
  codes: readonly CodeEntry[]
  /** A Study's codebook has none. */
  dimensions?: readonly DimensionEntry[]
}

/**
 * A codebook file with other entries. What else people wrote there stays where
 * it is: comments, keys of their own, and entries that reading passes over.
 */
export function editedCodebook(
  text: string,
  path: string,
  { codes, dimensions }: CodebookLists,
): string {
  const document = openMapping(text, path)
  const edit = new CodebookEdit(document)
  edit.setList(topMap(document)!, 'codes', codes)
  if (dimensions) edit.setList(topMap(document)!, 'dimensions', dimensions)
  return printYaml(document)
}

/** An entry as it was read, and the node it was read from. */
interface Known {
  entry: CodeEntry
  node: YAMLMap
}

class CodebookEdit {
  /** Values may move from one dimension to another, so all are known from the start. */
  private readonly known: Known[] = []

  constructor(private readonly document: YamlDocument) {
    const top = topMap(document)!
    this.find(top, 'codes', (codes) => parseCodeEntries({ codes }))
    const dimensions = this.find(top, 'dimensions', (found) =>
      parseDimensionEntries({ dimensions: found }),
    )
    for (const { node } of dimensions)
      this.find(node, 'values', (codes) => parseCodeEntries({ codes }))
  }

  private find(map: YAMLMap, key: string, read: (items: unknown[]) => CodeEntry[]): Known[] {
    const list = map.get(key, true) as unknown
    const nodes = isSeq(list) ? list.items.filter(isMap) : []
    const found = nodes.flatMap((node) =>
      read([node.toJS(this.document)]).map((entry) => ({ entry, node })),
    )
    this.known.push(...found)
    return found
  }

  setList(map: YAMLMap, key: string, entries: readonly CodeEntry[]): void {
    const old = map.get(key, true) as unknown
    if (entries.length === 0 && !isSeq(old)) return
    const list = (isSeq(old) ? old : this.document.createNode([])) as YAMLSeq
    if (list !== old) map.set(key, list)
    if (list.items.length === 0) list.flow = false
    const entryNodes = new Set<unknown>(this.known.map(({ node }) => node))
    const next = entries.map((entry) => this.nodeOf(entry))
    const staying = new Set<unknown>(next)
    const left = list.items.filter((item) => !entryNodes.has(item) || staying.has(item))
    list.items = inOrder(left, next)
  }

  /** The node that an entry has, with what changed in it, or a new one. */
  private nodeOf(entry: CodeEntry): unknown {
    const same = this.known.filter((each) => each.entry.id === entry.id)
    const found = same.find((each) => sameData(each.entry, entry)) ?? same[0]
    if (!found) return this.document.createNode(entry)
    this.known.splice(this.known.indexOf(found), 1) // two entries may have one id
    const { node, entry: was } = found
    for (const key of new Set([...Object.keys(was), ...Object.keys(entry)])) {
      if (sameData(was[key], entry[key])) continue
      if (key === 'values' && Array.isArray(entry.values)) this.setList(node, key, entry.values)
      else setKey(this.document, node, key, entry[key])
    }
    return node
  }
}

/** Items in their new order, new ones behind those they follow; others keep their places. */
function inOrder(items: readonly unknown[], next: readonly unknown[]): unknown[] {
  const there = new Set(items)
  const ordered = new Set(next)
  const staying = next.filter((item) => there.has(item))
  const result = items.map((item) => (ordered.has(item) ? staying.shift() : item))
  const lastStaying = next.findLastIndex((item) => there.has(item))
  for (const [index, item] of next.entries()) {
    if (there.has(item)) continue
    const place = index > lastStaying ? result.length : result.indexOf(next[index - 1]) + 1
    result.splice(place, 0, item)
  }
  return result
}
