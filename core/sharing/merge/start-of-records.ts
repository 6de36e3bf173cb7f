import { isMapping, sameData } from '../../base/mapping'
import { readYaml, writeYaml } from '../../base/yaml'
import { idOf, isItemList } from './lists'

export interface Text {
  text: string
  /** The places of the texts that whoever made it had, itself among them. */
  past: ReadonlySet<number>
}

/** Each record as the latest of the texts had it that both sides had, or hold in this. */
export function startOfRecords(
  texts: readonly Text[],
  sides: readonly Text[],
  common: string | null,
): string | null {
  const [ours, theirs] = sides.map(({ text }) => recordsIn(text))
  if (!ours || !theirs) return common
  const before = common === null ? null : recordsIn(common)
  // In the order of the start, so that whoever moved something can be told.
  const keys = new Set([...(before?.keys() ?? []), ...ours.keys(), ...theirs.keys()])
  const then = texts.map(({ text }, place) =>
    sides.some(({ past }) => past.has(place)) ? recordsIn(text) : null,
  )
  const start = new Map<string, unknown>()
  for (const key of keys) {
    const now = [ours.get(key), theirs.get(key)]
    const isKnown = (was: unknown, place: number) =>
      now.every((value, side) => sides[side]!.past.has(place) || sameData(value, was))
    start.set(key, sameData(now[0], now[1]) ? now[0] : latestOf(key, texts, then, isKnown))
  }
  const isCommon =
    before &&
    [...start].every(
      ([key, was]) => sameData(ours.get(key), theirs.get(key)) || sameData(before.get(key), was),
    )
  return isCommon ? common : writeRecords(start)
}

/** Of two texts that were written apart, the one has it later that had it as the other does, or alone. */
function latestOf(
  key: string,
  texts: readonly Text[],
  then: readonly (ReadonlyMap<string, unknown> | null)[],
  isKnown: (was: unknown, place: number) => boolean,
): unknown {
  const had = (place: number, isIt: (was: unknown) => boolean) =>
    [...texts[place]!.past].some(
      (each) => each !== place && then[each] && isIt(then[each].get(key)),
    )
  let latest: number | null = null
  for (const [place, records] of [...then.entries()].reverse()) {
    const was = records?.get(key)
    if (!records || !isKnown(was, place)) continue
    if (latest === null) latest = place
    else if (!texts[latest]!.past.has(place)) {
      const found = then[latest]!.get(key)
      const isLater =
        found === undefined
          ? !had(latest, (each) => each !== undefined)
          : had(place, (each) => sameData(each, found))
      if (was !== undefined && !sameData(was, found) && isLater) latest = place
    }
  }
  return latest === null ? undefined : then[latest]!.get(key)
}

/** By key and, in lists of records with ids, by id; null for what doesn't parse or isn't such. */
export function recordsIn(text: string): Map<string, unknown> | null {
  const data = readYaml(text) ?? {}
  if (!isMapping(data)) return null
  const records = new Map<string, unknown>()
  for (const [key, value] of Object.entries(data))
    if (Array.isArray(value) && isItemList(value))
      for (const item of value) records.set(`${key}\0${idOf(item)}`, item)
    else records.set(key, value)
  return records
}

function writeRecords(records: ReadonlyMap<string, unknown>): string {
  const data = new Map<string, unknown>()
  for (const [name, value] of records) {
    if (value === undefined) continue
    const [key, id] = name.split('\0') as [string, string | undefined]
    if (id === undefined) data.set(key, value)
    else data.set(key, [...((data.get(key) as unknown[]) ?? []), value])
  }
  return writeYaml(Object.fromEntries(data))
}
