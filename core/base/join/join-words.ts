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
  if (isSentenceOfBoth(old, mine, yours)) return null
  const joined: string[] = []
  let at = 0
  while (mine.length > 0 || yours.length > 0) {
    const [first, other] = isFirst(mine[0], yours[0]) ? [mine, yours] : [yours, mine]
    let change = first.shift()!
    const next = other[0]
    if (next && meets(change, next)) {
      if (isSame(change, next)) other.shift()
      else {
        const order = inOrder(old, change, next)
        if (!order) return null
        ;[change, other[0]] = order
      }
    }
    joined.push(...old.slice(at, change.from), ...change.words)
    at = change.to
  }
  return [...joined, ...old.slice(at)].join('')
}

/**
 * Whether both changed words within one sentence. “Not easy” and “hard” are no “not hard”: joined, it
 * would say what neither did. Who only goes on before or behind it leaves it as it is.
 */
function isSentenceOfBoth(
  old: readonly string[],
  mine: readonly Change[],
  yours: readonly Change[],
): boolean {
  let count = 0
  const sentences = old.map((_, at) => (isBetween(old, at) ? ++count : count))
  const changedIn = (changes: readonly Change[], others: readonly Change[]) =>
    changes
      .filter((change) => !others.some((other) => isSame(change, other)))
      .flatMap((change) => {
        if (isAddition(change)) return isBetween(old, change.from) ? [] : sentences[change.from]!
        return goesOn(old, change) ? [] : sentences.slice(change.from, change.to)
      })
  const changed = new Set(changedIn(mine, yours))
  return (
    changedIn(yours, mine).some((sentence) => changed.has(sentence)) ||
    isAddedTo(old, mine, yours) ||
    isAddedTo(old, yours, mine)
  )
}

/** Whether some words go on with one that the others changed: “most” before “people”, now “nobody”. */
const isAddedTo = (old: readonly string[], added: readonly Change[], changes: readonly Change[]) =>
  added
    .filter((each) => isAddition(each) && placeIn(old, each) === 'words')
    .some(({ from, words }) =>
      changes.some(
        (change) =>
          !isAddition(change) &&
          ((change.from === from && !isFinished(words)) ||
            (change.to === from && !isFinished(old.slice(0, from)) && !ENDS.test(words[0]!))),
      ),
    )

/** Whether a place lies between two sentences, or at an end of a line. */
function isBetween(old: readonly string[], at: number): boolean {
  const before = old.slice(Math.max(0, at - 2), at).findLast((word) => word.trim()) ?? ''
  const next = old[at]?.trim() ? old[at] : old[at + 1]
  const isLineEnd = [old[at - 1], old[at]].some((blank) => blank === undefined || /\n/.test(blank))
  return isLineEnd || ENDS.test(before) || MARKER.test(before) || NOTE.test(next ?? '')
}

/** Whether a change only adds to a sentence, behind its last word or before its first. */
function goesOn(old: readonly string[], { from, to, words }: Change): boolean {
  const [was, now] = [old.slice(from, to), words].map((each) => each.join('').toLowerCase())
  return (
    (isBetween(old, to) && now!.startsWith(was!.replace(ENDS, ''))) ||
    (isBetween(old, from) && now!.endsWith(was!))
  )
}

/** Words, comments and the blanks between them, each by itself. */
const wordsOf = (text: string): string[] => text.match(/<!--.*?-->|\s+|\S+/gs) ?? []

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
      changes.push(
        settled(old, goingOn(old, { from: atOld, to: inOld, words: now.slice(atNow, inNow) })),
      )
    ;[atOld, atNow] = [inOld + 1, inNow + 1]
  }
  const size = ({ from, to, words }: Change) => Math.max(sizeOf(old.slice(from, to)), sizeOf(words))
  const whole: Change[] = []
  for (let change of changes) {
    for (let last = whole.at(-1); last; last = whole.at(-1)) {
      const between = old.slice(last.to, change.from)
      if (sizeOf(between) > Math.min(size(last), size(change))) break
      if ([last, change].some((each) => isOwnSentence(old, each))) break
      // Words behind a new line break go on in that line.
      if (!['words', 'below'].includes(placeIn(old, last)) || placeIn(old, change) !== 'words')
        break
      const words = [...last.words, ...between, ...change.words]
      change = { from: last.from, to: change.to, words }
      whole.pop()
    }
    whole.push(change)
  }
  return whole
}

