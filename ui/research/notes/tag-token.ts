/** A `#` being typed to tag a Note, and the text after it. */
export interface TagToken {
  at: number
  query: string
}

/** What ends a sentence behind it is no part of a code's name. */
const TOKEN = /(?:^|\s)#(?:([^\s#]*[^\s#.,;:!?])[.,;:!?]*)?$/

/** The token that ends at the caret; null when there is none. */
export function tagToken(text: string, caret: number): TagToken | null {
  const before = text.slice(0, caret)
  const found = TOKEN.exec(before)
  return found && { at: before.lastIndexOf('#'), query: found[1] ?? '' }
}

/** The text once the token has become a tag. */
export function withoutToken(text: string, { at, query }: TagToken): string {
  const [before, rest] = [text.slice(0, at), text.slice(at + 1 + query.length)]
  return ((/^[.,;:!?]/.test(rest) ? before.trimEnd() : before) + rest).replace(/ {2,}/g, ' ')
}
