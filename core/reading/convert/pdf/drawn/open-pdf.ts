import { createRequire, Module } from 'node:module'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { inLibrary } from './in-library'
import { loadMendedLibrary } from './mended-pdf-library'

/** The library puts one of its own in its place, with which every list of the program grows more slowly. */
const { push } = Array.prototype

/** Loading its package for drawing takes the library longer than reading most PDFs, and nothing is drawn here. */
function leaveOutDrawing(): void {
  const load = createRequire(inLibrary('package.json'))
  try {
    const path = load.resolve('@napi-rs/canvas')
    load.cache[path] ??= Object.assign(new Module(path), { loaded: true })
  } catch {
    // It isn't there.
  }
}

/**
 * Opens a PDF for as long as `work` reads it. The library is loaded with the
 * first one; without its package for drawing it only needs these names to exist.
 */
export async function withPdf<T>(
  bytes: Uint8Array,
  work: (document: PDFDocumentProxy) => Promise<T>,
): Promise<T> {
  const names = globalThis as Record<string, unknown>
  for (const name of ['DOMMatrix', 'Path2D', 'ImageData']) names[name] ??= class {}
  leaveOutDrawing()
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  await loadMendedLibrary(inLibrary('legacy/build/pdf.worker.mjs'))
  Object.defineProperty(Array.prototype, 'push', { value: push })
  const loading = getDocument({
    // The library takes the bytes for itself.
    data: new Uint8Array(bytes),
    verbosity: VerbosityLevel.ERRORS,
    isEvalSupported: false,
    disableFontFace: true,
    useSystemFonts: false,
    // Without these tables Chinese, Japanese and Korean text stays unread.
    cMapUrl: `${inLibrary('cmaps')}/`,
    cMapPacked: true,
    standardFontDataUrl: `${inLibrary('standard_fonts')}/`,
  })
  try {
    return await work(await loading.promise)
  } finally {
    await loading.destroy()
  }
}
