/*
 * Checks how column widths, type size and row counts come out for tables on slides and in the
 * page. Some tests call `fitTable` with a width and height of their own; others go through
 * `fitDeckTables`, where rows that were cut come back as further slides. Widths are shares of the
 * whole, so they are multiplied by the table's width before they are compared with a text's.
 */
import { expect, test } from 'vitest'
import { outputCaption } from '../model/part-texts'
import type { OutputPart } from '../model/report-model'
import { BODY_W } from '../model/slide-geometry'
import { pageTable, readableColumns } from '../model/table-columns'
import { textWidth } from '../model/text-estimates'
import { fitDeckTables } from './fit-deck-tables'
import { fitTable } from './fit-table'

test('in a wide table names are cut before numbers', () => {
  const columns = ['Country', ...Array.from({ length: 11 }, (_, n) => `Recommendation${n}`)]
  // Numbers from 1234.5 to 13579.5 under headings of 15 letters or more: the cells must stay on
  // one line, the headings needn't.
  const rows = [['Liechtenstein', ...columns.slice(1).map((_, n) => `${(n + 1) * 1234.5}`)]]
  const { pt, widths } = fitTable(columns, rows, BODY_W, 5)
  expect(widths.reduce((sum, share) => sum + share)).toBeCloseTo(1)
  for (const [column, text] of rows[0]!.entries())
    expect(widths[column]! * BODY_W).toBeGreaterThan(textWidth(text.length, pt) + 0.16)
  // But a very long word before the names beside it.
  const names = ['Task', 'Recommendation', 'Errors', 'Completion', 'Comment']
  const long = 'Donaudampfschifffahrtsge'
  const beside = fitTable(names, [['Pay', '8', '2', long, long]], 6, 5)
  for (const [column, name] of names.slice(0, 3).entries())
    expect(beside.widths[column]! * 6).toBeGreaterThan(textWidth(name.length, beside.pt) + 0.16)
  // One long address doesn't make all the rest small.
  expect(fitTable(['Page', 'n'], [['x'.repeat(90), '1']], BODY_W, 5).pt).toBe(14)
})

test('the column with sentences is the widest', () => {
  const names = ['Region', 'Deliveries', 'Boxes each time', 'Satisfaction', 'Recommendation']
  const said = 'The driver leaves the boxes at the road, and a neighbour carries them up.'
  const [columns, row] = [
    [...names, 'Comment'],
    ['North East', '12', '40', '4.1', '8', said],
  ]
  // The same table by both ways: `fitTable` takes the headings apart from the rows,
  // `readableColumns` takes them as the first row.
  const onSlide = fitTable(columns, [row], BODY_W, 5).widths
  const onPage = readableColumns([columns, row], 6.47, [10, 9, 8, 7]).shares
  for (const shares of [onSlide, onPage]) expect(Math.max(...shares)).toBe(shares.at(-1))
})

const tableOf = (columns: string[], rows: string[][]): OutputPart => ({
  ...{ kind: 'output', id: 'qr-a', output: 'table', title: 'Shops' },
  ...{ caption: null, n: null, base: null, note: null },
  table: { columns, rows, more: 0, formats: {} },
})

test('ten people with two sentences each stand on one slide', () => {
  const said =
    'The driver leaves the boxes at the road, and a neighbour carries them up before it rains.'
  const rows = Array.from({ length: 10 }, (_, n) => [`S${n}`, 'alone', said, said])
  const table = tableOf(['Who', 'Lives', 'What happened', 'What could end it'], rows)
  // Cut rows would add an appendix slide, so a length of 1 says that all ten stayed.
  expect(fitDeckTables([[{ kind: 'text', markdown: '## Trouble' }, table]])).toHaveLength(1)
})

test('no row of a long table stands alone on the last slide', () => {
  // Tables of 10 to 49 rows, so that some length meets the edge: where 20 of 21 rows fit, 19 stay
  // and two go on.
  const ends = Array.from({ length: 40 }, (_, more) => {
    const rows = Array.from({ length: 10 + more }, (_, n) => [`Shop ${n}`, '1'])
    const slides = fitDeckTables([[tableOf(['Shop', 'n'], rows)]])
    const part = slides.at(-1)!.at(-1)!
    return part.kind === 'output' ? part.table!.rows.length : 0
  })
  expect(Math.min(...ends)).toBe(2)
})

test('only rows that the appendix holds are said to be there', () => {
  const rows = Array.from({ length: 30 }, (_, n) => [`Shop ${n}`, '1'])
  // `more` counts rows that the table itself lacks. With 0 the appendix can hold all the rest;
  // with 30 of 60 missing, it holds only some of them.
  const captionOf = (more: number) => {
    const part = tableOf(['Shop', 'n'], rows)
    const [[first] = []] = fitDeckTables([[{ ...part, table: { ...part.table!, more } }]])
    return first?.kind === 'output' && outputCaption(first)
  }
  expect(captionOf(0)).toMatch(/ of 30 rows, the rest in the appendix/)
  expect(captionOf(30)).toMatch(/ of 60 rows, more in the appendix/)
})

test('in the page, type shrinks before a word is cut, but not for an address', () => {
  const german = [
    'Aufgabe',
    'Bearbeitungszeit',
    'Zufriedenheit',
    'Zahlungsbereitschaft',
    'Erfolgsquote',
  ]
  expect(pageTable([german, ['Pay', '1', '2', '0.77', '1']], 41).scale).toBeLessThan(1)
  // One cell of 20 × 9 = 180 letters without a space, and still the scale stays 1.
  const { scale, letters } = pageTable([german, ['https://example.org/'.repeat(9)]], 80)
  expect(scale).toBe(1)
  expect(letters.name).toBeGreaterThan(20)
  expect(letters.word).toBeLessThan(40)
})
