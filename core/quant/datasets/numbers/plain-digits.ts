import { withPlainDigits } from '../../../base/digits'
import type { Rows } from '../../../reading/tables/csv'
import { isDate } from './dates'
import { isNumber } from './numbers'
import { withoutSharedUnits } from './shared-units'

/** Signs beside them, as typesetters and other scripts write them, and what a number has in English. */
const SIGNS = new Map([...'−－．，／：٫٬٪'].map((sign, at) => [sign, '--.,/:.,%'[at]!]))
const ANY_SIGN = new RegExp(`[${[...SIGNS.keys()].join('')}]`, 'g')
/** They say where a line begins. */
const MARK = /[\u200e\u200f\u061c]/g
/** Nobody sees these, which come along with what is copied from a page. */
const UNSEEN = /[\u200b\u2060\ufeff]/
/** What statistics programs leave the zero out of: `.75`, `,75` */
const WITHOUT_ZERO = /^(-?)([.,]\d+)$/

/** `+2` on a scale from -3 to +3, and `+5%`; a phone number has more digits. */
const PLUS = /^\+(?=\d{1,3}(?:[.,]\d{1,2})?(?: ?%)?$)/

/** An open answer may be as long as a file. */
const LONGEST = 60

/** `２５`, `٢٥` and `25` are one answer; any other text stays as it is written. */
function plainCell(written: string): string {
  const cell = UNSEEN.test(written) ? written.split(UNSEEN).join('').trim() : written
  if (cell.length > LONGEST) return cell
  if (WITHOUT_ZERO.test(cell)) return cell.replace(WITHOUT_ZERO, '$10$2')
  if (PLUS.test(cell)) return cell.slice(1)
  const digits = withPlainDigits(cell)
  if (digits === cell && !/[−\u200e\u200f]/.test(cell)) return cell
  const plain = digits.replace(MARK, '').replace(ANY_SIGN, (sign) => SIGNS.get(sign)!)
  return isNumber(plain) || isDate(plain) ? plain : cell
}

/** Numbers and dates in the digits that every program reads, and what people write beside them: `約１７０` */
export function inPlainDigits(rows: Rows): Rows {
  const others = new Set<number>()
  const plain = rows.map((row) =>
    row.map((cell, column) => {
      const read = plainCell(cell)
      if (read === cell && cell.length <= LONGEST && withPlainDigits(cell) !== cell)
        others.add(column)
      return read
    }),
  )
  for (const column of others) {
    const filled = plain.flatMap((row) => (row[column] ? withPlainDigits(row[column]) : []))
    const areNumbers = withoutSharedUnits(filled).filter(isNumber).length > filled.length / 2
    if (areNumbers) for (const row of plain) row[column] = withPlainDigits(row[column] ?? '')
  }
  return plain
}
