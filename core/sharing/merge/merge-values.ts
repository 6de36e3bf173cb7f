/*
 * Merges two sides of a parsed value into one, going down mappings by key, lists with ids by item,
 * other records by stretch and lists of text by entry. A change that one side made is taken as it
 * is; where both made one, the merge goes deeper, and what it can't settle becomes a clash,
 * answered by a pick or by ours. The functions share `clashes`, `isKnown` and `ran` through one
 * closure and call each other recursively with a growing `path`. Undefined means that somebody has
 * to choose, while ABSENT is a settled result: the value is gone.
 */
import { joinLists, joinOrder } from '../../base/join/join-lists'
import { joinProse } from '../../base/join/join-prose'
import type { Sides } from '../../base/join/join-sentences'
import { stretches } from '../../base/join/stretches'
import { isMapping, type Mapping } from '../../base/yaml'
import type { MergePick } from '../../kernel/model/team'
import { CODE_ID, DIMENSION_ID } from '../../records/model/ids'
import { itemLabel, recordsLabel, shownSides } from './clash-words'
import type { Clashes } from './clashes'
import { isItemList, isRecordList, isTextList } from './lists'
import { atOdds } from './one-of'
import { SAVED } from './runs'
import { isFoundAgain, SIGNED, STATUS_BY, signedLast, timeIn, WRITTEN_FROM } from './signatures'
import { areTimed, isOneLine, lineByLine, withNamesSettled } from './transcript-lines'
import {
  ABSENT,
  at,
  dataAt,
  dataOf,
  dataText,
  entriesOf,
  itemsById,
  keysOf,
  type Lists,
  listLike,
  mapLike,
  only,
  type SideValue,
  same,
  type YamlValue,
} from './yaml-values'

/** Where a Note stands, and the words there. */
const PLACE = ['anchor', 'quote']

/** Merges what two made of a value; `path` are the keys that lead to it. */
type Merge = (old: SideValue, first: SideValue, second: SideValue, path: string) => SideValue

