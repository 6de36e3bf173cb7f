/*
 * Exports a report as PDF, PowerPoint or Word. The report is rendered to a model first, since the
 * suggested file name comes from it; the picker follows, and only a chosen path leads to clips and
 * a written file. PDF goes through the hidden browser page, the two others through `writeOffice`.
 * Both work on the same model, whose list of problems can grow on the way, and the result tells
 * just what was added.
 */
import { join } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import { basename, dirname, slugify } from '../../core/base/text'
import type { Workspace } from '../../core/kernel/model/workspace'
import { reportPath } from '../../core/records/files/list-reports'
import { type ClipsTarget, clipsFolder } from '../../core/reports/clips/export-clips'
import { writeOffice } from '../../core/reports/export-report'
import type { ReportModel } from '../../core/reports/model/report-model'
import type { ToPng } from '../../core/reports/office/office-image'
import { renderModel } from '../../core/reports/render/render-report'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { savingTo } from '../../core/system/saving-to'
import type { App } from '../app'
import type { SavedReport } from '../bridge/channels'
import type { Platform } from '../platform/platform'
import { warmPrinter } from './print-page'
import { reportPdf } from './report-pdf'
import { sectionPages } from './section-pages'

/**
 * The keys are both the accepted formats and the file endings; the values are the names that the
 * researcher reads.
 */
const REPORT_SAVE = { pdf: 'PDF', pptx: 'PowerPoint', docx: 'Word' } as const

/**
 * `hasOwn` rather than `in`, which would also accept inherited names such as `toString`.
 */
const isFormat = (format: string): format is keyof typeof REPORT_SAVE =>
  Object.hasOwn(REPORT_SAVE, format)

/** Without an ending. */
const fileName = ({ title, study }: ReportModel, report: string): string =>
  slugify(title) || `${slugify(study) || 'study'}-${basename(dirname(reportPath(report)))}`

/** Asks where to; null when the researcher cancelled. */
export async function saveReport(
  { platform, clips: cache }: Pick<App, 'platform' | 'clips'>,
  workspace: () => Workspace,
  report: string,
  format: string,
): Promise<SavedReport | null> {
  if (!isFormat(format))
    throw new ReadableError(`Reports export as PDF, PowerPoint or Word, not ${format}.`)
  // Taken once, before the first wait, so that the whole export works on one Workspace even if
  // another is opened meanwhile.
  const open = workspace()
  if (format === 'pdf') {
    // Not awaited: it starts up while the report renders and the picker is open.
    warmPrinter(platform)
    void sectionPages(new Uint8Array()) // what reads them takes a while to start too
  }
  // In a printed document, links hold the room for a page number from the start.
  const pages = format === 'pdf' ? new Map() : undefined
  const model = await renderModel(open, report, { pages })
  // A copy, because making the file adds to `model.problems` itself; the same array would hide
  // what is new.
  const known = [...model.problems]
  const program = REPORT_SAVE[format]
  const file = await platform.pickSavePath({
    title: `Export report as ${program}`,
    path: join(platform.folders.downloads, `${fileName(model, report)}.${format}`),
    filter: { name: program, extensions: [format] },
  })
  // Nothing has been cut or written until here, so a cancel leaves nothing behind.
  if (!file) return null
  // The folder for clips is derived from the chosen file, so it can't be known before the picker
  // answers.
  const clips = { dir: clipsFolder(file), cache }
  // Making the report lies inside `savingTo` as well, not just the writing.
  const made = await savingTo(file, async () => {
    const written = await writtenReport(platform, model, { format, clips })
    await writeFileAtomic(file, written.data)
    return written
  })
  // Problems are compared by their text: a new one that reads the same as a known one is left out.
  return {
    file,
    clips: made.clips,
    clipsFolder: made.clips > 0 ? clips.dir : null,
    problems: model.problems.filter((problem) => !known.includes(problem)),
  }
}

const writtenReport = (
  platform: Platform,
  model: ReportModel,
  { format, clips }: { format: keyof typeof REPORT_SAVE; clips: ClipsTarget },
): Promise<{ data: Uint8Array; clips: number }> =>
  format === 'pdf'
    ? reportPdf(platform, model, clips)
    : writeOffice(model, format, { toPng: imageToPng(platform), clips })

const imageToPng =
  (platform: Platform): ToPng =>
  (url, width, height) => {
    // `data:image/png;base64,AAAA` gives the head `data:image/png;base64` and the data `AAAA`; the
    // type below is then `image/png`.
    const [head = '', data = ''] = url.split(',', 2)
    const type = /^data:([^;]+)/.exec(head)?.[1] ?? ''
    return platform.drawImage({ data: Buffer.from(data, 'base64'), type }, { width, height })
  }
