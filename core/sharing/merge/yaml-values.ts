import { isDeepStrictEqual } from 'node:util'
import { isMap, isScalar, isSeq, type Node, type Pair } from 'yaml'
import { isMapping, openYaml } from '../../base/yaml'
import { idOf } from './lists'

/**
 * A value of one side: the plain data to compare, and the way it was written,
 * so that comments, styles and `0791234567` outlive a merge of something else.
 */
export interface YamlValue {
  value: unknown
  /** Null when it has to be written anew. */
  node: Node | null
}

/** A key or an item that a side doesn't have. Null is a value like any other. */
export const ABSENT: unique symbol = Symbol('absent')
export type SideValue = YamlValue | typeof ABSENT

export const dataAt = (side: SideValue) => (side === ABSENT ? undefined : side.value)

export function same(a: SideValue, b: SideValue): boolean {
  if (a === ABSENT || b === ABSENT) return a === b
  return isDeepStrictEqual(a.value, b.value)
}

export const nodeOf = ({ value, node }: YamlValue): Node =>
  node ?? (openYaml('')!.createNode(value) as unknown as Node)

/** Records without ids, as both began with them and as either has them. */
export type Lists = readonly [old: YamlValue[], first: YamlValue[], second: YamlValue[]]

// Maps

export const keysOf = ({ value }: YamlValue) => Object.keys(value as object)

// Not by assignment: `__proto__` is a key like any other here.
export const dataOf = (entries: [string, YamlValue][]) =>
  Object.fromEntries(entries.map(([key, { value }]) => [key, value]))

export function at(side: SideValue, key: string): SideValue {
  if (side === ABSENT || !isMapping(side.value) || !Object.hasOwn(side.value, key)) return ABSENT
  return { value: side.value[key], node: (pairOf(side, key)?.value as Node | undefined) ?? null }
}

/** As much of a record. */
export function only(side: SideValue, keys: readonly string[]): SideValue {
  if (side === ABSENT) return ABSENT
  const entries = Object.entries(side.value as object).filter(([key]) => keys.includes(key))
  return { value: Object.fromEntries(entries), node: null }
}

const pairOf = ({ node }: YamlValue, key: string): Pair | undefined =>
  isMap(node)
    ? node.items.find((pair) => isScalar(pair.key) && String(pair.key.value ?? '') === key)
    : undefined

/** Our map with its comments and order, the merged values in it. */
export function mapLike(
  first: YamlValue,
  second: YamlValue,
  merged: [string, YamlValue][],
): Node | null {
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

type Items = Map<string, YamlValue>

export function itemsById(side: SideValue): Items {
  const { value, node }: YamlValue = side === ABSENT ? { value: [], node: null } : side
  return new Map(
    (value as unknown[]).map((item, place) => [
      idOf(item)!,
      { value: item, node: isSeq(node) ? (node.items[place] as Node) : null },
    ]),
  )
}

export function entriesOf(side: SideValue): YamlValue[] {
  const { value, node }: YamlValue = side === ABSENT ? { value: [], node: null } : side
  return (value as unknown[]).map((entry, place) => ({
    value: entry,
    node: isSeq(node) ? (node.items[place] as Node) : null,
  }))
}

/** Keys in whichever order. */
export const dataText = ({ value }: YamlValue): string =>
  JSON.stringify(value, (_key, inside) =>
    isMapping(inside) ? Object.fromEntries(Object.entries(inside).sort()) : inside,
  )

/** An empty list is written as `[]`, which is no shape for records. */
export function listLike(first: YamlValue, second: YamlValue, merged: YamlValue[]): Node | null {
  const list = [first, second]
    .map(({ node }) => node)
    .find((node) => isSeq(node) && node.items.length)
  if (!isSeq(list)) return null
  list.items = merged.map(nodeOf)
  return list
}
