import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { inBackground } from '../../core/reading/convert/in-background'
import { sectionOfHref } from '../../core/reports/model/headings'
import { temporaryFolderFor } from '../../core/system/temporary-folders'

/**
 * The page that each section of a printed report begins on, both from 1. The
 * browser names every place that a link leads to by its id. Empty when the PDF
 * can't be read.
 */
export async function sectionPages(pdf: Uint8Array): Promise<Map<number, number>> {
  const folder = await temporaryFolderFor('pages')
  try {
    const file = join(folder, 'report.pdf')
    await writeFile(file, pdf)
    const places = [...(await inBackground('pdfPlaces', file))]
    return new Map(
      places.flatMap(([name, page]) => {
        const section = sectionOfHref(`#${name}`)
        return section ? [[section, page]] : []
      }),
    )
  } catch {
    return new Map()
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
