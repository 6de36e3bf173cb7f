import type { Span } from './cell-texts'
import type { TextRow } from './open-rows'
import { WIDER } from './page-gaps'

const widthOf = ([left, right]: Span): number => right - left

const betweenCells = (cells: TextRow['cells']): Span[] =>
  cells.slice(1).map(({ left }, at) => [cells[at]!.right, left])

const WORD = /^\p{L}+[.,:]?$/u

/** Below a table, the blanks of a justified line may stand where its columns part: all are as wide as each other. */
export function isJustified({ cells }: TextRow): boolean {
  const between = betweenCells(cells).map(widthOf)
  const blanks = cells.flatMap(({ gaps }) => gaps.map(widthOf))
  const areWords =
    between.length > 2 &&
    between.every((width) => width < cells[0]!.size) &&
    cells.every(({ text }) => WORD.test(text))
  const widest = WIDER * Math.min(...blanks, ...(areWords ? between : []))
  return (
    cells.length > 1 && (blanks.length > 0 || areWords) && between.every((width) => width < widest)
  )
}

/** In points: below figures, words that stand as far from each other as these are a justified line, too. */
const EQUAL = 0.2

export function hasEqualBlanks({ cells }: TextRow): boolean {
  const between = betweenCells(cells).map(widthOf)
  return (
    between.length > 1 &&
    Math.max(...between) - Math.min(...between) < EQUAL &&
    cells.every(({ text }) => WORD.test(text))
  )
}

/** How wide the blanks of a line are, if all are as wide as each other. */
function blankOf({ cells }: TextRow): number | null {
  const blanks = [...betweenCells(cells), ...cells.flatMap(({ gaps }) => gaps)].map(widthOf)
  const [least, most] = [Math.min(...blanks), Math.max(...blanks)]
  return blanks.length > 1 && most - least < EQUAL ? most : null
}

/**
 * The lines of a narrow justified text as one cell each, though the few words of several may begin below each other:
 * each line has blanks of its own width, and no table's rows do.
 */
export function withJustifiedLines(rows: readonly TextRow[]): TextRow[] {
  const blanks = rows.map(blankOf)
  return rows.map((row, at) => {
    const own = blanks[at]!
    const isText = [at - 1, at + 1].some((beside) => {
      const other = blanks[beside] ?? null
      return rows[beside]?.page === row.page && other !== null && Math.abs(other - own) > EQUAL
    })
    return own !== null && row.cells.length > 1 && isText
      ? { ...row, cells: [wholeLine(row)] }
      : row
  })
}

const wholeLine = ({ cells }: TextRow): TextRow['cells'][0] => ({
  ...cells[0]!,
  text: cells.map(({ text }) => text).join(' '),
  right: cells.at(-1)!.right,
  gaps: [...betweenCells(cells), ...cells.flatMap(({ gaps }) => gaps)],
})
