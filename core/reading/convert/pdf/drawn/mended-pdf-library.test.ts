import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'
import { mended } from './mended-pdf-library'

test('each place that is put right in the library is found in it', async () => {
  const path = createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.worker.mjs')
  expect(mended(await readFile(path, 'utf8'))).not.toBeNull()
  expect(mended('a later version, written anew')).toBeNull()
})
