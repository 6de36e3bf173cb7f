import { NEXT_COLUMN } from '../column-edges'
import type { PdfItem } from '../drawn/pdf-item'
import type { RuledGrid } from './ruled-grids'
import type { RuledPage } from './ruled-tables'

/** A column of a page's text, as if it were a page of its own. */
export interface TextColumn extends RuledPage {
  /** The number of its page, and how far it was moved there to begin where the first column does. */
  of: number
  moved: number
}

interface Start {
  /** Its first text, in the order in which they are drawn. */
  first: number
  left: number
}

/** In points. */
const PADDING = 10
/** In lines: more are no footer below the columns. */
const MOST_BELOW = 2

/** All columns of the pages' text: a table that one of them cuts goes on in the next one, as it does on the next page. */
export function inColumns(pages: readonly RuledPage[]): TextColumn[] {
  const all = pages.map(({ words, items }) => columnsIn(words ?? items))
  const lefts = all.flatMap((starts) => starts.map(({ left }) => left))
  // Where a table fills a column, its texts begin a little further in than those of other pages do.
  const edgeOf = (left: number) =>
    Math.min(...lefts.filter((other) => Math.abs(other - left) < PADDING))
  return pages.flatMap((page, of) => {
    const texts = page.words ?? page.items
    const starts = all[of]!
    if (starts.length < 2) return { ...page, of, moved: 0 }
    return starts.map(({ first, left }, at): TextColumn => {
      const next = starts[at + 1]
      const moved = edgeOf(left) - edgeOf(starts[0]!.left)
      const isHere = (place: number) =>
        (at === 0 || place > left - 1) && (!next || place < next.left - 1)
      return {
        ...{ of, moved, view: page.view, words: null },
        items: texts.slice(first, next?.first).map((text) => ({ ...text, x: text.x - moved })),
        grids: page.grids.filter((grid) => isHere(grid.left)).map((grid) => movedBy(grid, -moved)),
        rules: page.rules
          .filter(({ from }) => isHere(from))
          .map((rule) => ({ ...rule, from: rule.from - moved, to: rule.to - moved })),
      }
    })
  })
}

export const movedBy = (grid: RuledGrid, away: number): RuledGrid =>
  away === 0
    ? grid
    : {
        ...{ ...grid, left: grid.left + away, right: grid.right + away },
        columns: grid.columns.map((place) => place + away),
        cells: grid.cells.map((cell) => ({
          ...{ ...cell, left: cell.left + away, right: cell.right + away },
        })),
      }

/** Where the columns begin: above the end of the one before, and right of all that stands beside them. */
function columnsIn(texts: readonly PdfItem[]): Start[] {
  const starts: Start[] = [{ first: 0, left: 0 }]
  let above: PdfItem | undefined
  // Some programs draw a page's number before its text.
  let begun = 0
  for (const [first, text] of texts.entries()) {
    if (!text.text.trim()) continue
    const isFurtherUp = above !== undefined && text.y > above.y + NEXT_COLUMN * text.size
    const isNext = isFurtherUp && text.x > above!.x
    if (isFurtherUp && !isNext && starts.length === 1) begun = first
    above = text
    if (!isNext) continue
    const isWritten = (each: PdfItem) => each.text.trim() !== '' && each.y < text.y + text.size
    const column = texts.slice(Math.max(begun, starts.at(-1)!.first), first).filter(isWritten)
    const bottom = Math.min(...column.map(({ y }) => y))
    const right = Math.max(...column.map(({ x, width }) => x + width))
    // Some programs draw a page's header last.
    const rest = texts.slice(first).filter(isWritten)
    const beside = rest.filter(({ y, size }) => y > bottom - size / 2)
    // The next column may be the longer one.
    const isBelow = (each: PdfItem) => !beside.includes(each) && each.x < right
    const below = new Set(rest.filter(isBelow).map(({ y }) => y))
    if (below.size > MOST_BELOW || beside.some(({ x }) => x < right)) continue
    starts.at(-1)!.left = Math.min(...column.map(({ x }) => x))
    starts.push({ first, left: Math.min(...beside.map(({ x }) => x)) })
  }
  return starts
}
