import type { Rows } from '../../reading/tables/csv'
import { isDate } from './dates'
import { isNumber } from './numbers'

/** Arabic, Persian, Hindi and full-width digits, and the minus sign of typesetters. */
const FOREIGN = /[٠-٩۰-۹०-९０-９−]/

/** Each with what the same number has in English; the marks say where a line begins. */
const SIGNS: ReadonlyMap<string, string> = new Map([
  ...['٠١٢٣٤٥٦٧٨٩', '۰۱۲۳۴۵۶۷۸۹', '०१२३४५६७८९', '０１２３４５６７８９'].flatMap((digits) =>
    [...digits].map((digit, at): [string, string] => [digit, `${at}`]),
  ),
  ...[...'−－．，／：٫٬٪'].map((sign, at): [string, string] => [sign, '--.,/:.,%'[at]!]),
  ...[...'\u200e\u200f\u061c'].map((mark): [string, string] => [mark, '']),
])

/** `２５`, `٢٥` and `25` are one answer; any other text stays as it is written. */
function withPlainDigits(cell: string): string {
  if (!FOREIGN.test(cell) || cell.length > 60) return cell
  const plain = [...cell].map((sign) => SIGNS.get(sign) ?? sign).join('')
  return isNumber(plain) || isDate(plain) ? plain : cell
}

/** Numbers and dates in the digits that every program reads. */
export const inPlainDigits = (rows: Rows): Rows =>
  rows.some((row) => row.some((cell) => FOREIGN.test(cell)))
    ? rows.map((row) => row.map(withPlainDigits))
    : rows
