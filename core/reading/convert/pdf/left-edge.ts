import { BULLET_SIGNS } from '../../../base/bullet-signs'
import type { PrintedLine } from './printed-lines'

/** Of a line's size: a footer stands as far before the text. */
const BEFORE_TEXT = 3

/** Where most of its lines begin: a footnote or a page's number may stand further out, and a list further in. */
export const leftOf = ({ lines }: { lines: readonly PrintedLine[] }): number =>
  Math.round(lines.map(({ x }) => x).sort((a, b) => a - b)[Math.floor(lines.length / 4)]!)

export const furthestEnd = (lines: readonly PrintedLine[]): number =>
  lines.reduce((most, { end }) => Math.max(most, end), 0)

/** Some programs draw the signs of lists beside the text. */
const LIST_SIGN = new RegExp(`^(?:[${BULLET_SIGNS}]|\\d{1,2}[.)]) `)

/** In points: lines that begin at one place. */
const SAME_PLACE = 1

/** TeX may set a line of Hebrew that is too long beyond the edge at which the others begin, each as far as it needs. */
function withoutTooLong(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const usual = leftOf({ lines })
  const edge = furthestEnd(lines)
  const isTooLong = ({ x, end }: PrintedLine) =>
    x < usual - SAME_PLACE &&
    end > edge - SAME_PLACE &&
    lines.filter((other) => Math.abs(other.x - x) < SAME_PLACE).length === 1
  return lines.some(isTooLong) ? lines.filter((line) => !isTooLong(line)) : lines
}

/** A page's number may stand a little before the second column, and a footer far before it. */
export function leftOfText(all: readonly PrintedLine[]): number {
  const others = all.filter(({ text }) => !LIST_SIGN.test(text))
  const lines = withoutTooLong(others.length > all.length / 2 ? others : all)
  const [first = Number.POSITIVE_INFINITY, second = first] = lines
    .map(({ x }) => x)
    .sort((a, b) => a - b)
  const last = lines.at(-1)
  const isFooter =
    last?.x === first && second - first > BEFORE_TEXT * last.size && /\d/.test(last.text)
  return isFooter || lines.some(({ x, text }) => x === first && /^\d{1,3}$/.test(text))
    ? second
    : first
}
