/*
 * Gives withSheets a page of placed texts and rebuilds the table from the row and cell id that
 * each returned item carries. The file's creator is passed as JSON, and the last check shows that
 * it decides whether a page is changed.
 */
import { expect, test } from 'vitest'
import type { PdfItem } from './pdf-extractor'
import { withSheets } from './sheet-rows'

const textAt = (text: string, x: number, y: number, endsLine = false): PdfItem => {
  return { text, x, y, width: 5 * text.length, size: 10, endsLine }
}

const row = (y: number, ...cells: [text: string, x: number][]) =>
  cells.map(([text, x], at) => textAt(text, x, y, at === cells.length - 1))

/** Each row's cells. */
function sheetOf(items: PdfItem[]): string[][] {
  const page = { items, words: null, grids: [], rules: [], view: [0, 0, 600, 800] }
  const [sheet] = withSheets([page], '{"Creator":"Calc"}')
  // Items of one row must share the same row object, since that is the key. Those without a cell
  // share the key undefined and the first place, so a second title would replace the first.
  const rows = new Map<unknown, string[]>()
  for (const { text, told } of sheet!.items) {
    const { row, id } = told?.cell ?? {}
    const cells = rows.get(row) ?? row?.cells.map(() => '') ?? []
    cells[row?.cells.findIndex((cell) => cell.id === id) ?? 0] = text.trim()
    rows.set(row, cells)
  }
  return [...rows.values()]
}

// North is drawn before Ann, at 715, but has the same base as Ben, 700, and is expected in that
// later row.
test('numbers of a printed sheet stay below their titles, and names beside the rows that they span', () => {
  const items = [
    ...row(760, ['Study', 50], ['Spring', 120]),
    ...row(730, ['Team', 50], ['Who', 120], ['Yes', 170], ['No', 220]),
    ...row(700, ['North', 50]),
    ...row(715, ['Ann', 120], ['12', 208], ['7', 263]),
    ...row(700, ['Ben', 120], ['9', 213], ['31', 258]),
    ...row(670, ['All of the second week', 50]),
    ...row(655, ['Cleo', 120], ['4', 213], ['8', 263]),
  ]
  expect(sheetOf(items)).toEqual([
    ['Study', 'Spring', '', ''],
    ['Team', 'Who', 'Yes', 'No'],
    ['', 'Ann', '12', '7'],
    ['North', 'Ben', '9', '31'],
    ['All of the second week', '', '', ''],
    ['', 'Cleo', '4', '8'],
  ])
})

// All four wrapped lines stand 12 points apart, so their distance can't part the two cells; their
// last lines, at 676 and 652, are level with 34 and 41. Each cell must come back as one item,
// joined with a blank in English and without one in Japanese.
test('the cells of a printed sheet are in their rows and columns, also those of several lines', () => {
  const items = [
    ...row(780, ['Answers', 250]),
    ...row(700, ['Age', 50], ['What went wrong?', 102], ['Mark', 200], ['Again', 250]),
    ...row(676, ['34', 90], ['4', 245], ['yes', 250]),
    ...row(652, ['41', 90], ['no', 250]),
    ...row(640, ['27', 90], ['Nothing', 102], ['10', 240], ['no', 250]),
    ...row(688, ['The button', 102]),
    ...row(676, ['was grey', 102]),
    ...row(664, ['送信できま', 102]),
    ...row(652, ['せんでした', 102]),
  ]
  expect(sheetOf(items)).toEqual([
    ['Answers'],
    ['Age', 'What went wrong?', 'Mark', 'Again'],
    ['34', 'The button was grey', '4', 'yes'],
    ['41', '送信できませんでした', '', 'no'],
    ['27', 'Nothing', '10', 'no'],
  ])
  const page = { items, words: null, grids: [], rules: [], view: [0, 0, 600, 800] }
  expect(withSheets([page], '{"Creator":"Writer"}')).toEqual([page])
})
