import { expect, test } from 'vitest'
import type { PdfItem } from './pdf-extractor'
import { withSheets } from './sheet-rows'

const textAt = (text: string, x: number, y: number, endsLine = false): PdfItem => {
  return { text, x, y, width: 5 * text.length, size: 10, endsLine }
}

test('the cells of a printed sheet are in their rows and columns, also those of several lines', () => {
  const row = (y: number, ...cells: [text: string, x: number][]) =>
    cells.map(([text, x], at) => textAt(text, x, y, at === cells.length - 1))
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
  const page = { items, words: null, grids: [], rules: [], view: [0, 0, 600, 800] }
  const [sheet] = withSheets([page], '{"Creator":"Calc"}')
  const rows = new Map<unknown, string[]>()
  for (const { text, told } of sheet!.items) {
    const { row, id } = told?.cell ?? {}
    const cells = rows.get(row) ?? row?.cells.map(() => '') ?? []
    cells[row?.cells.findIndex((cell) => cell.id === id) ?? 0] = text.trim()
    rows.set(row, cells)
  }
  expect([...rows.values()]).toEqual([
    ['Answers'],
    ['Age', 'What went wrong?', 'Mark', 'Again'],
    ['34', 'The button was grey', '4', 'yes'],
    ['41', '送信できませんでした', '', 'no'],
    ['27', 'Nothing', '10', 'no'],
  ])
  expect(withSheets([page], '{"Creator":"Writer"}')).toEqual([page])
})
