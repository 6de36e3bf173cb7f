import { lcs } from './lcs'

/** What one side made of the words from one place up to another. */
interface Change {
  from: number
  to: number
  words: string[]
}

/**
 * One text from what two people made of it, word by word. Sentences that both add at one place
 * stand there one after the other, ours first. Null when both changed the same words.
 */
export function joinWords(before: string, ours: string, theirs: string): string | null {
  const old = wordsOf(before)
  const mine = changesTo(old, wordsOf(ours))
  const yours = changesTo(old, wordsOf(theirs))
  const joined: string[] = []
  let at = 0
  while (mine.length > 0 || yours.length > 0) {
    const [first, other] = isFirst(mine[0], yours[0]) ? [mine, yours] : [yours, mine]
    const change = first.shift()!
    const next = other[0]
    if (next && meets(change, next)) {
      if (isSame(change, next)) other.shift()
      else if (!areSentences(old, change, next)) return null
    }
    joined.push(...old.slice(at, change.from), ...change.words)
    at = change.to
  }
  return [...joined, ...old.slice(at)].join('')
}

/** Words and the blanks between them, each by itself. */
const wordsOf = (text: string): string[] => text.match(/\s+|\S+/g) ?? []

const sizeOf = (words: readonly string[]) => words.reduce((sum, { length }) => sum + length, 0)

/**
 * Where two changes have less between them than they change themselves, they are one: a sentence
 * written anew shares its "the" and "of" with the old one, and nothing may be put between those.
 */
function changesTo(old: readonly string[], now: readonly string[]): Change[] {
  const changes: Change[] = []
  let [atOld, atNow] = [0, 0]
  for (const [inOld, inNow] of [...lcs(old, now), [old.length, now.length] as const]) {
    if (inOld > atOld || inNow > atNow)
      changes.push({ from: atOld, to: inOld, words: now.slice(atNow, inNow) })
    ;[atOld, atNow] = [inOld + 1, inNow + 1]
  }
  const size = ({ from, to, words }: Change) => Math.max(sizeOf(old.slice(from, to)), sizeOf(words))
  const whole: Change[] = []
  for (let change of changes) {
    for (let last = whole.at(-1); last; last = whole.at(-1)) {
      const between = old.slice(last.to, change.from)
      if (sizeOf(between) > Math.min(size(last), size(change))) break
      const words = [...last.words, ...between, ...change.words]
      change = { from: last.from, to: change.to, words }
      whole.pop()
    }
    whole.push(change)
  }
  return whole
}

const isAddition = ({ from, to }: Change) => from === to

/** An addition goes before what was changed from there on. */
function isFirst(mine: Change | undefined, yours: Change | undefined): boolean {
  if (!mine || !yours) return mine !== undefined
  if (mine.from !== yours.from) return mine.from < yours.from
  return isAddition(mine) || !isAddition(yours)
}

/** Whether both changed the same words, or added to the same place. */
const meets = (change: Change, next: Change): boolean =>
  next.from < change.to || (next.from === change.from && isAddition(change) && isAddition(next))

const isSame = (a: Change, b: Change): boolean =>
  a.from === b.from && a.to === b.to && a.words.join('') === b.words.join('')

const ENDS = /[.!?…:][*_"'”’»)\]]*$/

/** Whether both only add, each sentences of their own; within one sentence it would be nobody's. */
function areSentences(old: readonly string[], ...changes: Change[]): boolean {
  const end = (words: readonly string[]) => words.findLast((word) => word.trim())
  const before = end(old.slice(0, changes[0]!.from))
  const texts = changes.map(({ words }) => words.join(''))
  return (
    changes.every((change) => isAddition(change) && ENDS.test(end(change.words) ?? '')) &&
    (before === undefined || ENDS.test(before)) &&
    !isAlike(texts[0]!, texts[1]!)
  )
}

/** Whether two additions are versions of one, such as a paragraph that came by two ways. */
export function isAlike(a: string, b: string): boolean {
  const [one, other] = [a, b].map((text) => text.split(/\s+/).filter(Boolean)) as [
    string[],
    string[],
  ]
  return 2 * lcs(one, other).length > Math.min(one.length, other.length)
}
