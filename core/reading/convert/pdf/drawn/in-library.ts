import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

/** Where a file of the library that reads PDFs lies. */
export const inLibrary = (path: string): string =>
  join(dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json')), path)
