import type { PdfItem } from '../drawn/pdf-extractor'
import { isPageText, isRuledTable, type PagePart, type RuledCell } from './ruled-table'

const WORD = /[\p{L}\p{M}\p{N}'’-]+/gu
const ENDS_IN_LETTERS = /^\S*\p{L}{2}$/u
/** But not "l’école", nor "t-shirt". */
const REST = /^\s*([\p{Ll}\p{M}]+)(?![\p{L}\p{M}\p{N}'’‐-])/u
/** Other letters are a word in some language, as Polish "w", and longer rests may as well be one. */
const NO_WORD = /^[bcdfghjlmnpqrtx]$/

/** The texts of one line, as they follow each other. */
interface CellLine {
  items: PdfItem[]
  text: string
}

/**
 * Where a word is wider than its cell, some programs part it anywhere, without a hyphen: "Statemen" fills a line, and
 * "t" begins the next one. What the document has with other words around it is one by itself.
 */
export function withUnbrokenWords(parts: readonly PagePart[]): void {
  const words = new Set<string>()
  const see = (text: string) => {
    for (const [word] of text.matchAll(WORD)) words.add(word)
  }
  for (const { text } of parts.filter(isPageText)) see(text)
  const cells = parts
    .filter(isRuledTable)
    .flatMap(({ rows }) => rows.flatMap((row) => row.cells.map(({ items }) => linesOf(items))))
  for (const { text } of cells.flat()) if (/\s/.test(text)) see(text)
  for (const lines of cells)
    for (let at = lines.length - 1; at > 0; at--) {
      const [above, line] = [lines[at - 1]!, lines[at]!]
      const rest = REST.exec(line.text)?.[1]
      if (!rest || !ENDS_IN_LETTERS.test(above.text)) continue
      if (words.has(above.text + rest) || (NO_WORD.test(rest) && !words.has(above.text)))
        moveUp(above, line, rest)
    }
}

function linesOf(items: RuledCell['items']): CellLine[] {
  const lines: PdfItem[][] = []
  for (const item of items) {
    if (!item.text.trim()) continue
    const line = lines.at(-1)
    if (line && Math.abs(line[0]!.y - item.y) < item.size / 2) line.push(item)
    else lines.push([item])
  }
  return lines.map((line) => ({
    items: line,
    text: line.map((item) => item.text.trim()).join(' '),
  }))
}

function moveUp(above: CellLine, line: CellLine, rest: string): void {
  const [last, first] = [above.items.at(-1)!, line.items[0]!]
  last.text = last.text.trimEnd() + rest
  first.text = first.text.trimStart().slice(rest.length)
  above.text += rest
  line.text = line.text.slice(rest.length).trimStart()
}
