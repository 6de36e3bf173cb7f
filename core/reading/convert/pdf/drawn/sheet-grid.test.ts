/*
 * Draws small sheets as bare text items and checks the table that sheetGrids makes of them. Each
 * text is then looked up with cellAt by a point inside it, so the expected rows test the cells'
 * edges too. Wrapped lines must be drawn after the rows, where sheetRows looks for them.
 */
import { expect, test } from 'vitest'
import { cellAt } from '../ruled/ruled-grids'
import { sheetGrids } from './sheet-grid'

type Text = [text: string, x: number, y: number]

/** The texts of each row, by their columns; each letter takes 5 points. */
function sheetOf(...texts: Text[]): string[][] {
  const drawn = texts.map(([str, x, y]) => {
    return { str, transform: [10, 0, 0, 10, x, y], width: 5 * str.length, height: 10 }
  })
  const grids = sheetGrids(drawn)
  const rows: string[][] = []
  for (const { str, transform, width } of drawn) {
    // The point is a quarter of the size above the base, where gridCells has the middle of a line.
    // A text in no cell, like a title or remark, is left out.
    const cell = cellAt(grids, [transform[4]! + width / 2, transform[5]! + 2.5])
    if (!cell) continue
    rows[cell.row] ??= Array.from({ length: grids[0]!.columns.length - 1 }, () => '')
    rows[cell.row]![cell.column] = `${rows[cell.row]![cell.column]} ${str}`.trim()
  }
  return rows
}

const row = (y: number, ...cells: [text: string, x: number][]): Text[] =>
  cells.map(([text, x]) => [text, x, y])

// North is drawn before Ann but 15 points lower, and still begins that row. The lone 5 fits in a
// column and stays; the remark, from 50 to 210, fits in none and ends the table.
test('numbers of a printed sheet stay below their titles, and names beside the first row that they span', () => {
  const sheet = sheetOf(
    ...row(760, ['Spring', 125]),
    ...row(730, ['Team', 50], ['Who', 120], ['Yes', 170], ['No', 220]),
    ...row(700, ['North', 50]),
    ...row(715, ['Ann', 120], ['12', 208], ['7', 263]),
    ...row(700, ['Ben', 120], ['9', 213], ['31', 258]),
    ...row(670, ['All of the second week', 50]),
    ...row(655, ['Cleo', 120], ['4', 213], ['8', 263]),
    ...row(640, ['5', 263]),
    ...row(625, ['Counted by hand, on the last day', 50]),
  )
  expect(sheet).toEqual([
    ['Team', 'Who', 'Yes', 'No'],
    ['North', 'Ann', '12', '7'],
    ['', 'Ben', '9', '31'],
    ['All of the second week', '', '', ''],
    ['', 'Cleo', '4', '8'],
    ['', '', '', '5'],
  ])
})

// Customers, from 187 to 232, reaches over numbers that end at 210 and a title that begins at 213,
// and must not join the two columns.
test('titles above several columns, or in the middle of theirs, part none', () => {
  const sheet = sheetOf(
    ...row(737, ['Channel', 50]),
    ...row(743, ['Customers', 187], ['Employees', 327]),
    ...row(737, ['Remark', 440]),
    ...row(730, ['happy', 142], ['unhappy', 213], ['happy', 284], ['unhappy', 355]),
    ...row(715, ['Phone', 50], ['34', 200], ['12', 271], ['5', 346], ['2', 417], ['–', 426]),
    ...row(700, ['Chat', 50], ['7', 205], ['23', 271], ['3', 346], ['7', 417], ['a bot', 426]),
  )
  expect(sheet).toEqual([
    ['Channel', 'Customers', '', 'Employees', '', 'Remark'],
    ['', 'happy', 'unhappy', 'happy', 'unhappy', ''],
    ['Phone', '34', '12', '5', '2', '–'],
    ['Chat', '7', '23', '3', '7', 'a bot'],
  ])
})

// The numbers are how far the row's other texts stand below the first line of a cell with two or
// three lines. For the middle, 41 is at 742: so are the middles of 748 and 736, and of 754, 742
// and 730.
test.each([
  ['top', 0, 0],
  ['middle', 6, 12],
  ['end', 12, 24],
])('cells of several lines go to the row that has its other texts at their %s', (_, two, three) => {
  const texts = (x: number, y: number, ...lines: string[]): Text[] =>
    lines.map((line, at) => [line, x, y - 12 * at])
  const sheet = sheetOf(
    ...row(800, ['Age', 50], ['What went wrong?', 102], ['What would help?', 200]),
    ...row(780 - two, ['34', 70]),
    ...row(754 - three, ['41', 70]),
    ...row(716, ['27', 70], ['Nothing', 102], ['Nothing', 200]),
    ...texts(102, 780, 'The button', 'was grey'),
    ...texts(102, 754 - (three - two), 'It closed', 'itself'),
    ...texts(200, 754, 'To save', 'what I had', 'written'),
  )
  expect(sheet.slice(1)).toEqual([
    ['34', 'The button was grey', ''],
    ['41', 'It closed itself', 'To save what I had written'],
    ['27', 'Nothing', 'Nothing'],
  ])
})
