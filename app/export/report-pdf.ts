import type { Workspace } from '../../core/kernel/model/workspace'
import { type ClipsTarget, exportClips, keepClips } from '../../core/reports/clips/export-clips'
import { dataUrl } from '../../core/reports/html/elements'
import { reportHtml } from '../../core/reports/html/report-html'
import { fitSlides, misfitWarning } from '../../core/reports/model/fit-slides'
import { pageReady } from '../../core/reports/model/page-ready'
import { renderReport } from '../../core/reports/render/render-report'
import type { HiddenPage, Platform } from '../platform/platform'
import { MARGIN, withPrinter } from './print-page'
import { sectionPages } from './section-pages'

export interface ReportPdf {
  data: Uint8Array
  /** How many were cut. */
  clips: number
  problems: string[]
}

/**
 * The report as its page shows it, with a picture for each clip. A document that
 * links to its own sections is printed twice: only then the pages are known.
 */
export async function reportPdf(
  platform: Platform,
  workspace: Workspace,
  report: string,
  target: ClipsTarget,
): Promise<ReportPdf> {
  // Links hold the room for a page number from the start.
  const { model } = await renderReport(workspace, report, { pages: new Map() })
  const clips = await exportClips(model, target)
  const pictures = new Map(
    [...clips].map(([n, { picture }]) => [n, picture && dataUrl('image/png', picture)]),
  )
  const { problems } = model
  const done = (data: Uint8Array) => ({ data, clips: clips.size, problems })

  return withPrinter(platform, async (print) => {
    const options = { ownSize: true, backgrounds: true }
    const page = reportHtml(model, pictures)
    if (model.form === 'deck') {
      const fit = async (hidden: HiddenPage) => {
        await hidden.runOnDocument(pageReady)
        problems.push(...(await hidden.runOnDocument(fitSlides)).map(misfitWarning))
      }
      return done(await print(page, options, fit))
    }
    const first = await print(page, { ...options, margin: MARGIN })
    if (!page.includes('href="#section-')) return done(first)
    const pages = await sectionPages(first)
    const again = await renderReport(workspace, report, pages.size > 0 ? { pages } : {})
    keepClips(again.model, clips)
    return done(await print(reportHtml(again.model, pictures), { ...options, margin: MARGIN }))
  })
}
