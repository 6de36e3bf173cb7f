import { readFile } from '../../../system/read-file'
import { withPdf } from './drawn/open-pdf'

/** The page of every named place that a PDF file's links can lead to, from 1. */
export const pdfPlaces = async (file: string): Promise<Map<string, number>> =>
  withPdf(await readFile(file), async (document) => {
    const pages = new Map<string, number>()
    for (const [name, place] of Object.entries(await document.getDestinations())) {
      const page = Array.isArray(place) && place[0]
      if (page) pages.set(name, (await document.getPageIndex(page)) + 1)
    }
    return pages
  })
