import { lcs, mostAlike, type Pair } from './join/lcs'

/** `from` to `to` in the old text becomes `start` to `end` of the new one. */
export interface TextChange {
  from: number
  to: number
  start: number
  end: number
}

const LINES = /[^\n]*\n|[^\n]+$/g
/**
 * Blanks and line breaks one by one: what was typed last is there again when somebody goes on behind it,
 * or adds lines below.
 */
const WORDS = /\s|\S+/g

/**
 * What makes one text the other, each changed word by itself: a caret between two of them stays
 * where it is.
 */
export function textChanges(before: string, after: string): TextChange[] {
  const whole = changedPart(before, after)
  if (!whole) return []
  return within(whole, before, after, LINES)
    .flatMap((lines) => lineByLine(lines, before, after))
    .flatMap((line) => within(line, before, after, WORDS))
    .map((words) => withoutEnds(words, before, after))
    .reduce<TextChange[]>(withAddition, [])
}

/** What is added at one place is one change. */
function withAddition(changes: TextChange[], { from, to, start, end }: TextChange): TextChange[] {
  const last = changes.at(-1)
  if (last?.from === to && last.end === start) last.end = end
  else changes.push({ from, to, start, end })
  return changes
}

/** Who ends the word that is just being typed adds to it: the caret stays before that. */
function withoutEnds(change: TextChange, before: string, after: string): TextChange {
  let { from, to, start, end } = change
  for (; from < to && start < end && before[from] === after[start]; from++) start++
  for (; from < to && start < end && before[to - 1] === after[end - 1]; to--) end--
  return { from, to, start, end }
}

/** What some of its words or lines became, without those that stayed. */
function within(change: TextChange, before: string, after: string, unit: RegExp): TextChange[] {
  const [old, now] = unitsOf(change, before, after, unit)
  const ends = lcs(old, now).flatMap(([a, b]): Pair[] => [
    [a, b],
    [a + 1, b + 1],
  ])
  // Each second part is one that stayed.
  return partsOf(change, old, now, ends).filter((part, n) => n % 2 === 0 && !isEmpty(part))
}

/** Beyond so many pairs, changed lines are compared as one. */
const MOST_PAIRS = 2500

/**
 * Some changed lines, each with what became of it: else its words are found again in a line beside it, and
 * the caret that stood before them goes there.
 */
function lineByLine(change: TextChange, before: string, after: string): TextChange[] {
  const [old, now] = unitsOf(change, before, after, LINES)
  if (old.length * now.length > MOST_PAIRS) return [change]
  const [words, others] = [old, now].map((lines) =>
    lines.map((line) => new Set(line.match(/[\p{L}\p{N}]+/gu))),
  ) as [Set<string>[], Set<string>[]]
  const shared = (a: number, b: number) => [...words[a]!].filter((word) => others[b]!.has(word))
  // Empty lines go with the one above.
  const below = (lines: Set<string>[], line: number) => {
    const next = lines.findIndex(({ size }, at) => at > line && size > 0)
    return next < 0 ? lines.length : next
  }
  const ends = mostAlike(old.length, now.length, (a, b) => shared(a, b).length).flatMap(
    ([a, b]): Pair[] => [
      [a, b],
      [below(words, a), below(others, b)],
    ],
  )
  return partsOf(change, old, now, ends).filter((part) => !isEmpty(part))
}

const isEmpty = ({ from, to, start, end }: TextChange): boolean => from === to && start === end

const unitsOf = (
  { from, to, start, end }: TextChange,
  before: string,
  after: string,
  unit: RegExp,
) =>
  [before.slice(from, to).match(unit) ?? [], after.slice(start, end).match(unit) ?? []] as [
    string[],
    string[],
  ]

/** A change cut in front of these places in its old and new words, in their order. */
function partsOf({ from, start }: TextChange, old: string[], now: string[], ends: Pair[]) {
  let [atOld, atNow, inOld, inNow] = [from, start, 0, 0]
  return [...ends, [old.length, now.length] as const].map(([toOld, toNow]): TextChange => {
    const part = { from: atOld, to: atOld, start: atNow, end: atNow }
    while (inOld < toOld) part.to += old[inOld++]!.length
    while (inNow < toNow) part.end += now[inNow++]!.length
    ;[atOld, atNow] = [part.to, part.end]
    return part
  })
}

/** How many signs both texts begin with. */
export function commonStart(one: string, other: string): number {
  const shorter = Math.min(one.length, other.length)
  let same = 0
  while (same < shorter && one.charCodeAt(same) === other.charCodeAt(same)) same++
  return same
}

/** How many both end with, behind the first `from`. */
export function commonEnd(one: string, other: string, from: number): number {
  const most = Math.min(one.length, other.length) - from
  let same = 0
  while (
    same < most &&
    one.charCodeAt(one.length - 1 - same) === other.charCodeAt(other.length - 1 - same)
  )
    same++
  return same
}

/** The lines between those that both texts begin and end with. */
function changedPart(before: string, after: string): TextChange | null {
  if (before === after) return null
  const from = before.slice(0, commonStart(before, after)).lastIndexOf('\n') + 1
  const same = commonEnd(before, after, from)
  const [to, end] = [before.length - same, after.length - same]
  const isLine = (text: string, at: number) => at === from || text[at - 1] === '\n'
  const next = isLine(before, to) && isLine(after, end) ? to : before.indexOf('\n', to) + 1
  const more = (next || before.length) - to
  return { from, to: to + more, start: from, end: end + more }
}
