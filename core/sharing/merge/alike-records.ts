import { isDeepStrictEqual } from 'node:util'
import { matchLines } from '../../base/join/lcs'
import { isMapping, type Mapping } from '../../base/yaml'
import { dataText, type YamlValue } from './yaml-values'

/** Records without ids, as both began with them and as either has them. */
export type Lists = [old: YamlValue[], first: YamlValue[], second: YamlValue[]]

const wordsOf = (record: YamlValue): string =>
  isMapping(record.value) && typeof record.value.text === 'string'
    ? record.value.text
    : dataText(record)

/**
 * Smaller stretches of such records: one who names the speakers of a transcript changes every line,
 * and its words tell which is which. Between those, as many as before are taken one by one.
 */
export function linedUp(...lists: Lists): Lists[] {
  const [old, first, second] = lists
  const words = lists.map((list) => list.map(wordsOf)) as [string[], string[], string[]]
  const [inFirst, inSecond] = [
    new Map(matchLines(words[0], words[1])),
    new Map(matchLines(words[0], words[2])),
  ]
  const found: Lists[] = []
  let from = [0, 0, 0]
  const addUntil = (...to: number[]) => {
    const part = lists.map((list, side) => list.slice(from[side], to[side])) as Lists
    if (part.every((list) => list.length === part[0].length))
      for (const at of part[0].keys()) found.push(part.map((list) => [list[at]!]) as Lists)
    else found.push(part)
  }
  for (const place of old.keys()) {
    const [one, other] = [inFirst.get(place), inSecond.get(place)]
    if (one === undefined || other === undefined) continue
    addUntil(place, one, other)
    found.push([[old[place]!], [first[one]!], [second[other]!]])
    from = [place + 1, one + 1, other + 1]
  }
  addUntil(old.length, first.length, second.length)
  return found
}

/**
 * What one side made of some lines, once the other has named their speakers and done nothing else;
 * null where that isn't so.
 */
export function withNames(
  old: YamlValue[],
  named: YamlValue[],
  other: YamlValue[],
): YamlValue[] | null {
  if (old.length !== named.length) return null
  const names = new Map<unknown, unknown>()
  for (const [place, { value }] of old.entries()) {
    const [was, now] = [value, named[place]!.value] as [Mapping, Mapping]
    if (!isDeepStrictEqual({ ...was, speaker: null }, { ...now, speaker: null })) return null
    if (names.has(was.speaker) && names.get(was.speaker) !== now.speaker) return null
    names.set(was.speaker, now.speaker)
  }
  const isKnown = ({ value }: YamlValue) => names.has((value as Mapping).speaker)
  if (!other.every(isKnown)) return null
  return other.map(({ value }) => {
    const record = value as Mapping
    return { value: { ...record, speaker: names.get(record.speaker) }, node: null }
  })
}

/** Whether one record became two versions of it: with another time and other words, it's another. */
export function isOneRecord(...lists: Lists): boolean {
  if (lists.some((list) => list.length !== 1)) return false
  const [old, first, second] = lists.map(([record]) => record!.value as Mapping)
  const isOld = ({ start, text }: Mapping) => start === old!.start || text === old!.text
  return isOld(first!) && isOld(second!)
}