/** Whether it stands between others, or behind the end that it gives to one. */
const isOwnSentence = (old: readonly string[], change: Change): boolean =>
  isAddition(change) &&
  isFinished(change.words) &&
  (isBetween(old, change.from) || /^[.!?]+$/.test(change.words[0]!))

/** Words added around a blank stand behind it, whoever added them. */
function settled(old: readonly string[], change: Change): Change {
  const { from, to, words } = change
  const [first = '', ...others] = words
  const isMoved = from === to && first === old[to] && /^[^\S\n]+$/.test(first)
  return isMoved ? { from: from + 1, to: to + 1, words: [...others, first] } : change
}

/** Who ends another's sentence and writes more has only added to it. */
function goingOn(old: readonly string[], change: Change): Change {
  const { from, to, words } = change
  const [was, now] = [old[from], words[0]]
  const isEnded = to === from + 1 && now !== was && now?.replace(/[.!?]+$/, '') === was
  return isEnded ? { from: to, to, words: [now!.slice(was!.length), ...words.slice(1)] } : change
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

/** Of a heading, a quote or an item of a list. */
const MARKER = /^(?:[-*+]|#+|>+|\d+[.)])$/

/** What nobody reads, such as a question's ID. */
const NOTE = /^\s*<!--(?:(?!-->).)*-->\s*$/s

const PLACES = ['above', 'words', 'note', 'below'] as const

/** Where in its line a change stands: an addition can be lines of its own. */
function placeIn(old: readonly string[], change: Change): (typeof PLACES)[number] {
  if (!isAddition(change)) return 'words'
  const text = change.words.join('')
  if (NOTE.test(text)) return 'note'
  if (/^[ \t]*\n/.test(text)) return 'below'
  const isStart = change.from === 0 || old[change.from - 1]!.endsWith('\n')
  return isStart && text.endsWith('\n') ? 'above' : 'words'
}

/** How two additions to one place stand there together; null when they can't. */
function inOrder(old: readonly string[], one: Change, other: Change): [Change, Change] | null {
  if (!isAddition(one) || !isAddition(other)) return null
  const [first, second] = [placeIn(old, one), placeIn(old, other)]
  if (first !== second)
    return PLACES.indexOf(first) < PLACES.indexOf(second) ? [one, other] : [other, one]
  if (first === 'note' || isAlike(one.words.join(''), other.words.join(''))) return null
  if (first !== 'words') return [one, other]
  // Each adds sentences of their own; within one sentence it would be nobody's, unless one ends it.
  if (!isFinished(old.slice(0, one.from))) {
    const [isEnd, isOtherEnd] = [one, other].map(({ words }) => /^[.!?]+$/.test(words[0]!))
    if (isEnd === isOtherEnd) return null
    const [writing, ending] = isEnd ? [other, one] : [one, other]
    const isEnded = isFinished(writing.words)
    return [writing, isEnded ? { ...ending, words: ending.words.slice(1) } : ending]
  }
  // Whoever still writes goes on behind the other.
  if (isFinished(one.words)) return [one, other]
  return isFinished(other.words) ? [other, one] : null
}

/** Whether some words end with a sentence; none do. */
const isFinished = (words: readonly string[]): boolean =>
  ENDS.test(words.findLast((word) => word.trim()) ?? '.')

/** Whether two additions are versions of one, such as a paragraph that came by two ways. */
export function isAlike(a: string, b: string): boolean {
  const [one, other] = [a, b].map((text) => text.split(/\s+/).filter(Boolean)) as [
    string[],
    string[],
  ]
  return 2 * lcs(one, other).length > Math.min(one.length, other.length)
}
