import { ID_COMMENT } from '../../core/base/line-id'

/** A line's end as its file has it: the comment that names the line, and the blanks around it. */
const NAMED_END = RegExp(`[ \\t]?${ID_COMMENT.source}(?:[ \\t]*${ID_COMMENT.source})*[ \\t\\r]*$`)
const MARK = /^\s*(?:(?:[-*+>]|#+|\d+[.)])(?:\s+|$))*/

/** Where a line's words begin, behind the marks of an item or heading. */
export const wordsFrom = (line: string): number => MARK.exec(line)![0].length
export const lineWords = (line: string): string => line.slice(wordsFrom(line)).trimEnd()

/** Which research question a line's end names. */
export const idIn = (end: string): string | undefined => ID_COMMENT.exec(end)?.[1]

export interface NamedText {
  text: string
  /** What stood behind the words of each line, by the line's number from 1. */
  ends: ReadonlyMap<number, string>
}

/** A text without the comments that name its lines. One in a line without words stays there. */
export function withoutEnds(text: string): NamedText {
  const ends = new Map<number, string>()
  if (!text.includes('<!--')) return { text, ends }
  const lines = text.split('\n').map((line, at) => {
    const end = line.includes('<!--') ? NAMED_END.exec(line) : null
    const words = line.slice(0, end?.index)
    if (!end || !lineWords(words)) return line
    ends.set(at + 1, end[0])
    return words
  })
  return { text: lines.join('\n'), ends }
}
