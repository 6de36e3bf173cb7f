import { lcs } from '../../base/join/lcs'
import { isMapping, sameData } from '../../base/mapping'
import { readYaml, writeYaml } from '../../base/yaml'
import { splitSummary } from '../../records/files/front-matter'
import { idOf, isItemList } from './lists'
import { mergeKind } from './merge-kind'
import { type HeldText, Pasts } from './pasts'

/**
 * What two sides started from, by what is known of them; null when nothing is. These are the
 * rules, for each record of a file:
 * - One that a side lacks was deleted there only if that side is known to have had it.
 * - One that a side has as the other had it before is an earlier version, and the later one
 *   holds; unless that side is known to have had the later one too: then somebody went back.
 * So what both have or had was there at the start, and all else is new.
 */
export function knownStart(
  file: string,
  held: readonly HeldText[],
  ours: string,
  theirs: string,
): string | null {
  const pasts = new Pasts(held, theirs)
  const sides = [ours, theirs].map((text) => ({ text, past: pasts.of(text) }))
  const isYaml = mergeKind(file) === 'yaml'
  const lines = sides.map(({ text }) => linesIn(text))
  const isStart = ({ text }: HeldText, place: number) =>
    (text !== theirs || sides[0]!.past.has(place)) &&
    // What holds every line of a text took none away from it.
    sides.every(({ past }, side) => past.has(place) || (!isYaml && holdsAll(lines[side]!, text)))
  const known = held.filter(isStart)
  const common = isYaml ? known.at(-1) : closest(known, lines)
  const texts = held.map(({ text }, place) => ({ text, past: pasts.at(place) }))
  if (isYaml) return startOfRecords(texts, sides, common?.text ?? null)
  if (common) return common.text
  const fronts = [...texts, ...sides].some(({ text }) => splitSummary(text).front !== null)
  return fronts ? startOfParts(texts, sides) : startOfLines(texts, sides)
}

const linesIn = (text: string) => new Set(text.split('\n').map((line) => line.trimEnd()))

/** The text with most lines that are still there, the latest of several. */
function closest(held: readonly HeldText[], lines: readonly ReadonlySet<string>[]) {
  let [most, found]: [number, HeldText | undefined] = [0, undefined]
  for (const each of held) {
    const left = [...linesIn(each.text)].filter((line) => lines.some((side) => side.has(line)))
    if (left.length >= most) [most, found] = [left.length, each]
  }
  return found
}

const holdsAll = (lines: ReadonlySet<string>, text: string): boolean =>
  [...linesIn(text)].every((line) => !line || lines.has(line))

interface Text {
  text: string
  /** The places of the texts that whoever made it had, itself among them. */
  past: ReadonlySet<number>
}

/** Front matter is records, and the rest lines. */
function startOfParts(texts: readonly Text[], sides: readonly Text[]): string | null {
  const part = (of: (text: string) => string) =>
    [texts, sides].map((all) => all.map((each) => ({ ...each, text: of(each.text) }))) as [
      Text[],
      Text[],
    ]
  const front = startOfRecords(...part((text) => splitSummary(text).front ?? ''), null)
  const body = startOfLines(...part((text) => splitSummary(text).body))
  if (front === null) return body
  return `---\n${front}---\n${body ?? ''}`
}

/** Each record as the latest of the texts had it that both sides had, or hold in this. */
function startOfRecords(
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

/** Of the text that one side had and that is the closest to the other, the lines that this still has. */
function startOfLines(texts: readonly Text[], sides: readonly Text[]): string | null {
  let best: { shared: number; lines: string[]; other: string[] } | null = null
  for (const [side, { past }] of sides.entries()) {
    const other = sides[1 - side]!.text.split('\n')
    const there = new Set(other)
    for (const place of past) {
      const lines = texts[place]!.text.split('\n')
      const shared = lines.filter((line) => line.trim() && there.has(line)).length
      if (shared >= (best?.shared ?? 1)) best = { shared, lines, other }
    }
  }
  return (
    best &&
    lcs(best.lines, best.other)
      .map(([at]) => best.lines[at])
      .join('\n')
  )
}
