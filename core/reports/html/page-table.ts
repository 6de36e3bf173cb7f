import { pageTable } from '../model/table-columns'

/** A document's width to its tables' type; a slide has a little more. */
const ROOM = 41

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
