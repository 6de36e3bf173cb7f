import { beginsLike } from './code-options'

/** A `#` being typed to tag a Note, and the text after it. */
export interface TagToken {
  at: number
  query: string
}

/** What ends a sentence behind it is no part of a code's name. */
const END = '.,;:!?。、，；：！？،؛؟'
/** Japanese keyboards type the wide sign. */
const TOKEN = new RegExp(`(?<!\\S)[#＃](?:([^\\s#＃]*[^\\s#＃${END}])[${END}]*)?$`)
const START = /(?<!\S)[#＃](?=\S)/g
const ENDS = new RegExp(`[${END}]+$`)

/**
 * The token that ends at the caret; null when there is none. A blank ends it, unless one of `names`
 * begins with what was typed so far.
 */
export function tagToken(text: string, caret: number, names: readonly string[]): TagToken | null {
  const before = text.slice(0, caret)
  const word = TOKEN.exec(before)
  if (word) return { at: word.index, query: word[1] ?? '' }
  const line = before.lastIndexOf('\n') + 1
  for (const { index } of before.slice(line).matchAll(START)) {
    const at = line + index
    const query = before.slice(at + 1).replace(ENDS, '')
    if (names.some((name) => beginsLike(name, query))) return { at, query }
  }
  return null
}

/** But not the blank behind a list item's sign. */
const LAST_BLANK = /(?<!(?:^|\n)[ \t]*(?:[-*+]|\d+[.)]))[ \u3000]$/

/** The text once the token has become a tag: only the one blank goes with it that it would leave over. */
export function withoutToken(text: string, { at, query }: TagToken): string {
  const [before, rest] = [text.slice(0, at), text.slice(at + 1 + query.length)]
  if (rest.startsWith(' ') && !/\S$/.test(before)) return before + rest.slice(1)
  return (rest && END.includes(rest.charAt(0)) ? before.replace(LAST_BLANK, '') : before) + rest
}
