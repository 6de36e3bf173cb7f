import type { ChangeDesc, Line, Text, Transaction } from '@codemirror/state'
import { idIn, lineWords, type NamedText, wordsFrom } from './line-ids-text'

/**
 * What names a line stands at its oldest words, and changes push it along: so it stays with them whatever is
 * typed around them, and wherever the line is split.
 */
export interface NamePlace {
  /** The same as long as the words are, also when they were gone for a while. */
  readonly key: symbol
  readonly at: number
  /** What the file has behind the line's words; empty until the app has given them an ID. */
  readonly end: string
}

/** The place that names each line: of lines that became one, the first has it. */
export function lineNames(places: readonly NamePlace[], doc: Text): Map<number, NamePlace> {
  const names = new Map<number, NamePlace>()
  for (const place of places) {
    if (!place.end) continue
    const { number } = doc.lineAt(place.at)
    const other = names.get(number)
    if (!other || place.at < other.at) names.set(number, place)
  }
  return names
}

/**
 * Where a place is after a step; null where its line went as a whole. A line whose words alone are gone
 * keeps it for the next ones, unless its mark goes too, or those words were only taken back.
 */
export function placeAfter(place: NamePlace, step: Transaction, isBack: boolean): NamePlace | null {
  const { changes, newDoc } = step
  const { doc } = step.startState
  const line = doc.lineAt(place.at)
  if (!changes.touchesRange(line.from, line.to))
    return { ...place, at: changes.mapPos(place.at, 1) }
  const isEmpty = !lineWords(line.text)
  let at: number | null = changes.mapPos(place.at, isEmpty ? -1 : 1)
  changes.iterChanges((from, to, start, end, inserted) => {
    const isTaken = from <= place.at && (isEmpty ? place.at <= to : place.at < to)
    if (from === to || !isTaken) return
    const [first, last] = [doc.lineAt(from), doc.lineAt(to)]
    const isFollowed = lineWords(last.text.slice(to - last.from)) !== ''
    if (first.number < line.number) {
      at = line.number === last.number && isFollowed ? end : null
      return
    }
    const isBegun = lineWords(first.text.slice(0, from - first.from)) !== ''
    const isTyped = lineWords(inserted.line(1).text) !== ''
    const isWhole = from === first.from && to === last.from
    if (isBegun || isTyped) at = start
    // What is left of its own words may stand further below. Another line's words have their own name.
    else if (isFollowed) at = first.number === last.number ? end : null
    else at = isEmpty || isWhole ? null : start
  })
  if (at === null || (isBack && !isEmpty && !lineWords(newDoc.lineAt(at).text))) return null
  return { ...place, at: atWords(newDoc, at) }
}

/** The next words in the line, else its first. */
export function atWords(doc: Text, at: number): number {
  const { from, text } = doc.lineAt(at)
  if (!lineWords(text)) return at
  const first = wordsFrom(text)
  const next = text.slice(at - from).search(/\S/)
  return next < 0 || at - from < first ? from + first : at + next
}

/** Whether a line with these words has this ID. */
export const isNameTaken = (
  places: readonly NamePlace[],
  end: string,
  words: string,
  doc: Text,
): boolean =>
  places.some(
    ({ at, end: other }) => idIn(other) === idIn(end) && doc.lineAt(at).text.includes(words),
  )

/** The places once others have said what stands behind each line. */
export function withEnds(
  known: readonly NamePlace[],
  ends: NamedText['ends'],
  doc: Text,
  isShared: boolean,
): readonly NamePlace[] {
  const taken = new Set(isShared ? [] : [...ends.values()].map(idIn))
  const byLine = new Map<number, NamePlace[]>()
  for (const place of known) {
    const { number } = doc.lineAt(place.at)
    byLine.set(number, [...(byLine.get(number) ?? []), place])
  }
  for (const line of ends.keys()) if (!byLine.has(line)) byLine.set(line, [])
  return [...byLine].flatMap(([number, here]) => {
    const { text, from } = doc.line(number)
    if (!lineWords(text)) return here.filter((place) => !taken.has(idIn(place.end)))
    const end = ends.get(number) ?? ''
    const inOrder = here.toSorted((a, b) => a.at - b.at)
    const home = end
      ? (inOrder.find((place) => place.end === end) ??
        inOrder.find((place) => place.end) ??
        inOrder[0] ?? { key: Symbol(), at: from + wordsFrom(text), end })
      : undefined
    if (home && here.length === 0) return [home]
    const at = home ? inOrder.indexOf(home) : inOrder.length
    return inOrder.map((place, n) => (n > at ? place : { ...place, end: n === at ? end : '' }))
  })
}

export function linesFrom(doc: Text, from: number, to: number): Line[] {
  const lines = [doc.lineAt(from)]
  while (lines.at(-1)!.to < to) lines.push(doc.line(lines.at(-1)!.number + 1))
  return lines
}

/** The lines of a text that changes take something from, or put something in. */
export function changedLines(doc: Text, changes: ChangeDesc): Line[] {
  const lines = new Map<number, Line>()
  changes.iterChangedRanges((from, to) => {
    for (const line of linesFrom(doc, from, to)) lines.set(line.number, line)
  })
  return [...lines.values()]
}
