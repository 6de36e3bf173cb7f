import type { PdfItem } from '../drawn/pdf-item'
import { numberOfPart } from './told-order'

/** Of the text's size: words of one text stand closer. */
const APART = 1

const areApart = (item: PdfItem, next: PdfItem): boolean =>
  Math.max(next.x - item.x - item.width, item.x - next.x - next.width) > APART * item.size

/**
 * Where a page's end cuts texts that stand side by side, as cards, what is left of two may be in one line, as a name and
 * its date would be. They are two where the text goes on from one to the other on another page.
 */
export function withRestsApart(pages: readonly PdfItem[][]): PdfItem[][] {
  const numbers = pages.map((items) => [...new Set(items.map(({ part }) => numberOfPart(part)))])
  return pages.map((items, page) => {
    const around = [numbers[page - 1] ?? [], numbers[page + 1] ?? []].flat()
    const written = items.filter(({ text }) => text.trim())
    const ends = new Set(
      written.filter((item, at) => {
        const next = written[at + 1]
        if (!next || item.part === next.part || (item.told && next.told)) return false
        const [first, last] = [item, next].map((each) => numberOfPart(each.part))
        return areApart(item, next) && around.some((part) => part >= first! && part <= last!)
      }),
    )
    return items.map((item) => (ends.has(item) ? { ...item, endsLine: true } : item))
  })
}
