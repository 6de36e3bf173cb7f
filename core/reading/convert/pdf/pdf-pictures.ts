import { withPdf } from './drawn/open-pdf'

/** Unpacking a scanned page takes its time: after so many, all others without a text count as such. */
const ENOUGH = 5

/** Which of these pages, from 1, show a picture. */
export const picturePages = (bytes: Uint8Array, pages: readonly number[]): Promise<number[]> =>
  withPdf(bytes, async (document) => {
    const { OPS } = await import('pdfjs-dist/legacy/build/pdf.mjs')
    const drawing = new Set([
      OPS.paintImageXObject,
      OPS.paintImageMaskXObject,
      OPS.paintImageXObjectRepeat,
      OPS.paintImageMaskXObjectRepeat,
      OPS.paintImageMaskXObjectGroup,
      OPS.paintInlineImageXObject,
      OPS.paintInlineImageXObjectGroup,
    ])
    const found: number[] = []
    for (const number of pages) {
      if (found.length < ENOUGH) {
        const page = await document.getPage(number)
        const { fnArray } = await page.getOperatorList()
        page.cleanup()
        if (!fnArray.some((step) => drawing.has(step))) continue
      }
      found.push(number)
    }
    return found
  })
