/** A `#` being typed to tag a Note, and the text after it. */
export interface TagToken {
  at: number
  query: string
}

/** The token that ends at the caret; null when there is none. */
export function tagToken(text: string, caret: number): TagToken | null {
  const found = /(?:^|\s)#([^\s#]*)$/.exec(text.slice(0, caret))
  const query = found?.[1]
  return query === undefined ? null : { at: caret - query.length - 1, query }
}

/** The text once the token has become a tag. */
export const withoutToken = (text: string, { at, query }: TagToken): string =>
  (text.slice(0, at) + text.slice(at + 1 + query.length)).replace(/ {2,}/g, ' ')
