import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { temporaryFolderFor } from '../../core/system/temporary-folders'
import type { Platform } from '../platform/platform'

/** Inches, on all four sides. */
const MARGIN = 0.7

/** The PDF of a page. It is loaded from a file: the browser refuses an address of more than 2 MB. */
export async function printPage(platform: Platform, html: string): Promise<Uint8Array> {
  const folder = await temporaryFolderFor('print')
  try {
    const file = join(folder, 'page.html')
    await writeFile(file, html)
    return await platform.withHiddenPage({ scripts: false }, async (page) => {
      await page.load(file)
      return page.pdf({ margin: MARGIN })
    })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
