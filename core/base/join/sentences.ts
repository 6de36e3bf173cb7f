import { ID_COMMENT } from '../line-id'
import { lcs, matchLines, mostAlike } from './lcs'

/** A text as its sentences and comments, and what stands between them. */
export interface Sentences {
  /** A line's first one holds the mark that makes it an item, a heading or a quote. */
  parts: readonly string[]
  /** The blanks and line breaks before each part, and behind the last. */
  gaps: readonly string[]
  /** The comment that names each part's line, empty for none: it belongs to the line and is no words. */
  ids: readonly string[]
}

const MARK = String.raw`(?:(?:[-*+>]|#+|\d+[.)])[ \t]+)+`
const END = String.raw`[.!?…]+["”’»)\]*_]*`
const WORD = String.raw`\S(?:(?!<!--)\S)*`
/** A comment, or the words up to the end of a sentence or line, with the line's mark. */
const PART = RegExp(
  String.raw`<!--(?:(?!<!--)[^])*?-->|(?:(?<=(?:^|\n)[ \t]*)${MARK})?${WORD}(?:[^\S\n]+${WORD})*?(?:(?<=${END})(?=\s)|(?=\s*(?:\n|<!--|$)))`,
  'g',
)
const [MARKED, ENDED] = [RegExp(`^${MARK}`), RegExp(`(?:${END}|:)$`)]

const LINE_ID = RegExp(`^${ID_COMMENT.source}$`)
const LINE_END = /[^\S\n]*(?:\n|$)/y

export function sentencesOf(text: string): Sentences {
  const [parts, gaps, ids]: [string[], string[], string[]] = [[], [], []]
  let end = 0
  for (const { 0: part, index } of text.matchAll(PART)) {
    const gap = text.slice(end, index)
    end = LINE_END.lastIndex = index + part.length
    if (parts.length > 0 && !hasBreak(gap) && LINE_ID.test(part) && LINE_END.test(text))
      for (let at = parts.length - 1; at >= 0; at--) {
        ids[at] = part
        if (hasBreak(gaps[at]!)) break
      }
    else {
      parts.push(part)
      gaps.push(gap)
      ids.push('')
    }
  }
  gaps.push(text.slice(end))
  return { parts, gaps, ids }
}

export const markOf = (part: string): string => MARKED.exec(part)?.[0] ?? ''
export const withoutMark = (part: string): string => part.replace(MARKED, '')
export const isEnded = (part: string): boolean => ENDED.test(part)
export const isNote = (part: string): boolean => part.startsWith('<!--')
export const hasBreak = (gap: string): boolean => gap.includes('\n')
export const breaksIn = (gap: string): number => gap.split('\n').length - 1

/** Two lines of text would run into one paragraph; items of a list stay together. */
export const isParagraph = (line: string): boolean => /^\s*(?!(?:[-*+|>#]|\d+[.)])\s)\S/.test(line)

const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? []

/** The part of their words that two texts share: 1 where all are the same. */
export function likenessOf(a: string, b: string): number {
  const [one, other] = [wordsOf(a), wordsOf(b)]
  return lcs(one, other).length / Math.max(one.length, other.length, 1)
}

/** Whether two texts are versions of one, such as a paragraph that came by two ways. */
export function isAlike(a: string, b: string): boolean {
  const [one, other] = [a, b].map(wordsOf) as [string[], string[]]
  return 2 * lcs(one, other).length > Math.min(one.length, other.length)
}

/**
 * Whether two texts that nobody had before are one all the same. Any two sentences about one thing
 * have some words in common; versions have most, or one goes on where the other ends.
 */
export function areVersions(a: string, b: string): boolean {
  const [less, more] = [a, b].map(wordsOf).sort((one, other) => one.length - other.length) as [
    string[],
    string[],
  ]
  const isBegun = less.length > 2 && less.every((word, at) => word === more[at])
  return isBegun || 10 * lcs(less, more).length > 3 * (less.length + more.length)
}

/**
 * For each part of a text, the place of the old part that it was: the same, one with other words, or
 * what stood in its place. Undefined for a new one, as is what both have and nobody had.
 */
export function originsOf(old: Sentences, now: Sentences, inBoth: ReadonlySet<string>) {
  const origins = now.parts.map((): number | undefined => undefined)
  let [fromOld, fromNow] = [0, 0]
  const likeness = (a: number, b: number): number => {
    const [was, is] = [old.parts[fromOld + a]!, now.parts[fromNow + b]!]
    const [oldId, id] = [old.ids[fromOld + a], now.ids[fromNow + b]]
    // Who joined two questions took along the words of both.
    if (oldId && id && oldId !== id && withoutMark(was) !== withoutMark(is)) return 0
    const isMoved = hasBreak(old.gaps[fromOld + a]!) !== hasBreak(now.gaps[fromNow + b]!)
    const same = lcs(wordsOf(was), wordsOf(is)).length
    const isNew = (isMoved && same === 0) || (inBoth.has(is) && !isAlike(was, is))
    const isNamed = Boolean(id) && oldId === id
    return isNew ? 0 : 0.001 + same / Math.max(was.length, is.length) + Number(isNamed && same > 0)
  }
  const end = [old.parts.length, now.parts.length] as const
  for (const [toOld, toNow] of [...matchLines(old.parts, now.parts), end]) {
    for (const [a, b] of mostAlike(toOld - fromOld, toNow - fromNow, likeness))
      origins[fromNow + b] = fromOld + a
    if (toNow < now.parts.length) origins[toNow] = toOld
    ;[fromOld, fromNow] = [toOld + 1, toNow + 1]
  }
  return origins
}
