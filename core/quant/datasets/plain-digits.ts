import { withPlainDigits } from '../../base/digits'
import type { Rows } from '../../reading/tables/csv'
import { isDate } from './dates'
import { isNumber } from './numbers'

/** Signs beside them, as typesetters and other scripts write them, and what a number has in English. */
const SIGNS = new Map([...'−－．，／：٫٬٪'].map((sign, at) => [sign, '--.,/:.,%'[at]!]))
const ANY_SIGN = new RegExp(`[${[...SIGNS.keys()].join('')}]`, 'g')
/** They say where a line begins. */
const MARK = /[\u200e\u200f\u061c]/g

/** `２５`, `٢٥` and `25` are one answer; any other text stays as it is written. */
function plainCell(cell: string): string {
  if (cell.length > 60) return cell
  const digits = withPlainDigits(cell)
  if (digits === cell && !cell.includes('−')) return cell
  const plain = digits.replace(MARK, '').replace(ANY_SIGN, (sign) => SIGNS.get(sign)!)
  return isNumber(plain) || isDate(plain) ? plain : cell
}

/** Numbers and dates in the digits that every program reads. */
export const inPlainDigits = (rows: Rows): Rows => rows.map((row) => row.map(plainCell))
