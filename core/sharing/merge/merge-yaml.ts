import { isDeepStrictEqual } from 'node:util'
import { isMap, isScalar, isSeq, type Node, type Pair } from 'yaml'
import { joinLists, joinOrder } from '../../base/join/join-lists'
import { stretches } from '../../base/join/stretches'
import { capitalise } from '../../base/text'
import {
  isMapping,
  type Mapping,
  openYaml,
  printYaml,
  readYaml,
  writeYaml,
  type YamlDocument,
} from '../../base/yaml'
import { Clashes } from './clashes'
import { idOf, isItemList, isRecordList, isTextList } from './lists'
import { mergeLines } from './merge-lines'
import { itemLabel, shown } from './shown'
import { isTime, SIGNED, signedLast, WRITTEN_FROM } from './signatures'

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
  one: string,
  other: string,
): string | null {
  const [mine, yours] = [read(one), read(other)]
  if (!mine || !yours) return null
  const old = base === null ? null : read(base)
  const merged = merging(clashes, old !== null)(old ?? ABSENT, mine, yours, '')
  if (merged === ABSENT) return one
  // The lines hold the comments of both, which the values know nothing of.
  const lines = new Clashes({})
  const text = mergeLines(lines, base, one, other)
  if (lines.open === 0 && isDeepStrictEqual(readYaml(text), merged.value)) return text
  if (same(merged, mine)) return one
  if (same(merged, yours)) return other
  return printLike(one, mine.document, merged)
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

const dataAt = (side: Side) => (side === ABSENT ? undefined : side.value)

function same(a: Side, b: Side): boolean {
  if (a === ABSENT || b === ABSENT) return a === b
  return isDeepStrictEqual(a.value, b.value)
}

type Merge = (base: Side, one: Side, other: Side, path: string) => Side

/** Without a known base nothing is deleted: what one side lacks is filled from the other. */
function merging(clashes: Clashes, known: boolean): Merge {
  const mergeValue: Merge = (base, one, other, path) => {
    if (same(one, other)) return one
    if (known && same(base, one)) return other
    if (known && same(base, other)) return one
    if (!known && one === ABSENT) return other
    if (!known && other === ABSENT) return one
    if (path === WRITTEN_FROM) return one === ABSENT ? other : one
    if (one !== ABSENT && other !== ABSENT) {
      // `notes:` alone is an empty list.
      if (one.value === null && Array.isArray(other.value)) one = { ...one, value: [] }
      if (other.value === null && Array.isArray(one.value)) other = { ...other, value: [] }
      // `notes:` alone is what nobody has begun, whatever it becomes.
      const old = base !== ABSENT && base.value === null ? ABSENT : base
      const was = (isKind: (value: unknown) => boolean) => old === ABSENT || isKind(old.value)
      if (isMapping(one.value) && isMapping(other.value) && was(isMapping))
        return mergeMap(old, one, other, path)
      if (isItemList(one.value) && isItemList(other.value) && was(isItemList))
        return mergeItems(old, one, other, path)
      if (isRecordList(one.value) && isRecordList(other.value) && was(isRecordList))
        return mergeRecords(old, one, other, path)
      if (isTextList(one.value) && isTextList(other.value) && was(isTextList))
        return mergeTexts(old, one, other)
      if (isTime(one.value) && isTime(other.value)) return one.value > other.value ? one : other
    }
    return clash(path, path || 'the file', one, other)
  }

  function clash(part: string, label: string, one: Side, other: Side): Side {
    const sides = shown(dataAt(one), dataAt(other))
    const isTheirs = clashes.add([part], { label, sides, prose: false }) === 'theirs'
    return isTheirs ? clashes.ours(other, one) : clashes.ours(one, other)
  }

  function mergeMap(base: Side, one: Written, other: Written, path: string): Written {
    const merged: [key: string, Written][] = []
    const isLast = signedLast(dataAt(base), one.value as Mapping, other.value as Mapping)
    const signed = isLast === null ? null : isLast ? other : one
    for (const key of new Set([...keysOf(one), ...keysOf(other)])) {
      const inside = path ? `${path}.${key}` : key
      const value =
        signed && SIGNED.includes(key)
          ? at(signed, key)
          : mergeValue(at(base, key), at(one, key), at(other, key), inside)
      if (value !== ABSENT) merged.push([key, value])
    }
    return { value: dataOf(merged), node: mapLike(one, other, merged) }
  }

  function mergeItems(base: Side, one: Written, other: Written, path: string): Written {
    const [old, our, their] = [itemsOf(base), itemsOf(one), itemsOf(other)]
    const merged: Written[] = []
    for (const id of joinOrder([...old.keys()], [...our.keys()], [...their.keys()])) {
      const [was, mine, yours] = [old, our, their].map((items) => items.get(id) ?? ABSENT)
      const item = mergeItem(was!, mine!, yours!, path, id)
      if (item !== ABSENT) merged.push(item)
    }
    return { value: merged.map(({ value }) => value), node: listLike(one, other, merged) }
  }

  /** Whole: a record half one and half other would be nobody's. */
  function mergeItem(base: Side, one: Side, other: Side, path: string, id: string): Side {
    if (same(one, other)) return one
    const added = !known || base === ABSENT
    if (!added && same(base, one)) return other
    if (!added && same(base, other)) return one
    if (added && one === ABSENT) return other
    if (added && other === ABSENT) return one
    const ours = clashes.ours<Side>(one, other)
    const item = ours === ABSENT ? clashes.ours<Side>(other, one) : ours
    return clash(`${path}[${id}]`, itemLabel(path, id, dataAt(item)), one, other)
  }

  /** Names, ids and the like: what either added is there, what either took out is gone. */
  function mergeTexts(base: Side, one: Written, other: Written): Written {
    const [old, mine, yours] = ([base, one, other] as Side[]).map(entriesOf) as [
      Written[],
      Written[],
      Written[],
    ]
    const texts = [old, mine, yours].map((list) => list.map(({ value }) => value as string))
    const value = joinLists(...(texts as [string[], string[], string[]]), (text) => text)
    const merged = value.map((text) => [...mine, ...yours].find((each) => each.value === text)!)
    return { value, node: listLike(one, other, merged) }
  }

  /** Records without ids, such as a transcript's lines, are told apart by where they stand. */
  function mergeRecords(base: Side, one: Written, other: Written, path: string): Written {
    const [old, our, their] = [entriesOf(base), entriesOf(one), entriesOf(other)]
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
    return { value: merged.map(({ value }) => value), node: listLike(one, other, merged) }
  }

  function mergeStretch(
    before: string[],
    one: Written[],
    other: Written[],
    path: string,
    place: number,
  ): Written[] {
    const [mine, yours] = [one, other].map((records) => records.map(written).join())
    const was = before.join()
    if (mine === yours || yours === was) return one
    if (mine === was) return other
    const sides = [one, other].map((records) =>
      records.length > 0 ? { value: records.map(({ value }) => value), node: null } : ABSENT,
    ) as [Side, Side]
    const last = place + Math.max(one.length, 1)
    const name = capitalise(path.split('.').at(-1)!) || 'Records'
    const label = `${name} ${last > place + 1 ? `${place + 1}–${last}` : last}`
    return clash(path, label, ...sides) === sides[1] ? other : one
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
function mapLike(one: Written, other: Written, merged: [string, Written][]): Node | null {
  if (!isMap(one.node)) return null
  const pairs = merged.map(([key, written]) => {
    const pair = pairOf(one, key) ?? pairOf(other, key)
    if (pair) pair.value = nodeOf(written)
    return pair
  })
  if (pairs.includes(undefined)) return null
  one.node.items = pairs as typeof one.node.items
  return one.node
}

// Lists of records with ids

type Items = Map<string, Written>

function itemsOf(side: Side): Items {
  const { value, node }: Written = side === ABSENT ? { value: [], node: null } : side
  return new Map(
    (value as unknown[]).map((item, place) => [
      idOf(item)!,
      { value: item, node: isSeq(node) ? (node.items[place] as Node) : null },
    ]),
  )
}

function entriesOf(side: Side): Written[] {
  const { value, node }: Written = side === ABSENT ? { value: [], node: null } : side
  return (value as unknown[]).map((entry, place) => ({
    value: entry,
    node: isSeq(node) ? (node.items[place] as Node) : null,
  }))
}

/** Keys in whichever order. */
const written = ({ value }: Written): string =>
  JSON.stringify(value, (_key, inside) =>
    isMapping(inside) ? Object.fromEntries(Object.entries(inside).sort()) : inside,
  )

/** An empty list is written as `[]`, which is no shape for records. */
function listLike(one: Written, other: Written, merged: Written[]): Node | null {
  const list = [one, other].map(({ node }) => node).find((node) => isSeq(node) && node.items.length)
  if (!isSeq(list)) return null
  list.items = merged.map(nodeOf)
  return list
}

// Writing

const nodeOf = ({ value, node }: Written): Node =>
  node ?? (openYaml('')!.createNode(value) as unknown as Node)

/** The merged value in our document, with its comments and lines as long as they were. */
function printLike(one: string, document: YamlDocument, merged: Written): string {
  try {
    const width = /^.{81}/m.test(one) ? 0 : 80
    document.contents = nodeOf(merged) as typeof document.contents
    const text = printYaml(document, width)
    if (isDeepStrictEqual(readYaml(text), merged.value)) return text
  } catch {
    // An alias came without its anchor from the other side.
  }
  const comments = /^(?:[ \t]*(?:#.*)?\n)*/.exec(one)![0]
  return comments + writeYaml(merged.value)
}
