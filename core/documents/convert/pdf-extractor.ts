import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'

export interface PdfItem {
  text: string
  /** Position on the page, growing upwards. */
  y: number
  size: number
  endsLine: boolean
}

/**
 * The text items of each page, in reading order. The library is loaded with the
 * first PDF; without its package for drawing it only needs these names to exist.
 */
export async function pdfPages(bytes: Uint8Array): Promise<PdfItem[][]> {
  const names = globalThis as Record<string, unknown>
  for (const name of ['DOMMatrix', 'Path2D', 'ImageData']) names[name] ??= class {}
  const { getDocument, GlobalWorkerOptions, VerbosityLevel } = await import(
    'pdfjs-dist/legacy/build/pdf.mjs'
  )
  GlobalWorkerOptions.workerSrc = pathToFileURL(inPackage('legacy/build/pdf.worker.mjs')).href
  const loading = getDocument({
    // The library takes the bytes for itself.
    data: new Uint8Array(bytes),
    verbosity: VerbosityLevel.ERRORS,
    isEvalSupported: false,
    disableFontFace: true,
    useSystemFonts: false,
    // Without these tables Chinese, Japanese and Korean text stays unread.
    cMapUrl: `${inPackage('cmaps')}/`,
    cMapPacked: true,
    standardFontDataUrl: `${inPackage('standard_fonts')}/`,
  })
  try {
    const document = await loading.promise
    const pages: PdfItem[][] = []
    for (let number = 1; number <= document.numPages; number++) {
      const page = await document.getPage(number)
      const { items } = await page.getTextContent()
      pages.push(items.flatMap((item) => ('str' in item ? [itemOf(item)] : [])))
      page.cleanup()
    }
    return pages
  } finally {
    await loading.destroy()
  }
}

function itemOf(item: {
  str: string
  transform: number[]
  height: number
  hasEOL: boolean
}): PdfItem {
  const [, , skew = 0, size = 0, , y = 0] = item.transform
  return { text: item.str, y, size: Math.hypot(skew, size) || item.height, endsLine: item.hasEOL }
}

const inPackage = (path: string): string =>
  join(dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json')), path)
