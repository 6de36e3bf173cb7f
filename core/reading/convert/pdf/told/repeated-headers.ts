import type { PdfItem } from '../drawn/pdf-item'
import type { ToldRow } from './told-parts'

interface Table {
  /** The letters of its first rows: of one, of two … */
  headers: string[]
  /** The last page that shows any of it. */
  page: number
}

/** In rows. */
const HIGHEST_HEADER = 3

const withoutBlanks = ({ text }: PdfItem): string => text.replace(/\s+/g, '')

/** Whatever the order in which they were drawn. */
const lettersOf = (items: readonly PdfItem[]): string =>
  Array.from(items.map(withoutBlanks).join('')).sort().join('')

/**
 * A table's header is drawn again at the top of each page, or column, that it goes on in, maybe below a header of the
 * page: there, it belongs to no part of the text.
 */
export function withoutRepeatedHeaders(pages: readonly PdfItem[][]): PdfItem[][] {
  const tables = new Map<string, Table>()
  return pages.map((items, page) => {
    const rows = new Map<string, Map<ToldRow, PdfItem[]>>()
    for (const item of items) {
      const row = item.told?.cell?.row
      if (!row) continue
      const known = tables.get(row.table)
      if (known) known.page = page
      else {
        const table = rows.get(row.table) ?? new Map<ToldRow, PdfItem[]>()
        table.set(row, [...(table.get(row) ?? []), item])
        rows.set(row.table, table)
      }
    }
    for (const [table, texts] of rows) {
      const first = [...texts.values()].slice(0, HIGHEST_HEADER)
      const headers = first.map((_, at) => lettersOf(first.slice(0, at + 1).flat()))
      tables.set(table, { headers, page })
    }
    const open = [...tables.values()].filter((table) => table.page >= page - 1)
    return open.reduce((rest, { headers }) => withoutThose(rest, headers), items)
  })
}

function withoutThose(items: PdfItem[], headers: readonly string[]): PdfItem[] {
  const others = items.filter(({ text, part, told }) => text.trim() && !told && part === undefined)
  const lengths = others.map((item) => withoutBlanks(item).length)
  for (const header of headers.toReversed())
    for (const from of others.keys()) {
      let [end, length] = [from, 0]
      while (length < header.length && end < others.length) length += lengths[end++]!
      const texts = others.slice(from, end)
      if (length !== header.length || lettersOf(texts) !== header) continue
      const repeated = new Set(texts)
      // The next column of the page may begin with it, too.
      return withoutThose(
        items.filter((item) => !repeated.has(item)),
        headers,
      )
    }
  return items
}
