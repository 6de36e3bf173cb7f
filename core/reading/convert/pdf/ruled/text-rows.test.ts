/*
 * Checks how many rows withTextRows finds in lines that only a header's rule parts. A helper
 * places the texts 20 apart, gives each letter a width of 5, or 10 if Chinese, and counts rows
 * without the header.
 */
import { expect, test } from 'vitest'
import type { PdfItem } from '../drawn/pdf-item'
import type { RuledGrid } from './ruled-grids'
import { withTextRows } from './text-rows'

/** Three columns with a header and one row, whose lines are given as they stand below each other. Below them stands another table. */
function rowsOf(...lines: string[][]): number {
  const [columns, top] = [[0, 24, 60, 90], 100]
  const bottom = top - 20 * (lines.length + 1)
  const cells = [
    [top, top - 20],
    [top - 20, bottom],
  ].flatMap(([from = 0, to = 0], row) =>
    [0, 1, 2].map((column) => ({
      ...{ row, column, rows: 1, columns: 1, top: from, bottom: to },
      ...{ left: columns[column]!, right: columns[column + 1]! },
    })),
  )
  const grid: RuledGrid = { left: 0, right: 90, top, bottom, columns, hasColumnsDrawn: true, cells }
  const items = [['姓名', '备注', '年龄'], ...lines].flatMap((texts, line) =>
    texts.flatMap((text, column): PdfItem[] => {
      const [x, y] = [columns[column]! + 1, top - 14 - 20 * line]
      // What a stroke parts stands closer together, and a little higher.
      return text.split('/').flatMap((part, at, parts) => {
        const place = {
          x,
          y: y - 12 * at + (parts.length > 1 ? 4 : 0),
          width: 5 * part.length * (/[一-龥]/.test(part) ? 2 : 1),
        }
        return part ? [{ text: part, ...place, size: 14, endsLine: true }] : []
      })
    }),
  )
  // With its two rows counted as well, RULED_ROWS would be exceeded and only full lines would
  // still be split.
  const below = { ...grid, top: bottom - 50, bottom: bottom - 100 }
  return new Set(withTextRows(grid, items, [grid, below]).cells.map(({ row }) => row)).size - 1
}

test('Chinese texts that fill their cells are one row', () => {
  expect(rowsOf(['李建', '听力不', '57'], ['国', '太好', ''])).toBe(1)
  // The widest text takes 30, so 护 with 10 had room beside the 20 of 听力.
  expect(rowsOf(['李建', '听力', '57'], ['王晓', '护士', '9'], ['赵敏', '学生工', ''])).toBe(3)
})

test('Persian texts beside a name that is set more tightly are one row', () => {
  // Gaps of 12 and 20 are wide for the name's pitch of 8, but not for the first column's 20.
  expect(rowsOf(['رضا', 'Adobe/Acroba', '۱۵'], ['کریمی', '', ''], ['حسینی', '', ''])).toBe(1)
})

test('a row begins below a text of several lines, some of which had room for more', () => {
  const wrapped = [
    ['Anna', '1121', 'abcd'],
    ['', '', 'a b'],
    ['', '', 'cde'],
  ]
  // "a b" had room above, yet stands alone in a later column; "Eva" fills one that had ended.
  expect(rowsOf(...wrapped, ['Eva', '1102', 'fghi'], ['', '', 'jklmno'])).toBe(2)
})

test('a sign below its figure begins no row', () => {
  // Without a digit the sign is no NUMBER.
  expect(rowsOf(['Anna', '1855', '100'], ['Lee', '', '%'])).toBe(1)
})
