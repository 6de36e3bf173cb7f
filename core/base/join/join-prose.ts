import { ID_COMMENT } from '../line-id'
import { withIdsOnce } from './ids-once'
import { joinLines, type Settle, withoutRepeats } from './join-lines'
import { joinSentences, type Sides } from './join-sentences'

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

/** What stands where both changed the same words, `old` before; undefined leaves ours. */
export type Choose = (clash: Clash, old: string) => string | undefined

export const proseLines = (text: string): string[] =>
  text ? text.replace(/\n$/, '').split('\n') : []

/** One text from what two people made of its lines. What both changed is left to `otherwise`. */
export function joinProseLines(
  old: string[] | null,
  ours: string[],
  theirs: string[],
  otherwise: Settle,
): readonly string[] {
  const settle: Settle = (before, our, their, place) => {
    // Two may write in the same empty line; an empty field takes one answer.
    const isNew = place > 0 && before.every((line) => !line.trim())
    return joinSentences([isNew ? [] : before, our, their], (sides, below) => {
      const lines = sides.map((text) => (text ? text.split('\n') : [])) as Sides<string[]>
      return otherwise(...lines, place + below).join('\n')
    })
  }
  const joined = withoutRepeats(joinLines(old, ours, theirs, settle, true), ours, theirs)
  return withIdsOnce(joined, old ?? [], ours, theirs)
}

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
  // Split whole: a last line break that one side added is a change like any other.
  const lines = [old, ours, theirs].map((text) => text.split('\n')) as Sides<string[]>
  const joined = joinProseLines(...lines, (before, our, their) => {
    const clash = { ours: our.join('\n'), theirs: their.join('\n') }
    clashes.push(clash)
    return choose(clash, before.join('\n'))?.split('\n') ?? our
  })
  // Many programs take out the blank behind a line: whose words are still being typed there.
  const open = new Map(
    lines[1].flatMap((line) =>
      LAST_BLANK.test(line) ? [[line.replace(LAST_BLANK, ''), line]] : [],
    ),
  )
  return { value: joined.map((line) => open.get(line) ?? line).join('\n'), clashes }
}

/** Behind the words, before the comment that names them. Two are a line break. */
const LAST_BLANK = RegExp(`(?<=\\S) (?=(?: ${ID_COMMENT.source})?$)`)
