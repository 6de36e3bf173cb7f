import { joinLists, joinOrder } from '../../base/join/join-lists'
import { stretches } from '../../base/join/stretches'
import { isMapping, type Mapping } from '../../base/yaml'
import { CODE_ID, DIMENSION_ID } from '../../records/model/ids'
import { isOneRecord, type Lists, linedUp, withNames } from './alike-records'
import { itemLabel, recordsLabel, shownSides } from './clash-words'
import type { Clashes } from './clashes'
import { isItemList, isRecordList, isTextList } from './lists'
import { atOdds, namedTags } from './one-of'
import { isTime, SIGNED, signedLast, WRITTEN_FROM } from './signatures'
import { apart, later, WHOLE } from './together'
import {
  ABSENT,
  at,
  bare,
  dataAt,
  dataOf,
  dataText,
  entriesOf,
  itemsById,
  keysOf,
  listLike,
  mapLike,
  only,
  type SideValue,
  same,
  type YamlValue,
} from './yaml-values'

/** Merges what two made of a value; `path` are the keys that lead to it. */
type Merge = (old: SideValue, first: SideValue, second: SideValue, path: string) => SideValue

interface Merging {
  clashes: Clashes
  /** Where the old isn't, nothing is deleted: what one side lacks is filled from the other. */
  isKnown: boolean
  /** Stands in for the researcher: gives the side that stays. */
  choose?: (first: SideValue, second: SideValue) => SideValue
}

