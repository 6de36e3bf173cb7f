import type { TextItem, TextMarkedContent } from 'pdfjs-dist/types/src/display/api'

/** Of the text's size: a blank is no wider, but for those of a justified line. */
const WIDEST_BLANK = 1
/** So many blanks are drawn for each gap as wide as one. */
const MOST = 4

/** What the library tells of a page's text. */
export type LibraryText = TextItem | TextMarkedContent

/** Whether it is room between two words where no blank was drawn, as the mended library tells it. */
export const isGap = (item: LibraryText | undefined): boolean =>
  item !== undefined && 'str' in item && item.str === '\f'

/**
 * A page's words, with whether each was set apart from the one before it: a program that draws the blanks between its
 * words draws none between the cells of a table, however close they stand.
 */
export function withWordsApart(items: readonly LibraryText[]): LibraryText[] {
  let [drawn, left] = [0, 0]
  for (const [at, item] of items.entries()) {
    if (!('str' in item)) continue
    if (item.str === ' ') drawn++
    const [before, next] = [items[at - 1], items[at + 1]]
    if (!isGap(item) || !before || !next || !('str' in before) || !('str' in next)) continue
    const width = next.transform[4] - before.transform[4] - before.width
    if (width < WIDEST_BLANK * next.height) left++
  }
  if (drawn <= MOST * left) return [...items]
  return items.map((item, at) => ({ ...item, isApart: isGap(items[at - 1]) }))
}
