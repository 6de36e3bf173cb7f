import { lcs } from './join/lcs'

/** `from` to `to` in the old text becomes `start` to `end` of the new one. */
export interface TextChange {
  from: number
  to: number
  start: number
  end: number
}

const LINES = /[^\n]*\n|[^\n]+$/g
/** Line breaks by themselves: a blank typed last is there again when somebody adds lines below it. */
const WORDS = /\n|[^\S\n]+|\S+/g

/**
 * What makes one text the other, each changed word by itself: a caret between two of them stays
 * where it is.
 */
export function textChanges(before: string, after: string): TextChange[] {
  const whole = changedPart(before, after)
  if (!whole) return []
  return within(whole, before, after, LINES)
    .flatMap((lines) => within(lines, before, after, WORDS))
    .map((words) => withoutEnds(words, before, after))
}

/** Who ends the word that is just being typed adds to it: the caret stays before that. */
function withoutEnds(change: TextChange, before: string, after: string): TextChange {
  let { from, to, start, end } = change
  for (; from < to && start < end && before[from] === after[start]; from++) start++
  for (; from < to && start < end && before[to - 1] === after[end - 1]; to--) end--
  return { from, to, start, end }
}

function within({ from, to, start, end }: TextChange, before: string, after: string, unit: RegExp) {
  const old: string[] = before.slice(from, to).match(unit) ?? []
  const now: string[] = after.slice(start, end).match(unit) ?? []
  const changes: TextChange[] = []
  let [atOld, atNow, inOld, inNow] = [from, start, 0, 0]
  const moveTo = (old_: number, now_: number) => {
    const change = { from: atOld, to: atOld, start: atNow, end: atNow }
    while (inOld < old_) change.to += old[inOld++]!.length
    while (inNow < now_) change.end += now[inNow++]!.length
    if (change.to > change.from || change.end > change.start) changes.push(change)
    ;[atOld, atNow] = [change.to, change.end]
  }
  for (const [a, b] of lcs(old, now)) {
    moveTo(a, b)
    const { length } = old[a]!
    ;[atOld, atNow, inOld, inNow] = [atOld + length, atNow + length, a + 1, b + 1]
  }
  moveTo(old.length, now.length)
  return changes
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
