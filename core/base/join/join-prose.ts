import { joinLines, type Settle, withoutRepeats } from './join-lines'
import { isAlike, joinWords } from './join-words'
import { lcs } from './lcs'

/** Words that two people changed, each in a way of their own. */
export interface Clash {
  ours: string
  theirs: string
}

export interface Joined<T> {
  /** Always complete: where both changed the same words, it holds ours. */
  value: T
  clashes: Clash[]
}

/** What stands where both changed the same words; undefined leaves ours. */
export type Choose = (clash: Clash) => string | undefined

export const linesOf = (text: string): string[] => (text ? text.replace(/\n$/, '').split('\n') : [])

/**
 * Settles lines of prose: what both added stands there one after the other, what both changed is
 * joined word by word. The same words are left to `otherwise`.
 */
export const wordByWord =
  (otherwise: Settle): Settle =>
  (before, ours, theirs, place) => {
    const [mine, yours] = [ours.join('\n'), theirs.join('\n')]
    // Two may write in the same empty line; an empty field takes one answer.
    const isNew = before.length === 0 || (place > 0 && isEmpty(before))
    const areNew = isNew && !isEmpty(ours) && !isEmpty(theirs)
    const areTitles = [mine, yours].every((text) => TITLE.test(text))
    if (areNew && (areTitles || areVersions(ours, theirs)))
      return otherwise(before, ours, theirs, place)
    if (areNew)
      return [
        ...ours,
        ...(isParagraph(ours.at(-1)!) && isParagraph(theirs[0]!) ? [''] : []),
        ...theirs,
      ]
    const lines = takenOut(before, ours, theirs) ?? takenOut(before, theirs, ours)
    if (lines) return lines
    // Who wrote something else where the other took something out has added that.
    if ((!mine.trim() || !yours.trim()) && !isAlike(before.join('\n'), mine + yours))
      return mine.trim() ? ours : theirs
    const words = joinWords(before.join('\n'), mine, yours)
    if (words !== null) return words.split('\n')
    const isOneLine = [before, ours, theirs].every(({ length }) => length === 1)
    return isOneLine
      ? joinSentences(before[0]!, mine, yours, (...sides) => otherwise(...sides, place))
      : otherwise(before, ours, theirs, place)
  }

const isEmpty = (lines: readonly string[]): boolean => lines.every((line) => !line.trim())

/** Only the sentence that both changed is asked about, not the paragraph around it. */
function joinSentences(
  before: string,
  ours: string,
  theirs: string,
  otherwise: (...sides: [string[], string[], string[]]) => readonly string[],
): string[] {
  const [old, mine, yours] = [before, ours, theirs].map(sentencesOf) as [
    string[],
    string[],
    string[],
  ]
  const joined = joinLines(old, mine, yours, (was, our, their) => {
    const sides = [was, our, their].map((sentences) => sentences.join(' '))
    const [before, mine, yours] = sides as [string, string, string]
    // Whoever still writes goes on behind the other.
    if (!before && !isAlike(mine, yours)) {
      if (SENTENCE_END.test(mine)) return [mine, yours]
      if (SENTENCE_END.test(yours)) return [yours, mine]
    }
    const words = joinWords(before, mine, yours) ?? otherwise([before], [mine], [yours]).join('\n')
    return words ? [words] : []
  })
  // A blank typed last belongs to the next word.
  const [start, end] = [/^\s*/, /\s*$/].map((blanks) => blanks.exec(ours)![0])
  return `${start}${joined.join(' ')}${end}`.split('\n')
}

const SENTENCE_END = /[.!?…]["”’»)]*$/

const sentencesOf = (text: string): string[] => text.trim().split(/(?<=[.!?…]["”’»)]*)\s+/)

/** Beyond so many pairs, two long additions are compared as a whole. */
const MOST_PAIRS = 2500

/** Whether some line of one is a version of the other's: all of a long text has any short one's words. */
function areVersions(ours: readonly string[], theirs: readonly string[]): boolean {
  const [mine, yours] = [ours, theirs].map((lines) => lines.filter((line) => line.trim()))
  if (mine!.length * yours!.length > MOST_PAIRS) return isAlike(ours.join('\n'), theirs.join('\n'))
  return mine!.some((line) => yours!.some((other) => isAlike(line, other)))
}

/** A text has one. */
const TITLE = /^# /m

/** Where one only took lines out and the other did so too, or only put some in: what is left. */
function takenOut(
  before: readonly string[],
  less: readonly string[],
  more: readonly string[],
): readonly string[] | null {
  const [left, kept] = [lcs(before, less), lcs(before, more)]
  const isWhole = kept.length === before.length || kept.length === more.length
  if (left.length < less.length || !isWhole) return null
  const stays = new Set(left.map(([at]) => at))
  const gone = new Set(kept.flatMap(([at, inMore]) => (stays.has(at) ? [] : inMore)))
  return more.filter((_, place) => !gone.has(place))
}

/** Two lines of text would run into one paragraph; items of a list stay together. */
const isParagraph = (line: string): boolean => /^\s*(?!(?:[-*+|>#]|\d+[.)])\s)\S/.test(line)

/**
 * One text from what two people made of it. Line breaks are `\n`. Where both changed the same words,
 * what `choose` gives stands there, else ours.
 */
export function joinProse(
  old: string,
  ours: string,
  theirs: string,
  choose: Choose = () => undefined,
): Joined<string> {
  if (ours === theirs || theirs === old) return { value: ours, clashes: [] }
  if (ours === old) return { value: theirs, clashes: [] }
  const clashes: Clash[] = []
  const settle = wordByWord((_before, mine, yours) => {
    const clash = { ours: mine.join('\n'), theirs: yours.join('\n') }
    clashes.push(clash)
    return choose(clash)?.split('\n') ?? mine
  })
  // Split whole: a last line break that one side added is a change like any other.
  const lines = [old, ours, theirs].map((text) => text.split('\n')) as [
    string[],
    string[],
    string[],
  ]
  const joined = withoutRepeats(joinLines(...lines, settle), lines[1], lines[2])
  const first = { value: joined.join('\n'), clashes }
  if (clashes.length === 0 || !LAST_BLANK.test(old)) return first
  // Many programs take out the blank behind a line: whose words are still being typed there.
  const [before, mine, yours] = [old, ours, theirs].map(tidy) as [string, string, string]
  const second = joinProse(before, mine, yours, choose)
  if (second.clashes.length >= clashes.length) return first
  const open = new Set(ours.split('\n').filter((line) => LAST_BLANK.test(line)))
  const withBlank = (line: string) => (open.has(`${line} `) ? `${line} ` : line)
  return { ...second, value: second.value.split('\n').map(withBlank).join('\n') }
}

/** Two are a line break. */
const LAST_BLANK = /(?<=\S) $/m

const tidy = (text: string): string => text.replace(/(?<=\S) $/gm, '')
