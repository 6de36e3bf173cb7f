import { NOTE_SIZE } from '../across-pages'
import type { PdfItem } from '../drawn/pdf-item'
import { roomsOf } from './column-room'
import { haveSameColumns, isBeside, NEAR } from './ruled-grids'
import {
  isPageText,
  isRuledTable,
  type PagePart,
  type RuledCell,
  type RuledRow,
  type RuledTable,
} from './ruled-table'

type Page = readonly PagePart[]

/** Of the text's size: some programs leave as much free around a table. */
const AROUND = 3

/** These draw a row that a page's end cuts on both pages. */
const DRAWS_TWICE = /wkhtmltopdf/

/** Of a page's height: no page is so empty below a table that goes on on the next one. */
const MOST_FREE = 0.25

/** Of a table's text: "Participant 2" is that large, or bold, and no header of the page. */
const HEADING_SIZE = 1.3

/** Tables that go on on the next page, or in the next column: their header comes once, and a row that was cut is one. */
export function withTablesAcrossPages(
  pages: readonly Page[],
  [, end = 0, , top = 0]: readonly number[],
  program = '',
): void {
  const areDrawnTwice = DRAWS_TWICE.test(program)
  // The next page of a sheet may have the same rows' other columns.
  const isSheet = /"Calc"/.test(program)
  const isRunning = runningTexts(pages)
  // Where each person has a page, all of them may end far up.
  const bottom = Math.min(lowestOf(pages, isRunning), end + MOST_FREE * (top - end))
  const seen = new Set<string>()
  let open: RuledTable | null = null
  let header: RuledRow | null = null
  let isNewPage = false
  let topOfNotes = 0
  for (const page of pages) {
    isNewPage = true
    for (const part of page) {
      if (isPageText(part)) {
        // Headers, footers and notes may stand between a table's end on one page and its rest on the next.
        const isNote =
          open &&
          !isNewPage &&
          part.size < NOTE_SIZE * sizeOf(open) &&
          // In the next column, it is the caption of another table.
          part.y < open.grid.bottom
        const isHeading =
          open && !seen.has(part.text) && (part.isBold || part.size > HEADING_SIZE * sizeOf(open))
        seen.add(part.text)
        if (!isMark(part) && !isNote && (isHeading || !isRunning(part))) open = null
        continue
      }
      const isNextColumn = !isNewPage && open !== null && isBeside(open.grid, part.grid)
      const isNewPart = isNewPage || isNextColumn
      isNewPage = false
      const isRepeated = header !== null && textOf(part.rows[0]!) === textOf(header)
      const hasOthers = isSheet && !isRepeated && !beginsWithAnswers(part)
      const rest =
        open && isNewPart && !hasOthers && haveSameColumns(open.grid, part.grid) ? part : null
      if (rest && areDrawnTwice && open!.rows.length > 1) {
        const [first] = rest.rows.filter(({ cells }) => cells.some(isWritten))
        if (first && textOf(first) === textOf(open!.rows.at(-1)!)) open!.rows.pop()
      }
      const next: RuledRow | undefined = rest?.rows[isRepeated ? 1 : 0]
      const isRest =
        next &&
        (open!.rows.length === 1 ||
          // A page's last columns may end early. Two tables that stand beside each other begin at one height.
          (isRepeated && isNextColumn && part.grid.top > open!.grid.top + NEAR) ||
          (open!.grid.columns === part.grid.columns && !isRepeated) ||
          goesOn(open!, part, next) ||
          // Else it had room below the other one.
          open!.grid.bottom - Math.max(bottom, topOfNotes) < heightOf(next) + AROUND * sizeOf(part))
      if (isRepeated && isRest) part.rows.shift()
      if (isRest) join(open!, part, next)
      else header = part.rows[0]!
      open = part
      topOfNotes = notesBelow(part, page)
    }
  }
}

/** Whether a sheet's table has no titles: they are no numbers, and don't come again below. */
const beginsWithAnswers = ({ grid, rows: [first, ...others] }: RuledTable): boolean =>
  grid.hasColumnsDrawn &&
  first!.cells.some((cell, at) => {
    const text = textIn(cell)
    return text && (FIGURE.test(text) || others.some(({ cells }) => textIn(cells[at]!) === text))
  })

/** A blank, a page's number, or a sign or number of a list: some programs draw those of all a page's lists last. */
const isMark = ({ text }: PdfItem): boolean => /^(?:[\s•]*|\s*\.?\d{1,3}\.?\s*)$/.test(text)

/** Where the footnotes of a table's page begin. */
const notesBelow = (table: RuledTable, page: Page): number =>
  page.reduce(
    (top, part) =>
      isPageText(part) &&
      part.text.trim() &&
      part.y < table.grid.bottom &&
      part.size < NOTE_SIZE * sizeOf(table)
        ? Math.max(top, part.y + part.size)
        : top,
    0,
  )

