import { withPdf } from './drawn/open-pdf'

/** Unpacking a scanned page takes its time: after so many, all others without a text count as such. */
const ENOUGH = 5

/** Which of these pages, from 1, show a picture. */
const picturePages = (bytes: Uint8Array, pages: readonly number[]): Promise<number[]> =>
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

/** Says that there is more than a reader sees; empty where the pages without a text are just empty. */
export async function picturesHint(bytes: Uint8Array, empty: readonly number[]): Promise<string> {
  const runs: [first: number, last: number][] = []
  const pages = await picturePages(bytes, empty)
  for (const page of pages) {
    const run = runs.at(-1)
    if (run?.[1] === page - 1) run[1] = page
    else runs.push([page, page])
  }
  if (pages.length === 0) return ''
  const list = runs.map(([first, last]) => (first === last ? first : `${first}–${last}`)).join(', ')
  return pages.length === 1
    ? `_Page ${list} is a picture: its text isn't in here. Ask your agent to transcribe it._`
    : `_Pages ${list} are pictures: their text isn't in here. Ask your agent to transcribe it._`
}
