import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { temporaryFolderFor } from '../../core/system/temporary-folders'
import type { HiddenPage, Platform } from '../platform/platform'

/** Inches, on all four sides. */
export const MARGIN = 0.7

const WITHOUT_SCRIPTS = { scripts: false }

/**
 * Shows a page for as long as `print` works on it. It is loaded from a file: the
 * browser refuses an address of more than 2 MB.
 */
export async function withPrinter<T>(
  platform: Platform,
  html: string,
  print: (page: HiddenPage) => Promise<T>,
): Promise<T> {
  const folder = await temporaryFolderFor('print')
  try {
    const file = join(folder, 'page.html')
    await writeFile(file, html)
    return await platform.withHiddenPage(WITHOUT_SCRIPTS, async (page) => {
      await page.load(file)
      return print(page)
    })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** The browser that prints takes a while to start: it can while the researcher picks a place. */
export const warmPrinter = (platform: Platform): void =>
  void platform.withHiddenPage(WITHOUT_SCRIPTS, async () => {}).catch(() => undefined)

/** The PDF of a page. */
export const printPage = (platform: Platform, html: string): Promise<Uint8Array> =>
  withPrinter(platform, html, (page) => page.pdf({ margin: MARGIN }))
