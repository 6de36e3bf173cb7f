import { isDeepStrictEqual } from 'node:util'
import { isMap, isScalar, isSeq, type Node, type Pair } from 'yaml'
import { joinLists, joinOrder } from '../../base/join/join-lists'
import { stretches } from '../../base/join/stretches'
import {
  isMapping,
  type Mapping,
  openYaml,
  printYaml,
  readYaml,
  writeYaml,
  type YamlDocument,
} from '../../base/yaml'
import { itemLabel, recordsLabel, shownSides } from './clash-words'
import { Clashes } from './clashes'
import { idOf, isItemList, isRecordList, isTextList } from './lists'
import { mergeLines } from './merge-lines'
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
  old: string | null,
  first: string,
  second: string,
): string | null {
  const [firstPart, secondPart] = [read(first), read(second)]
  if (!firstPart || !secondPart) return null
  const olds = old === null ? null : read(old)
  const merged = merging(clashes, olds !== null)(olds ?? ABSENT, firstPart, secondPart, '')
  if (merged === ABSENT) return first
  // The lines hold the comments of both, which the values know nothing of.
  const lines = new Clashes({})
  const text = mergeLines(lines, old, first, second)
  if (lines.open === 0 && isDeepStrictEqual(readYaml(text), merged.value)) return text
  if (same(merged, firstPart)) return first
  if (same(merged, secondPart)) return second
  return printLike(first, firstPart.document, merged)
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

type Merge = (old: Side, first: Side, second: Side, path: string) => Side

/** Where the old isn't known, nothing is deleted: what one side lacks is filled from the other. */
function merging(clashes: Clashes, known: boolean): Merge {
  const mergeValue: Merge = (old, first, second, path) => {
    if (same(first, second)) return first
    if (known && same(old, first)) return second
    if (known && same(old, second)) return first
    if (!known && first === ABSENT) return second
    if (!known && second === ABSENT) return first
    if (path === WRITTEN_FROM) return first === ABSENT ? second : first
    if (first !== ABSENT && second !== ABSENT) {
      // `notes:` alone is an empty list.
      if (first.value === null && Array.isArray(second.value)) first = { ...first, value: [] }
      if (second.value === null && Array.isArray(first.value)) second = { ...second, value: [] }
      // `notes:` alone is what nobody has begun, whatever it becomes.
      const olds = old !== ABSENT && old.value === null ? ABSENT : old
      const was = (isKind: (value: unknown) => boolean) => olds === ABSENT || isKind(olds.value)
      if (isMapping(first.value) && isMapping(second.value) && was(isMapping))
        return mergeMap(olds, first, second, path)
      if (isItemList(first.value) && isItemList(second.value) && was(isItemList))
        return mergeItems(olds, first, second, path)
      if (isRecordList(first.value) && isRecordList(second.value) && was(isRecordList))
        return mergeRecords(olds, first, second, path)
      if (isTextList(first.value) && isTextList(second.value) && was(isTextList))
        return mergeTexts(olds, first, second)
      if (isTime(first.value) && isTime(second.value))
        return first.value > second.value ? first : second
    }
    return clash(path, path || 'the file', first, second)
  }

  function clash(part: string, label: string, first: Side, second: Side): Side {
    const sides = shownSides(dataAt(first), dataAt(second))
    const isTheirs = clashes.add([part], { label, sides, prose: false }) === 'theirs'
    return isTheirs ? clashes.ours(second, first) : clashes.ours(first, second)
  }

  function mergeMap(old: Side, first: Written, second: Written, path: string): Written {
    const merged: [key: string, Written][] = []
    const isLast = signedLast(dataAt(old), first.value as Mapping, second.value as Mapping)
    const signed = isLast === null ? null : isLast ? second : first
    for (const key of new Set([...keysOf(first), ...keysOf(second)])) {
      const inside = path ? `${path}.${key}` : key
      const value =
        signed && SIGNED.includes(key)
          ? at(signed, key)
          : mergeValue(at(old, key), at(first, key), at(second, key), inside)
      if (value !== ABSENT) merged.push([key, value])
    }
    return { value: dataOf(merged), node: mapLike(first, second, merged) }
  }

  function mergeItems(old: Side, first: Written, second: Written, path: string): Written {
    const [olds, firsts, seconds] = [itemsOf(old), itemsOf(first), itemsOf(second)]
    const merged: Written[] = []
    for (const id of joinOrder([...olds.keys()], [...firsts.keys()], [...seconds.keys()])) {
      const [was, firstPart, secondPart] = [olds, firsts, seconds].map(
        (items) => items.get(id) ?? ABSENT,
      )
      const item = mergeItem(was!, firstPart!, secondPart!, path, id)
      if (item !== ABSENT) merged.push(item)
    }
    return { value: merged.map(({ value }) => value), node: listLike(first, second, merged) }
  }

  /** Whole: a record half one and half other would be nobody's. */
  function mergeItem(old: Side, first: Side, second: Side, path: string, id: string): Side {
    if (same(first, second)) return first
    const added = !known || old === ABSENT
    if (!added && same(old, first)) return second
    if (!added && same(old, second)) return first
    if (added && first === ABSENT) return second
    if (added && second === ABSENT) return first
    const ours = clashes.ours<Side>(first, second)
    const item = ours === ABSENT ? clashes.ours<Side>(second, first) : ours
    return clash(`${path}[${id}]`, itemLabel(path, id, dataAt(item)), first, second)
  }

  /** Names, ids and the like: what either added is there, what either took out is gone. */
  function mergeTexts(old: Side, first: Written, second: Written): Written {
    const [olds, firstPart, secondPart] = ([old, first, second] as Side[]).map(entriesOf) as [
      Written[],
      Written[],
      Written[],
    ]
    const texts = [olds, firstPart, secondPart].map((list) =>
      list.map(({ value }) => value as string),
    )
    const value = joinLists(...(texts as [string[], string[], string[]]), (text) => text)
    const merged = value.map(
      (text) => [...firstPart, ...secondPart].find((each) => each.value === text)!,
    )
    return { value, node: listLike(first, second, merged) }
  }

  /** Records without ids, such as a transcript's lines, are told apart by where they stand. */
  function mergeRecords(old: Side, first: Written, second: Written, path: string): Written {
    const [olds, firsts, seconds] = [entriesOf(old), entriesOf(first), entriesOf(second)]
    const merged: Written[] = []
    const sides = [firsts.map(written), seconds.map(written)] as const
    for (const each of stretches(known ? olds.map(written) : null, ...sides)) {
      const { before } = each
      const [firstPart, secondPart] = [firsts.slice(...each.ours), seconds.slice(...each.theirs)]
      const isPaired = firstPart.length === before.length && secondPart.length === before.length
      const parts: [string[], Written[], Written[]][] = isPaired
        ? before.map((was, n) => [[was], [firstPart[n]!], [secondPart[n]!]])
        : [[before, firstPart, secondPart]]
      for (const part of parts) merged.push(...mergeStretch(...part, path, merged.length))
      if (each.shared !== null) merged.push(firsts[each.shared]!)
    }
    return { value: merged.map(({ value }) => value), node: listLike(first, second, merged) }
  }

  function mergeStretch(
    before: string[],
    first: Written[],
    second: Written[],
    path: string,
    place: number,
  ): Written[] {
    const [firstPart, secondPart] = [first, second].map((records) => records.map(written).join())
    const was = before.join()
    if (firstPart === secondPart || secondPart === was) return first
    if (firstPart === was) return second
    const sides = [first, second].map((records) =>
      records.length > 0 ? { value: records.map(({ value }) => value), node: null } : ABSENT,
    ) as [Side, Side]
    const label = recordsLabel(path, place, first.length)
    return clash(path, label, ...sides) === sides[1] ? second : first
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
function mapLike(first: Written, second: Written, merged: [string, Written][]): Node | null {
  if (!isMap(first.node)) return null
  const pairs = merged.map(([key, written]) => {
    const pair = pairOf(first, key) ?? pairOf(second, key)
    if (pair) pair.value = nodeOf(written)
    return pair
  })
  if (pairs.includes(undefined)) return null
  first.node.items = pairs as typeof first.node.items
  return first.node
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
function listLike(first: Written, second: Written, merged: Written[]): Node | null {
  const list = [first, second]
    .map(({ node }) => node)
    .find((node) => isSeq(node) && node.items.length)
  if (!isSeq(list)) return null
  list.items = merged.map(nodeOf)
  return list
}

// Writing

const nodeOf = ({ value, node }: Written): Node =>
  node ?? (openYaml('')!.createNode(value) as unknown as Node)

/** The merged value in our document, with its comments and lines as long as they were. */
function printLike(first: string, document: YamlDocument, merged: Written): string {
  try {
    const width = /^.{81}/m.test(first) ? 0 : 80
    document.contents = nodeOf(merged) as typeof document.contents
    const text = printYaml(document, width)
    if (isDeepStrictEqual(readYaml(text), merged.value)) return text
  } catch {
    // An alias came without its anchor from the other side.
  }
  const comments = /^(?:[ \t]*(?:#.*)?\n)*/.exec(first)![0]
  return comments + writeYaml(merged.value)
}