const heightOf = ({ cells: [cell] }: RuledRow): number => cell!.place.top - cell!.place.bottom

/** The rows of a table's rest are its own. */
function join(open: RuledTable, rest: RuledTable, next: RuledRow): void {
  const { told, cells } = open.rows.at(-1)!
  const isCut = goesOn(open, rest, next)
  for (const row of rest.rows) row.told = { ...row.told, table: told.table }
  if (!isCut) return
  next.told = told
  for (const [at, cell] of next.cells.entries()) cell.id = cells[at]!.id
}

const isWritten = (cell: RuledCell | undefined): boolean => cell!.items.length > 0

/**
 * Whether a table's last row was cut: some of its cells have ended, and the others go on from its lowest line, which
 * had no room for their next word. A row without a label, where all others have one, is no other row either.
 */
function goesOn({ grid, rows }: RuledTable, rest: RuledTable, row: RuledRow): boolean {
  const above = rows.at(-1)!
  if (above.cells.length !== row.cells.length) return false
  const others = [...rows, ...rest.rows].filter((each) => each !== row)
  if (!isWritten(row.cells[0]) && others.every(({ cells }) => isWritten(cells[0]))) return true
  const roomIn = roomsOf(
    grid,
    [...rows, ...rest.rows].flatMap(({ cells }) => cells),
  )
  const pairs = row.cells.map((cell, at) => [above.cells[at]!, cell] as const)
  const rests = pairs.filter(([, cell]) => isWritten(cell))
  const ended = pairs.filter(([above, cell]) => isWritten(above) && !isWritten(cell))
  // A blank behind the last text may stand further below.
  const lowest = Math.min(...above.cells.map((cell) => lastOf(cell)?.y ?? Number.POSITIVE_INFINITY))
  const areRests = rests.every(([above, cell]) => {
    const last = lastOf(above)
    // "26 min" has no other time below it, nor a header any figure.
    const isOther = rows.length === 1 || FIGURE.test(above.items[0]?.text ?? '')
    if (last && isOther && FIGURE.test(cell.items[0]!.text)) return false
    return last
      ? last.y < lowest + last.size / 2 && !hadRoom(above, cell, roomIn(above.place))
      : ended.length > 0
  })
  return (
    areRests && (ended.length > 0 || rests.some(([above, cell]) => isWithinSentence(above, cell)))
  )
}

const FIGURE = /^\s*[-−–+]?\d/

const lastOf = ({ items }: RuledCell): PdfItem | undefined =>
  items.findLast(({ text }) => text.trim())

const isWithinSentence = (above: RuledCell, { items: [first] }: RuledCell): boolean =>
  /^\s*\p{Ll}/u.test(first!.text) && !/[.!?]\s*$/.test(lastOf(above)?.text ?? '')

/** Whether the first word of a cell had fitted in the last line above it. */
function hadRoom(above: RuledCell, { items: [first] }: RuledCell, room: number): boolean {
  const last = lastOf(above)!
  const line = above.items.filter(({ y }) => Math.abs(y - last.y) < last.size / 2)
  const start = Math.min(...line.map(({ x }) => x))
  const end = Math.max(...line.map(({ x, width }) => x + width))
  const [word = ''] = /^\S+/.exec(first!.text.trimStart()) ?? []
  return end - start + last.size / 4 + (word.length / first!.text.length) * first!.width < room
}

const textIn = ({ items }: RuledCell): string =>
  items
    .map(({ text }) => text)
    .join('')
    .replace(/\s+/g, '')

const textOf = ({ cells }: RuledRow): string => cells.map(textIn).join('|')

const sizeOf = ({ rows }: RuledTable): number =>
  rows.flatMap(({ cells }) => cells.flatMap(({ items }) => items[0]?.size ?? []))[0] ?? 0

/** What stands in one place on several pages, maybe with another number. */
function runningTexts(pages: readonly Page[]): (item: PdfItem) => boolean {
  const keyOf = ({ text, x, y }: PdfItem) =>
    `${Math.round(y)} ${/\d/.test(text) ? '' : Math.round(x)} ${text.replace(/\d+/g, '0')}`
  const counts = new Map<string, number>()
  for (const page of pages)
    for (const key of new Set(page.flatMap((part) => (isRuledTable(part) ? [] : keyOf(part)))))
      counts.set(key, (counts.get(key) ?? 0) + 1)
  return (item) => (counts.get(keyOf(item)) ?? 0) > 1
}

/** Down to there the pages are filled. */
function lowestOf(pages: readonly Page[], isRunning: (item: PdfItem) => boolean): number {
  let lowest = Number.POSITIVE_INFINITY
  for (const part of pages.flat())
    if (isRuledTable(part)) lowest = Math.min(lowest, part.grid.bottom)
    else if (part.text.trim() && !isRunning(part)) lowest = Math.min(lowest, part.y)
  return lowest
}
