import { isDeepStrictEqual } from 'node:util'
import { isMap, isScalar, isSeq, type Node, type Pair } from 'yaml'
import { joinOrder } from '../../base/join/join-lists'
import { stretches } from '../../base/join/stretches'
import { capitalise } from '../../base/text'
import {
  isMapping,
  openYaml,
  printYaml,
  readYaml,
  writeYaml,
  type YamlDocument,
} from '../../base/yaml'
import { Clashes } from './clashes'
import { mergeLines } from './merge-lines'

/**
 * A value of one side: the plain data to compare, and the way it was written,
 * so that comments, styles and `0791234567` outlive a merge of something else.
 */
interface Written {
  value: unknown
  /** Null when it has to be written anew. */
  node: Node | null
}

/** A key or an item that a side doesn't have. Null is a value like any other. */
const ABSENT = Symbol('absent')
type Side = Written | typeof ABSENT

/** Merges by key and, in lists of records with ids, by item. Null when a side doesn't parse. */
export function mergeYaml(
  clashes: Clashes,
  base: string | null,
  ours: string,
  theirs: string,
): string | null {
  const our = read(ours)
  const their = read(theirs)
  if (!our || !their) return null
  const old = base === null ? null : read(base)
  const merged = merging(clashes, old !== null)(old ?? ABSENT, our, their, '')
  if (merged === ABSENT) return ours
  // The lines hold the comments of both, which the values know nothing of.
  const lines = new Clashes({})
  const text = mergeLines(lines, base, ours, theirs)
  if (lines.open === 0 && isDeepStrictEqual(readYaml(text), merged.value)) return text
  if (same(merged, our)) return ours
  if (same(merged, their)) return theirs
  return printLike(ours, our.document, merged)
}

function read(text: string): (Written & { document: YamlDocument }) | null {
  const document = openYaml(text)
  if (!document) return null
  try {
    return { value: document.toJS() as unknown, node: document.contents, document }
  } catch {
    return null // an alias without its anchor
  }
}

function same(a: Side, b: Side): boolean {
  if (a === ABSENT || b === ABSENT) return a === b
  return isDeepStrictEqual(a.value, b.value)
}

type Merge = (base: Side, ours: Side, theirs: Side, path: string) => Side

