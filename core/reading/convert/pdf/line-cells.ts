import type { PdfItem } from './drawn/pdf-item'

/** Of the text's size: no blank is that wide. */
export const BETWEEN_CELLS = 2
/** In points: the blanks of a justified line are as wide as each other. */
const EQUAL = 0.2

/** Where on a line each text begins that stands far from the one before it, as the cells of a row do. */
export function cellsOnLine(signs: readonly PdfItem[]): number[] {
  const gapBefore = ({ x }: PdfItem, at: number) => x - signs[at - 1]!.x - signs[at - 1]!.width
  const cells = [...signs.keys()].filter(
    (at) => at > 0 && gapBefore(signs[at]!, at) > BETWEEN_CELLS * signs[at]!.size,
  )
  // Few words may fill a narrow column.
  const gaps = cells.map((at) => gapBefore(signs[at]!, at))
  const isJustified =
    cells.length > 1 &&
    cells.length === signs.length - 1 &&
    Math.max(...gaps) - Math.min(...gaps) < EQUAL
  return isJustified ? [] : cells
}
