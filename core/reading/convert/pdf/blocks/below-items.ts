import type { PrintedLine } from '../printed-lines'
import { gapBelow } from './line-spacing'
import { BEGINNING, endsEarly, isAtIndent, isItem, isOutsideCells } from './paragraph-indent'

/**
 * Text below a list: it begins where the items do, not where their words do, but for a first line that stands further
 * in, as all do in this text, or had room in the line above.
 */
export function beginsBelowItem(
  item: PrintedLine,
  above: PrintedLine,
  line: PrintedLine,
  next: PrintedLine | undefined,
  indent: number,
): boolean {
  const isOut = ({ x, left = x, size }: PrintedLine) => x - left < item.x - item.left! + size / 2
  if (!BEGINNING.test(line.text) || !isOutsideCells(line)) return false
  const isFirst = next?.page === line.page && isOut(next) && !isItem(next)
  const isUsual = isFirst && isOut(line) && next.x < line.x && isAtIndent(line, indent)
  return isUsual || ((isOut(line) || isFirst) && endsEarly(above, line))
}

/** Of the gap between two items: fonts may make one a little higher. */
const WIDER = 1.15

/** In lines: so far above may the last two items of a page stand, with its number between. */
const ITEMS_ABOVE = 6

/** How far apart the last two items above a place stand. */
function gapOfItems(lines: readonly PrintedLine[], index: number): number {
  for (let at = index; at > 0 && at > index - ITEMS_ABOVE; at--) {
    const [before, item] = [lines[at - 1]!, lines[at]!]
    if (isItem(before) && isItem(item) && before.page === item.page && gapBelow(before, item) > 0)
      return gapBelow(before, item)
  }
  return Number.POSITIVE_INFINITY
}

/** Whether a line stands further below an item than that one below the item before: no item goes on so. */
export function isBelowItems(lines: readonly PrintedLine[], index: number): boolean {
  const [item, line] = [lines[index - 1]!, lines[index]!]
  return (
    item.page === line.page &&
    isItem(item) &&
    !isItem(line) &&
    BEGINNING.test(line.text) &&
    endsEarly(item, line) &&
    gapBelow(item, line) > WIDER * gapOfItems(lines, index - 1)
  )
}
