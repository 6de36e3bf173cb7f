import { lcs } from '../../base/join/lcs'
import { splitSummary } from '../../records/files/front-matter'
import { mergeKind } from './merge-kind'
import { goesOn, type HeldText, Pasts } from './pasts'
import { startOfRecords, type Text } from './start-of-records'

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
  const holds = sides.map(({ text }) => holderOf(text))
  const shared = held.flatMap((_, place) =>
    sides.every(({ past }) => past.has(place)) ? place : [],
  )
  /** Who takes something back and puts it in again hasn't taken it out. */
  const isLatest = (text: HeldText) => {
    const place = held.indexOf(text)
    return !shared.some((later) => later > place && pasts.at(later).has(place))
  }
  const had = sides.map(({ text, past }) =>
    isYaml ? null : holderOf([text, ...[...past].map((place) => held[place]!.text)].join('\n')),
  )
  const isStart = ({ text }: HeldText, place: number) =>
    (text !== theirs || sides[0]!.past.has(place)) &&
    // Who had every line of a text knows what they took away from it.
    sides.every(({ past }, side) => past.has(place) || (had[side] && holdsAll(had[side], text)))
  const known = held.filter(isStart)
  const common = isYaml ? known.at(-1) : closest(known.filter(isLatest), holds)
  const texts = held.map(({ text }, place) => ({ text, past: pasts.at(place) }))
  if (isYaml) return startOfRecords(texts, sides, common?.text ?? null)
  if (common) return common.text
  const fronts = [...texts, ...sides].some(({ text }) => splitSummary(text).front !== null)
  return fronts ? startOfParts(texts, sides) : startOfLines(texts, sides)
}

const linesIn = (text: string) => new Set(text.split('\n').map((line) => line.trimEnd()))

type Holds = (line: string) => boolean

/** Tells which lines a text holds, be it with more words behind them. */
function holderOf(text: string): Holds {
  const lines = linesIn(text)
  const found = new Map<string, boolean>()
  return (line) => {
    if (lines.has(line)) return true
    const known = found.get(line) ?? [...lines].some((each) => goesOn(each, line))
    found.set(line, known)
    return known
  }
}

/** The text with most lines that are still there, the latest of several. */
function closest(held: readonly HeldText[], sides: readonly Holds[]) {
  let [most, found]: [number, HeldText | undefined] = [0, undefined]
  for (const each of held) {
    const left = [...linesIn(each.text)].filter((line) => sides.some((holds) => holds(line)))
    if (left.length >= most) [most, found] = [left.length, each]
  }
  return found
}

const holdsAll = (holds: Holds, text: string): boolean =>
  [...linesIn(text)].every((line) => !line || holds(line))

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

/**
 * Of the text that one side had and that is the closest to the other, the lines that this still has,
 * also those that it goes on with.
 */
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
  if (!best) return null
  const { lines, other } = best
  const [old, now] = [new Set(lines), new Set(other)]
  const changed = lines.filter((line) => !now.has(line))
  const begun = other.map((line) =>
    old.has(line) ? line : (changed.find((each) => goesOn(line, each)) ?? line),
  )
  return lcs(lines, begun)
    .map(([at]) => lines[at])
    .join('\n')
}
