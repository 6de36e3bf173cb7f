import { join } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import { basename, slugify } from '../../core/base/text'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { type ClipsTarget, clipsFolder } from '../../core/reports/clips/export-clips'
import { exportReport } from '../../core/reports/export-report'
import type { ReportSummary } from '../../core/reports/model/report-summary'
import type { ToPng } from '../../core/reports/office/office-image'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { savingTo } from '../../core/system/saving-to'
import type { App } from '../app'
import type { SavedReport } from '../bridge/channels'
import type { Platform } from '../platform/platform'
import { warmPrinter } from './print-page'
import { type ReportPdf, reportPdf } from './report-pdf'
import { sectionPages } from './section-pages'

const REPORT_SAVE = { pdf: 'PDF', pptx: 'PowerPoint', docx: 'Word' } as const

const isFormat = (format: string): format is keyof typeof REPORT_SAVE =>
  Object.hasOwn(REPORT_SAVE, format)

/** Without an ending. */
const fileName = ({ title, study, folder }: ReportSummary): string =>
  slugify(title) || `${slugify(study.name) || 'study'}-${basename(folder)}`

/** Asks where to; null when the researcher cancelled. */
export async function saveReport(
  { platform, clips: cache }: Pick<App, 'platform' | 'clips'>,
  workspace: () => Workspace,
  report: string,
  format: string,
): Promise<SavedReport | null> {
  if (!isFormat(format))
    throw new ReadableError(`Reports export as PDF, PowerPoint or Word, not ${format}.`)
  const open = workspace()
  if (format === 'pdf') {
    warmPrinter(platform)
    void sectionPages(new Uint8Array()) // what reads them takes a while to start too
  }
  const view = await runResearch(open, 'readReport', report)
  const program = REPORT_SAVE[format]
  const file = await platform.pickSavePath({
    title: `Export report as ${program}`,
    path: join(platform.folders.downloads, `${fileName(view)}.${format}`),
    filter: { name: program, extensions: [format] },
  })
  if (!file) return null
  const clips = { dir: clipsFolder(file), cache }
  const made = await savingTo(file, async () => {
    const written = await writtenReport(platform, open, report, { format, clips })
    await writeFileAtomic(file, written.data)
    return written
  })
  return {
    file,
    clips: made.clips,
    clipsFolder: made.clips > 0 ? clips.dir : null,
    problems: made.problems.filter((problem) => !view.problems.includes(problem)),
  }
}

async function writtenReport(
  platform: Platform,
  workspace: Workspace,
  report: string,
  { format, clips }: { format: keyof typeof REPORT_SAVE; clips: ClipsTarget },
): Promise<ReportPdf> {
  if (format === 'pdf') return reportPdf(platform, workspace, report, clips)
  const toPng = imageToPng(platform)
  const { view, data, problems } = await exportReport(workspace, report, format, { toPng, clips })
  return { data, clips: view.clips, problems }
}

const imageToPng =
  (platform: Platform): ToPng =>
  (url, width, height) => {
    const [head = '', data = ''] = url.split(',', 2)
    const type = /^data:([^;]+)/.exec(head)?.[1] ?? ''
    return platform.drawImage({ data: Buffer.from(data, 'base64'), type }, { width, height })
  }
