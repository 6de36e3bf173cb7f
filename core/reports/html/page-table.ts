import { pageTable, readableColumns } from '../model/table-columns'

/** A document's width to its tables' type; a slide has a little more. */
const ROOM = 41

/** Of a printed document, in inches, and the sizes that its tables' type may have. */
const PRINTED_W = 6.5
const TYPE_PT = [10, 9, 8, 7, 6.5, 6]

/**
 * Each column's share of a document's width, as in Word. By itself a browser breaks `United Kingdom`
 * in every row, to make room for the one long sentence beside it.
 */
export const pageColumns = (rows: readonly (readonly string[])[]): readonly number[] =>
  readableColumns(rows, PRINTED_W, TYPE_PT).shares

/**
 * A table whose words stay whole: its type is as small as that takes, and only words
 * too long for any column may be cut. `rows` is what it says, its head first.
 */
export function withWholeWords(table: string, rows: readonly (readonly string[])[]): string {
  const { scale, letters } = pageTable(rows, ROOM)
  const cut = (html: string, most: number) =>
    html.replace(/[^<>]+(?=<)/g, (text) =>
      text.replace(new RegExp(`\\S{${most + 1},}`, 'g'), '<span class="long-word">$&</span>'),
    )
  const [head = '', ...body] = table.split('</thead>')
  const shown = [cut(head, letters.name), ...body.map((html) => cut(html, letters.word))]
  const style = scale < 1 ? ` style="font-size: calc(var(--table, 1em) * ${scale.toFixed(2)})"` : ''
  return shown.join('</thead>').replace('<table', `<table${style}`)
}
