import { joinLines, type Settle } from './join-lines'
import { isAlike, joinWords } from './join-words'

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

export const linesOf = (text: string): string[] => (text ? text.replace(/\n$/, '').split('\n') : [])

/**
 * Settles lines of prose: what both added stands there one after the other, what both changed is
 * joined word by word. The same words are left to `otherwise`.
 */
export const wordByWord =
  (otherwise: Settle): Settle =>
  (before, ours, theirs, place) => {
    const [mine, yours] = [ours.join('\n'), theirs.join('\n')]
    if (before.length === 0 && ours.length > 0 && theirs.length > 0 && !isAlike(mine, yours))
      return [
        ...ours,
        ...(isParagraph(ours.at(-1)!) && isParagraph(theirs[0]!) ? [''] : []),
        ...theirs,
      ]
    const words = joinWords(before.join('\n'), mine, yours)
    return words === null ? otherwise(before, ours, theirs, place) : words.split('\n')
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
  choose: (clash: Clash) => string | undefined = () => undefined,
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
  return { value: joinLines(...lines, settle).join('\n'), clashes }
}