/** Without a known base nothing is deleted: what one side lacks is filled from the other. */
function merging(clashes: Clashes, known: boolean): Merge {
  const mergeValue: Merge = (base, ours, theirs, path) => {
    if (same(ours, theirs)) return ours
    if (known && same(base, ours)) return theirs
    if (known && same(base, theirs)) return ours
    if (!known && ours === ABSENT) return theirs
    if (!known && theirs === ABSENT) return ours
    if (ours !== ABSENT && theirs !== ABSENT) {
      // `notes:` alone is what nobody has begun, whatever it becomes.
      const old = base !== ABSENT && base.value === null ? ABSENT : base
      const was = (isKind: (value: unknown) => boolean) => old === ABSENT || isKind(old.value)
      if (isMapping(ours.value) && isMapping(theirs.value) && was(isMapping))
        return mergeMap(old, ours, theirs, path)
      if (isItemList(ours.value) && isItemList(theirs.value) && was(isItemList))
        return mergeItems(old, ours, theirs, path)
      if (isRecordList(ours.value) && isRecordList(theirs.value) && was(isRecordList))
        return mergeRecords(old, ours, theirs, path)
    }
    return clash(path, path || 'the file', ours, theirs)
  }

  function clash(part: string, label: string, ours: Side, theirs: Side): Side {
    const sides = { ours: shown(ours), theirs: shown(theirs) }
    const pick = clashes.add([part, sides.ours, sides.theirs], { label, ...sides, prose: false })
    return pick === 'theirs' ? theirs : ours
  }

  function mergeMap(base: Side, ours: Written, theirs: Written, path: string): Written {
    const merged: [key: string, Written][] = []
    for (const key of new Set([...keysOf(ours), ...keysOf(theirs)])) {
      const inside = path ? `${path}.${key}` : key
      const value = mergeValue(at(base, key), at(ours, key), at(theirs, key), inside)
      if (value !== ABSENT) merged.push([key, value])
    }
    return { value: dataOf(merged), node: mapLike(ours, theirs, merged) }
  }

  function mergeItems(base: Side, ours: Written, theirs: Written, path: string): Written {
    const [old, our, their] = [itemsOf(base), itemsOf(ours), itemsOf(theirs)]
    const merged: Written[] = []
    for (const id of joinOrder([...old.keys()], [...our.keys()], [...their.keys()])) {
      const [was, mine, yours] = [old, our, their].map((items) => items.get(id) ?? ABSENT)
      const item = mergeItem(was!, mine!, yours!, path, id)
      if (item !== ABSENT) merged.push(item)
    }
    return { value: merged.map(({ value }) => value), node: listLike(ours, theirs, merged) }
  }

  /** Whole: a record half ours and half theirs would be nobody's. */
  function mergeItem(base: Side, ours: Side, theirs: Side, path: string, id: string): Side {
    if (same(ours, theirs)) return ours
    const added = !known || base === ABSENT
    if (!added && same(base, ours)) return theirs
    if (!added && same(base, theirs)) return ours
    if (added && ours === ABSENT) return theirs
    if (added && theirs === ABSENT) return ours
    const item = ours === ABSENT ? theirs : ours
    return clash(`${path}[${id}]`, itemLabel(path, id, item), ours, theirs)
  }

  /** Records without ids, such as a transcript's lines, are told apart by where they stand. */
  function mergeRecords(base: Side, ours: Written, theirs: Written, path: string): Written {
    const [old, our, their] = [recordsOf(base), recordsOf(ours), recordsOf(theirs)]
    const merged: Written[] = []
    const sides = [our.map(written), their.map(written)] as const
    for (const each of stretches(known ? old.map(written) : null, ...sides)) {
      const { before } = each
      const [mine, yours] = [our.slice(...each.ours), their.slice(...each.theirs)]
      const isPaired = mine.length === before.length && yours.length === before.length
      const parts: [string[], Written[], Written[]][] = isPaired
        ? before.map((was, n) => [[was], [mine[n]!], [yours[n]!]])
        : [[before, mine, yours]]
      for (const part of parts) merged.push(...mergeStretch(...part, path, merged.length))
      if (each.shared !== null) merged.push(our[each.shared]!)
    }
    return { value: merged.map(({ value }) => value), node: listLike(ours, theirs, merged) }
  }

  function mergeStretch(
    before: string[],
    ours: Written[],
    theirs: Written[],
    path: string,
    place: number,
  ): Written[] {
    const [mine, yours] = [ours, theirs].map((records) => records.map(written).join())
    const was = before.join()
    if (mine === yours || yours === was) return ours
    if (mine === was) return theirs
    const sides = [ours, theirs].map((records) =>
      records.length > 0 ? { value: records.map(({ value }) => value), node: null } : ABSENT,
    ) as [Side, Side]
    const last = place + Math.max(ours.length, 1)
    const name = capitalise(path.split('.').at(-1)!) || 'Records'
    const label = `${name} ${last > place + 1 ? `${place + 1}–${last}` : last}`
    return clash(path, label, ...sides) === sides[1] ? theirs : ours
  }

  return mergeValue
}

// Maps

const keysOf = ({ value }: Written) => Object.keys(value as object)

// Not by assignment: `__proto__` is a key like any other here.
const dataOf = (entries: [string, Written][]) =>
  Object.fromEntries(entries.map(([key, { value }]) => [key, value]))

function at(side: Side, key: string): Side {
  if (side === ABSENT || !isMapping(side.value) || !Object.hasOwn(side.value, key)) return ABSENT
  return { value: side.value[key], node: (pairOf(side, key)?.value as Node | undefined) ?? null }
}