export function valueMerger(how: Merging): Merge {
  const { clashes, isKnown } = how

  const mergeValue: Merge = (old, first, second, path) => {
    if (same(first, second)) return first
    if (isKnown && same(old, first)) return second
    if (isKnown && same(old, second)) return first
    if (!isKnown && first === ABSENT) return second
    if (!isKnown && second === ABSENT) return first
    if (path === WRITTEN_FROM) return first === ABSENT ? second : first
    // Whoever took the last one out of a list may have taken out the list.
    if (isTextList(dataAt(old))) {
      if (first === ABSENT) first = { value: [], node: null }
      if (second === ABSENT) second = { value: [], node: null }
    }
    if (first !== ABSENT && second !== ABSENT) {
      // `notes:` alone is an empty list.
      if (first.value === null && Array.isArray(second.value)) first = { ...first, value: [] }
      if (second.value === null && Array.isArray(first.value)) second = { ...second, value: [] }
      // `notes:` alone is what nobody has begun, whatever it becomes.
      const olds = old !== ABSENT && old.value === null ? ABSENT : old
      const was = (isKind: (value: unknown) => boolean) => olds === ABSENT || isKind(olds.value)
      if (WHOLE.test(path)) return later(first, second) ?? clash(path, path, first, second)
      if (isMapping(first.value) && isMapping(second.value) && was(isMapping))
        return mergeMap(olds, first, second, path)
      if (isItemList(first.value) && isItemList(second.value) && was(isItemList))
        return mergeItems(olds, first, second, path)
      if (isRecordList(first.value) && isRecordList(second.value) && was(isRecordList))
        return mergeRecords(olds, first, second, path)
      if (isTextList(first.value) && isTextList(second.value) && was(isTextList))
        return mergeTexts(olds, first, second, path)
      if (isTime(first.value) && isTime(second.value))
        return first.value > second.value ? first : second
    }
    return clash(path, path || 'the file', first, second)
  }

  function clash(part: string, label: string, first: SideValue, second: SideValue): SideValue {
    if (how.choose) return how.choose(first, second)
    const shown = (side: SideValue) => namedTags(clashes.onlyOne, dataAt(side))
    const sides = shownSides(shown(first), shown(second))
    const isTheirs = clashes.add([part], { label, sides, prose: false }) === 'theirs'
    return isTheirs ? clashes.ours(second, first) : clashes.ours(first, second)
  }

  function mergeMap(old: SideValue, first: YamlValue, second: YamlValue, path: string): YamlValue {
    const inside = (key: string) => (path ? `${path}.${key}` : key)
    const settled = new Map<string, SideValue>()
    const isLast = signedLast(dataAt(old), first.value as Mapping, second.value as Mapping)
    if (isLast !== null) for (const key of SIGNED) settled.set(key, isLast ? second : first)
    for (const keys of isKnown ? apart(old, first, second) : []) {
      const [one, other] = [only(first, keys), only(second, keys)] as [SideValue, SideValue]
      const names = keys.map(inside).join(', ')
      const side = clash(names, names, one, other) === other ? second : first
      for (const key of keys) settled.set(key, side)
    }
    const merged: [key: string, YamlValue][] = []
    for (const key of new Set([...keysOf(first), ...keysOf(second)])) {
      const side = settled.get(key)
      const value = side
        ? at(side, key)
        : mergeValue(at(old, key), at(first, key), at(second, key), inside(key))
      if (value !== ABSENT) merged.push([key, value])
    }
    return { value: dataOf(merged), node: mapLike(first, second, merged) }
  }

  function mergeItems(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
  ): YamlValue {
    const [olds, firsts, seconds] = [itemsById(old), itemsById(first), itemsById(second)]
    const merged: YamlValue[] = []
    for (const id of joinOrder([...olds.keys()], [...firsts.keys()], [...seconds.keys()])) {
      const [was, firstPart, secondPart] = [olds, firsts, seconds].map(
        (items) => items.get(id) ?? ABSENT,
      )
      const item = mergeItem(was!, firstPart!, secondPart!, path, id)
      if (item !== ABSENT) merged.push(item)
    }
    return { value: merged.map(({ value }) => value), node: listLike(first, second, merged) }
  }

  function mergeItem(
    old: SideValue,
    first: SideValue,
    second: SideValue,
    path: string,
    id: string,
  ): SideValue {
    if (same(first, second)) return first
    const added = !isKnown || old === ABSENT
    if (!added && same(old, first)) return second
    if (!added && same(old, second)) return first
    if (added && first === ABSENT) return second
    if (added && second === ABSENT) return first
    const part = `${path}[${id}]`
    const ours = clashes.ours<SideValue>(first, second)
    const item = ours === ABSENT ? clashes.ours<SideValue>(second, first) : ours
    const label = itemLabel(path, id, dataAt(item))
    if (first !== ABSENT && second !== ABSENT) return mergeRecord(old, first, second, part, label)
    // Whoever worked on a code may have tagged with it, in files that this merge doesn't see.
    if (CODE_ID.test(id) || DIMENSION_ID.test(id)) return first === ABSENT ? second : first
    return clash(part, label, first, second)
  }

  /**
   * Key by key, as long as nobody has to choose. Else one record stays, as half one and half the
   * other would be nobody's; but the tags of both, and records in it, are there whatever is picked.
   */
  function mergeRecord(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    part: string,
    label: string,
  ): YamlValue {
    const keys = [...new Set([...keysOf(first), ...keysOf(second)])]
    const sidesOf = (key: string) => [at(old, key), at(first, key), at(second, key)] as const
    const isOfBoth = (key: string) =>
      sidesOf(key).every((side) => side === ABSENT || isItemList(side.value)) ||
      (key === 'tags' && isClear(...sidesOf(key), key))
    const rest = keys.filter((key) => !isOfBoth(key))
    const [one, other] = [only(first, rest), only(second, rest)] as [SideValue, SideValue]
    if (isClear(only(old, rest), one, other, part)) return mergeMap(old, first, second, part)
    const isSecond = clash(part, label, one, other) === other
    const choose = (first: SideValue, second: SideValue) => (isSecond ? second : first)
    const mergeTags = valueMerger({ ...how, choose })
    const merged = keys.flatMap((key): [string, YamlValue][] => {
      const merge = key === 'tags' ? mergeTags : mergeValue
      const value =
        rest.includes(key) && key !== 'tags'
          ? at(choose(first, second), key)
          : merge(...sidesOf(key), `${part}.${key}`)
      return value === ABSENT ? [] : [[key, value]]
    })
    return { value: dataOf(merged), node: mapLike(first, second, merged) }
  }

  /** Whether nobody has to choose. Tried on the bare values: a merge changes how they are written. */
  function isClear(...[old, first, second, path]: Parameters<Merge>): boolean {
    let chosen = false
    const choose = (side: SideValue) => {
      chosen = true
      return side
    }
    valueMerger({ ...how, choose })(bare(old), bare(first), bare(second), path)
    return !chosen
  }

  /** Names, ids and the like: what either added is there, what either took out is gone. */
  function mergeTexts(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
  ): YamlValue {
    const textsOf = (side: SideValue) => entriesOf(side).map(({ value }) => value as string)
    const [olds, firsts, seconds] = [textsOf(old), textsOf(first), textsOf(second)]
    const joined = joinLists(olds, firsts, seconds, (text) => text)
    const odd = atOdds(clashes.onlyOne, joined, firsts, seconds)
    const picked = odd.length > 0 ? dataAt(clash(path, path, first, second)) : []
    const value = joined.filter((tag) => !odd.includes(tag) || (picked as string[]).includes(tag))
    const entries = [...entriesOf(first), ...entriesOf(second)]
    const merged = value.map((text) => entries.find((each) => each.value === text)!)
    return { value, node: listLike(first, second, merged) }
  }

  /** Records without ids, such as a transcript's lines, are told apart by where they stand. */
  function mergeRecords(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
  ): YamlValue {
    const [olds, firsts, seconds] = [entriesOf(old), entriesOf(first), entriesOf(second)]
    const merged: YamlValue[] = []
    const known = new Map([...firsts, ...olds].map((record) => [dataText(record), record]))
    const sides = [firsts.map(dataText), seconds.map(dataText)] as const
    for (const each of stretches(isKnown ? olds.map(dataText) : null, ...sides)) {
      const before = each.before.map((record) => known.get(record)!)
      const parts = [firsts.slice(...each.ours), seconds.slice(...each.theirs)] as const
      for (const part of linedUp(before, ...parts))
        merged.push(...mergeStretch(part, path, merged.length))
      if (each.shared !== null) merged.push(firsts[each.shared]!)
    }
    return { value: merged.map(({ value }) => value), node: listLike(first, second, merged) }
  }

  function mergeStretch([old, first, second]: Lists, path: string, place: number): YamlValue[] {
    const [was, one, other] = [old, first, second].map((records) => records.map(dataText).join())
    if (one === other || other === was) return first
    if (one === was) return second
    const label = recordsLabel(path, place, clashes.ours(first, second).length)
    if (isOneRecord(old, first, second))
      return [mergeRecord(old[0]!, first[0]!, second[0]!, `${path}[${was}]`, label)]
    const named = isKnown && (withNames(old, first, second) ?? withNames(old, second, first))
    if (named) return named
    const sides = [first, second].map((records) =>
      records.length > 0 ? { value: records.map(({ value }) => value), node: null } : ABSENT,
    ) as [SideValue, SideValue]
    return clash(path, label, ...sides) === sides[1] ? second : first
  }

  return mergeValue
}