/** Where the old isn't known, nothing is deleted: what one side lacks is filled from the other. */
export function valueMerger(clashes: Clashes, isKnown: boolean, ran: boolean | null): Merge {
  const mergeValue: Merge = (old, first, second, path) =>
    joined(old, first, second, path) ?? clash(path, path || 'the file', first, second, old)

  /** Undefined where both changed it. */
  function changedByOne(old: SideValue, first: SideValue, second: SideValue) {
    // With a known old of 1, sides 1 and 2 give 2, and a side that deleted what the other left
    // gives ABSENT. Without an old, sides 1 and 2 give undefined, and ABSENT counts as nothing to
    // say.
    if (same(first, second)) return first
    if (isKnown ? same(old, first) : first === ABSENT) return second
    if (isKnown ? same(old, second) : second === ABSENT) return first
    return undefined
  }

  /** Undefined where somebody has to choose. In a record, of which `label` tells, a mapping is one value. */
  function joined(
    old: SideValue,
    first: SideValue,
    second: SideValue,
    path: string,
    label?: string,
  ): SideValue | undefined {
    // `ran` is true where the second side's run counts, false for the first's and null where runs
    // decide nothing.
    if (ran !== null && SAVED.test(path)) return ran ? second : first
    // Of a run that yields, nothing stays, though the other left that as it was.
    const isOfRuns = ran !== null && path === 'outputs'
    if (isOfRuns && (first === ABSENT || second === ABSENT)) return ran ? second : first
    // Outputs skip the test for one changed side, so that two lists get as far as `mergeItems`,
    // which decides for each item.
    const changed = isOfRuns ? undefined : changedByOne(old, first, second)
    if (changed) return changed
    if (path === WRITTEN_FROM) return first === ABSENT ? second : first
    // Whoever took the last one out of a list may have taken out the list.
    if (isTextList(dataAt(old))) {
      // An empty list in place of ABSENT lets `mergeTexts` keep what the other side added, where a
      // deletion against a change would be a clash.
      if (first === ABSENT) first = { value: [], node: null }
      if (second === ABSENT) second = { value: [], node: null }
    }
    const isEither = isFoundAgain(path, dataAt(first)) && isFoundAgain(path, dataAt(second))
    if (first === ABSENT || second === ABSENT)
      return isEither ? (first === ABSENT ? second : first) : undefined
    // Comparing the texts gives the same winner whichever side comes first, and nobody is asked.
    if (isEither) return dataText(first) < dataText(second) ? first : second
    // `notes:` alone is an empty list.
    if (first.value === null && Array.isArray(second.value)) first = { ...first, value: [] }
    if (second.value === null && Array.isArray(first.value)) second = { ...second, value: [] }
    // `notes:` alone is what nobody has begun, whatever it becomes.
    const olds = old !== ABSENT && old.value === null ? ABSENT : old
    // TypeScript drops the narrowing of reassigned parameters inside a closure, so `are` needs
    // constants.
    const [one, other] = [first, second]
    const are = (isKind: (value: unknown) => boolean) =>
      isKind(one.value) && isKind(other.value) && (olds === ABSENT || isKind(olds.value))
    // The later time wins, and a tie goes to the second side.
    const [time, otherTime] = [timeIn(first.value), timeIn(second.value)]
    if (time && otherTime) return time > otherTime ? first : second
    // The kind has to hold for both sides and for an old that isn't ABSENT: a text that became a
    // list on one side falls through to undefined. Ids are tried before places.
    if (are(isMapping) && !label) return mergeMap(olds, first, second, path)
    if (are(isItemList)) return mergeItems(olds, first, second, path)
    if (are(isRecordList)) return mergeRecords(olds, first, second, path)
    if (are(isTextList)) return mergeTexts(olds, first, second, path, label)
    return undefined
  }

  function clash(
    part: string,
    label: string,
    first: SideValue,
    second: SideValue,
    old: SideValue = ABSENT,
  ): SideValue {
    return chosen(ask(part, label, first, second), first, second, old)
  }

  // Registers the question under `part`, by which its pick is found, and returns that pick, or
  // undefined while there is none.
  function ask(part: string, label: string, first: SideValue, second: SideValue) {
    const sides = shownSides(dataAt(first), dataAt(second))
    return clashes.add([part], { label, sides, prose: false })
  }

  /** Of both, the words: a value that isn't in words, or was no text before, is ours. */
  function chosen(
    pick: MergePick | undefined,
    first: SideValue,
    second: SideValue,
    old: SideValue,
  ): SideValue {
    // `first` and `second` are in an order that is the same on every machine, so only `clashes`
    // knows which of them is ours. Passing them the other way round yields theirs.
    const ours = clashes.ours(first, second)
    const theirs = clashes.ours(second, first)
    const texts = [dataAt(old), dataAt(ours), dataAt(theirs)]
    if (pick === 'both' && texts.every((text) => typeof text === 'string'))
      return { value: joinProse(...(texts as Sides)).value, node: null }
    return pick === 'theirs' ? theirs : ours
  }

  /** Key by key. Of a record, all that has to be chosen is one question, and whoever is picked signs it. */
  function mergeMap(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
    label?: string,
  ): YamlValue {
    // True where the second side signed last, false for the first and null where that can't
    // decide. All signed keys then come from that one side, never a mixture.
    const isLast = signedLast(dataAt(old), first.value as Mapping, second.value as Mapping)
    const merged = new Map<string, SideValue>()
    const open: string[] = []
    // A key that only the old has isn't visited, since both sides took it out.
    for (const key of new Set([...keysOf(first), ...keysOf(second)])) {
      const sides = [at(old, key), at(first, key), at(second, key)] as const
      const inside = path ? `${path}.${key}` : key
      const isSigned = isLast !== null && SIGNED.includes(key)
      const value =
        isSigned || key === STATUS_BY ? sides[isLast ? 2 : 1] : joined(...sides, inside, label)
      // In a record the open key is stored as ABSENT for now. That keeps its position, as setting
      // a Map key again doesn't move it.
      if (value === undefined && label) open.push(key)
      merged.set(
        key,
        value ?? (label ? ABSENT : clash(inside, inside, sides[1], sides[2], sides[0])),
      )
    }
    const isApart = (key: string) => !open.includes(key) && !same(at(first, key), at(second, key))
    // Anchor and quote belong together: once one is open, the other joins the question if it
    // differs, so that both come from the same side.
    if (PLACE.some((key) => open.includes(key))) open.push(...PLACE.filter(isApart))
    if (label && open.length > 0) {
      const pick = ask(path, label, only(first, open), only(second, open))
      // Words of two places are no quote.
      const whole = open.includes('anchor') ? [...PLACE, ...SIGNED] : SIGNED
      for (const key of [...open, ...SIGNED]) {
        // Without an old, `chosen` can't join texts, so a pick of both leaves these keys as ours.
        // If just the quotes differ, the anchor isn't open and the quotes may still be joined.
        const was = whole.includes(key) ? ABSENT : at(old, key)
        merged.set(key, chosen(pick, at(first, key), at(second, key), was))
      }
    }
    // STATUS_BY was filled in provisionally above. It has to come from the side whose status was
    // kept, which is known only after the picks; with equal statuses that is the first.
    const isFirst = same(merged.get('status') ?? ABSENT, at(first, 'status'))
    if (merged.has(STATUS_BY)) merged.set(STATUS_BY, at(isFirst ? first : second, STATUS_BY))
    const entries = [...merged].filter((entry): entry is [string, YamlValue] => entry[1] !== ABSENT)
    return { value: dataOf(entries), node: mapLike(first, second, entries) }
  }

  function mergeItems(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
  ): YamlValue {
    const [olds, firsts, seconds] = [itemsById(old), itemsById(first), itemsById(second)]
    const merged: YamlValue[] = []
    // The order includes ids from the old as well; one that was deleted comes back ABSENT and is
    // skipped.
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
    const isOfRuns = ran !== null && path === 'outputs'
    const changed = isOfRuns ? undefined : changedByOne(old, first, second)
    if (changed) return changed
    const part = `${path}[${id}]`
    // The label describes our item, or theirs if we deleted it.
    const ours = clashes.ours<SideValue>(first, second)
    const item = ours === ABSENT ? clashes.ours<SideValue>(second, first) : ours
    const label = itemLabel(path, id, dataAt(item))
    if (first !== ABSENT && second !== ABSENT) return mergeMap(old, first, second, part, label)
    // An output that only one side has stays or goes with the run that counts.
    if (isOfRuns) return ran ? second : first
    // Whoever worked on a code may have tagged with it, in files that this merge doesn't see.
    if (CODE_ID.test(id) || DIMENSION_ID.test(id)) return first === ABSENT ? second : first
    // What is left is an item that one side deleted and the other changed.
    return clash(part, label, first, second)
  }

  /** Names, ids and the like: what either added is there, what either took out is gone. */
  function mergeTexts(
    old: SideValue,
    first: YamlValue,
    second: YamlValue,
    path: string,
    label = path,
  ): YamlValue {
    const textsOf = (side: SideValue) => entriesOf(side).map(({ value }) => value as string)
    const [olds, firsts, seconds] = [textsOf(old), textsOf(first), textsOf(second)]
    const joined = joinLists(olds, firsts, seconds, (text) => text)
    // If one general tag allows either a or b, sides [x, a] and [x, b] join to [x, a, b], and a
    // and b are at odds. Picking the first side leaves [x, a]; x isn't part of the question.
    const odd = atOdds(clashes.onlyOne, joined, firsts, seconds)
    const sides = [firsts, seconds].map((tags) => ({
      value: tags.flatMap((tag) => odd.get(tag) ?? []).join(', '),
      node: null,
    })) as [YamlValue, YamlValue]
    // `clash` gets no old here, so it joins nothing and returns one of the two objects it was
    // given. Identity therefore tells which was picked.
    const isSecond = odd.size > 0 && clash(path, label, ...sides) === sides[1]
    const picked = isSecond ? seconds : firsts
    const value = joined.filter((tag) => !odd.has(tag) || picked.includes(tag))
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
    // Merges a speaker's name once for the whole list: the old name against what each side made of
    // it. `isChosen` tells that the sides disagreed and a clash was registered.
    const nameOf = (speaker: unknown, ...names: [unknown, unknown]) => {
      const [was, one, other] = [speaker, ...names].map((value) => ({ value, node: null }))
      const part = `${path}.speaker[${speaker}]`
      const label = `Name of ${speaker ?? 'nobody'}`
      const name = joined(was!, one!, other!, part)
      return {
        name: dataAt(name ?? clash(part, label, one!, other!)),
        isChosen: name === undefined,
      }
    }
    const lists = [entriesOf(old), entriesOf(first), entriesOf(second)] as const
    // Names are settled before lines are compared, so a renamed speaker doesn't make each of their
    // lines a change; `settled.named` then puts the name on the merged lines.
    const settled = withNamesSettled(lists, nameOf)
    const parts = areTimed(lists) ? lineByLine(settled.lists) : recordByRecord(settled.lists)
    const merged: YamlValue[] = []
    for (const part of parts)
      for (const line of mergeStretch(part, path, merged.length)) merged.push(settled.named(line))
    return { value: merged.map(({ value }) => value), node: listLike(first, second, merged) }
  }

  // Splits the lists at records whose text both sides share. A shared record goes out as three
  // equal lists, which `mergeStretch` returns at once, after the stretch that precedes it.
  function recordByRecord([old, first, second]: Lists): Lists[] {
    const known = new Map([...first, ...old].map((record) => [dataText(record), record]))
    const sides = [first.map(dataText), second.map(dataText)] as const
    return stretches(isKnown ? old.map(dataText) : null, ...sides).flatMap((each) => {
      const before = each.before.map((record) => known.get(record)!)
      const part = [before, first.slice(...each.ours), second.slice(...each.theirs)] as const
      const shared = each.shared === null ? [] : [first[each.shared]!]
      return [...lineByLine(part), [shared, shared, shared]]
    })
  }

  // `place` is the number of records merged before this stretch, and serves the label. A stretch
  // that one side emptied counts as ABSENT in the question.
  function mergeStretch([old, first, second]: Lists, path: string, place: number): YamlValue[] {
    const [was, one, other] = [old, first, second].map((records) => records.map(dataText).join())
    if (one === other || other === was) return first
    if (one === was) return second
    const label = recordsLabel(path, place, clashes.ours(first, second).length)
    // With one line on each side, the fields merge separately: a change to the text and another to
    // the time can both stay.
    if (isOneLine([old, first, second]))
      return [mergeMap(old[0]!, first[0]!, second[0]!, `${path}[${was}]`, label)]
    const sides = [first, second].map((records) =>
      records.length > 0 ? { value: records.map(({ value }) => value), node: null } : ABSENT,
    ) as [SideValue, SideValue]
    return clash(path, label, ...sides) === sides[1] ? second : first
  }

  return mergeValue
}
