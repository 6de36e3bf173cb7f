import { type ClipsTarget, exportClips } from '../../core/reports/clips/export-clips'
import { dataUrl } from '../../core/reports/html/elements'
import { reportHtml } from '../../core/reports/html/report-html'
import { fitSlides, misfitWarning } from '../../core/reports/model/fit-slides'
import { pageReady } from '../../core/reports/model/page-ready'
import type { ReportModel } from '../../core/reports/model/report-model'
import type { Platform } from '../platform/platform'
import { numberLinks } from './number-links'
import { MARGIN, withPrinter } from './print-page'
import { sectionPages } from './section-pages'

/**
 * The report as its page shows it, with a picture for each clip. A document that
 * links to its own sections is printed twice: only then the pages are known.
 * What doesn't fit joins the report's problems.
 */
export async function reportPdf(
  platform: Platform,
  model: ReportModel,
  target: ClipsTarget,
): Promise<{ data: Uint8Array; clips: number }> {
  const clips = await exportClips(model, target)
  const pictures = new Map(
    [...clips].map(([n, { picture }]) => [n, picture && dataUrl('image/png', picture)]),
  )
  const html = reportHtml(model, pictures)
  const data = await withPrinter(platform, html, async (page) => {
    const options = { ownSize: true, backgrounds: true }
    if (model.form === 'deck') {
      await page.runOnDocument(pageReady)
      model.problems.push(...(await page.runOnDocument(fitSlides)).map(misfitWarning))
      return page.pdf(options)
    }
    const print = () => page.pdf({ ...options, margin: MARGIN })
    const first = await print()
    if (!html.includes('href="#section-')) return first
    await page.run(numberLinks, [...(await sectionPages(first))])
    return print()
  })
  return { data, clips: clips.size }
}
