import type { Text } from '@codemirror/state'

export interface WordRange {
  from: number
  to: number
}

/** What makes a line of Markdown a heading, an item or a quote. */
const MARK = /^\s*(?:(?:[-*+>]|#+|\d+[.)])\s+)+/

/**
 * A line that was pressed three times is selected with its line break. Who types over it means its words:
 * the next line stays one of its own and, with its mark, a heading or a question is still one. Null for any
 * other selection.
 */
export function wordsOfLines(
  doc: Text,
  { from, to }: WordRange,
  keepsMark: boolean,
): WordRange | null {
  const [first, last] = [doc.lineAt(from), doc.lineAt(to)]
  const isAll = from === 0 && to === doc.length
  const isWithBreak = to === last.from
  if (from === to || isAll || from !== first.from || !(isWithBreak || to === last.to)) return null
  const mark = keepsMark ? (MARK.exec(first.text)?.[0].length ?? 0) : 0
  return { from: from + mark, to: isWithBreak ? to - 1 : to }
}

/**
 * Where a line goes that was taken with its mark and its break: in the middle of another one's words it parts
 * them, and at either end of them it stands beside that line. Null where it stays as it is.
 */
export function besideLine(
  doc: Text,
  at: number,
  text: string,
): { from: number; insert: string } | null {
  const line = doc.lineAt(at)
  const words = MARK.exec(line.text)?.[0].length ?? 0
  if (!text.endsWith('\n') || !MARK.test(text) || words === line.length) return null
  if (at === line.to) return { from: at, insert: `\n${text.slice(0, -1)}` }
  return line.from < at && at <= line.from + words ? { from: line.from, insert: text } : null
}