const pairOf = ({ node }: Written, key: string): Pair | undefined =>
  isMap(node)
    ? node.items.find((pair) => isScalar(pair.key) && String(pair.key.value ?? '') === key)
    : undefined

/** Our map with its comments and order, the merged values in it. */
function mapLike(ours: Written, theirs: Written, merged: [string, Written][]): Node | null {
  if (!isMap(ours.node)) return null
  const pairs = merged.map(([key, written]) => {
    const pair = pairOf(ours, key) ?? pairOf(theirs, key)
    if (pair) pair.value = nodeOf(written)
    return pair
  })
  if (pairs.includes(undefined)) return null
  ours.node.items = pairs as typeof ours.node.items
  return ours.node
}

// Lists of records with ids

type Items = Map<string, Written>

const idOf = (value: unknown): string | null =>
  isMapping(value) && (typeof value.id === 'string' || typeof value.id === 'number')
    ? String(value.id)
    : null

/** Empty ones included. */
const isItemList = (value: unknown): boolean =>
  Array.isArray(value) &&
  !value.some((item) => idOf(item) === null) &&
  new Set(value.map(idOf)).size === value.length

function itemsOf(side: Side): Items {
  const { value, node }: Written = side === ABSENT ? { value: [], node: null } : side
  return new Map(
    (value as unknown[]).map((item, place) => [
      idOf(item)!,
      { value: item, node: isSeq(node) ? (node.items[place] as Node) : null },
    ]),
  )
}

const isRecordList = (value: unknown): boolean => Array.isArray(value) && value.every(isMapping)

function recordsOf(side: Side): Written[] {
  const { value, node }: Written = side === ABSENT ? { value: [], node: null } : side
  return (value as unknown[]).map((record, place) => ({
    value: record,
    node: isSeq(node) ? (node.items[place] as Node) : null,
  }))
}

/** Keys in whichever order. */
const written = ({ value }: Written): string =>
  JSON.stringify(value, (_key, inside) =>
    isMapping(inside) ? Object.fromEntries(Object.entries(inside).sort()) : inside,
  )

/** An empty list is written as `[]`, which is no shape for records. */
function listLike(ours: Written, theirs: Written, merged: Written[]): Node | null {
  const list = [ours, theirs]
    .map(({ node }) => node)
    .find((node) => isSeq(node) && node.items.length)
  if (!isSeq(list)) return null
  list.items = merged.map(nodeOf)
  return list
}

function itemLabel(path: string, id: string, item: Side): string {
  const list = path.split('.').at(-1)!
  const name = `${capitalise(list.replace(/s$/, '')) || 'Item'} ${id}`
  const record = item !== ABSENT && isMapping(item.value) ? item.value : {}
  const words = [record.name, record.title, record.text].find(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  )
  if (!words) return name
  const short = words.length > 60 ? `${words.slice(0, 57).trimEnd()}…` : words
  return `${name}: “${short.replace(/\s+/g, ' ')}”`
}

// Writing

const nodeOf = ({ value, node }: Written): Node =>
  node ?? (openYaml('')!.createNode(value) as unknown as Node)

/** The merged value in our document, with its comments and lines as long as they were. */
function printLike(ours: string, document: YamlDocument, merged: Written): string {
  try {
    const width = /^.{81}/m.test(ours) ? 0 : 80
    document.contents = nodeOf(merged) as typeof document.contents
    const text = printYaml(document, width)
    if (isDeepStrictEqual(readYaml(text), merged.value)) return text
  } catch {
    // An alias came without its anchor from the other side.
  }
  const comments = /^(?:[ \t]*(?:#.*)?\n)*/.exec(ours)![0]
  return comments + writeYaml(merged.value)
}

function shown(side: Side): string {
  if (side === ABSENT) return '(removed)'
  if (typeof side.value === 'string') return side.value
  return writeYaml(side.value).trimEnd()
}
