import type { PDFDocumentProxy } from 'pdfjs-dist'
import { withFontSigns } from '../symbol-font'
import { withPdf } from './open-pdf'
import { withFormAnswers } from './pdf-answers'

/** Several at once, since each waits for others of the library's steps. */
const PAGES_AT_ONCE = 8

/** Chinese radicals and joined Arabic letters that look like the ones people type. */
const DRAWN_FORMS = /[\u2f00-\u2fd5\ufe70-\ufefc]+/g

export interface PdfItem {
  text: string
  x: number
  /** Position on the page, growing upwards. */
  y: number
  width: number
  size: number
  isRightToLeft: boolean
  endsLine: boolean
}

/** The text items of each page with what was filled in, in reading order. */
export const pdfPages = (bytes: Uint8Array): Promise<PdfItem[][]> =>
  withPdf(bytes, async (document) => {
    const pages: PdfItem[][] = []
    for (let first = 1; first <= document.numPages; first += PAGES_AT_ONCE) {
      const count = Math.min(PAGES_AT_ONCE, document.numPages - first + 1)
      const numbers = Array.from({ length: count }, (_, index) => first + index)
      pages.push(...(await Promise.all(numbers.map((number) => pageItems(document, number)))))
    }
    return pages
  })

async function pageItems(document: PDFDocumentProxy, number: number): Promise<PdfItem[]> {
  const page = await document.getPage(number)
  const [{ items }, notes] = await Promise.all([page.getTextContent(), page.getAnnotations()])
  page.cleanup()
  return withFormAnswers(
    withoutSoftHyphens(items.flatMap((item) => ('str' in item ? [itemOf(item)] : []))),
    notes,
  )
}

/** Browsers draw a word's soft hyphens as blanks without a width: "infor mation" would be two words. */
const withoutSoftHyphens = (items: PdfItem[]): PdfItem[] =>
  items.map((item, at) => {
    const before = items[at - 1]
    const isFalse =
      /^ \S/.test(item.text) &&
      before?.y === item.y &&
      /\S$/.test(before.text) &&
      Math.abs(item.x - before.x - before.width) < item.size / 20
    return isFalse ? { ...item, text: item.text.slice(1) } : item
  })

function itemOf(item: {
  str: string
  dir: string
  transform: number[]
  width: number
  height: number
  hasEOL: boolean
}): PdfItem {
  const [, , skew = 0, size = 0, x = 0, y = 0] = item.transform
  return {
    text: withFontSigns(item.str).replace(DRAWN_FORMS, (signs) => signs.normalize('NFKC')),
    x,
    y,
    width: item.width,
    size: Math.hypot(skew, size) || item.height,
    isRightToLeft: item.dir === 'rtl',
    endsLine: item.hasEOL,
  }
}
