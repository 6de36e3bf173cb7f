import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { temporaryFolderFor } from '../../core/system/temporary-folders'
import type { HiddenPage, Platform, PrintOptions } from '../platform/platform'

/** Inches, on all four sides. */
export const MARGIN = 0.7

/** Gives a page's PDF; `prepare` may still change it before. */
export type Print = (
  html: string,
  options: PrintOptions,
  prepare?: (page: HiddenPage) => Promise<void>,
) => Promise<Uint8Array>

/** Pages are loaded from a file: the browser refuses an address of more than 2 MB. */
export async function withPrinter<T>(
  platform: Platform,
  work: (print: Print) => Promise<T>,
): Promise<T> {
  const folder = await temporaryFolderFor('print')
  try {
    return await platform.withHiddenPage({ scripts: false }, (page) =>
      work(async (html, options, prepare) => {
        const file = join(folder, 'page.html')
        await writeFile(file, html)
        await page.load(file)
        await prepare?.(page)
        return page.pdf(options)
      }),
    )
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** The PDF of a page. */
export const printPage = (platform: Platform, html: string): Promise<Uint8Array> =>
  withPrinter(platform, (print) => print(html, { margin: MARGIN }))
