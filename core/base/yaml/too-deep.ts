import { Lexer } from 'yaml'

/** Nobody nests like this; some thousands make the library end the whole program. */
const DEEPEST = 500

/** Whether lists and keys stand in each other deeper than can be read. */
export function nestsTooDeep(text: string): boolean {
  if (text.length < DEEPEST) return false
  /** How deep it was where each open bracket stands. */
  const brackets: number[] = []
  let depth = 0
  let isLineStart = true
  for (const token of new Lexer().lex(text)) {
    const isLineEnd = /^\r?\n/.test(token)
    if (token === '[' || token === '{') brackets.push(depth++)
    else if (token === ']' || token === '}') depth = brackets.pop() ?? 0
    else if (token === ':' || token === '-' || token === '?') depth++
    else if (brackets.length > 0) depth = token === ',' ? brackets.at(-1)! + 1 : depth
    else if (isLineEnd) depth = 0
    else if (isLineStart && /^ +$/.test(token)) depth = token.length
    isLineStart = isLineEnd
    if (depth > DEEPEST) return true
  }
  return false
}
