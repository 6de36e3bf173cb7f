import { withPdf } from '../../core/reading/convert/open-pdf'

/**
 * The page that each section of a printed report begins on, both from 1. The
 * browser names every place that a link leads to by its id. Empty when the PDF
 * can't be read.
 */
export const sectionPages = (pdf: Uint8Array): Promise<Map<number, number>> =>
  withPdf(pdf, async (document) => {
    const pages = new Map<number, number>()
    for (const [name, place] of Object.entries(await document.getDestinations())) {
      const section = /^section-(\d+)$/.exec(name)?.[1]
      const page = Array.isArray(place) && place[0]
      if (section && page) pages.set(Number(section), (await document.getPageIndex(page)) + 1)
    }
    return pages
  }).catch(() => new Map())
