import { basename, compareTitles } from '../../base/text'
import { lookInside } from '../../kernel/inside'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { metaOf, type ReportMeta } from '../../reports/model/report-meta'
import { ReportError } from '../model/errors'
import type { ReportRow } from '../model/overview-records'
import { pathForm } from '../model/paths'
import { frontFile } from './parsed-text'
import { subfolders } from './subfolders'

/** Reads what `core/reports/` writes, as far as research records show it. */

export const REPORTS_AREA = 'reports'
export const REPORT_FILE = 'report.md'

export const REPORT_PATH = pathForm('studies/*/reports/*/report.md')

/** A report's file, named by its folder or by itself. */
export function reportPath(ref: string): string {
  const folder = ref.replace(/\/+$/, '')
  const path = folder.endsWith('/report.md') ? folder : `${folder}/report.md`
  if (!REPORT_PATH.test(path))
    throw new ReportError(
      `Not a report: ${ref}. Reports are studies/<study>/reports/<name>/report.md.`,
    )
  return path
}

const frontOf = async (workspace: ReadOnlyWorkspace, folder: string) =>
  (await parsedFile(workspace, `${folder}/${REPORT_FILE}`, frontFile))?.map

/** Null when the folder has no `report.md` that can be read. */
export async function reportAt(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<ReportRow | null> {
  const front = await frontOf(workspace, folder)
  if (!front) return null
  const { title, form, date } = metaOf(front)
  return {
    folder,
    path: `${folder}/${REPORT_FILE}`,
    title: title || basename(folder),
    form,
    date,
    by: front.source === 'agent' ? 'agent' : 'researcher',
  }
}

/** A Study's reports by title. */
export async function listReports(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ReportRow[]> {
  const folders = await subfolders(workspace, `${study}/${REPORTS_AREA}`)
  const reports = await Promise.all(folders.map((folder) => reportAt(workspace, folder)))
  return reports.filter((report) => report !== null).sort((a, b) => compareTitles(a.title, b.title))
}

/** The brand that a Study's latest report names, or null: its Analyses draw in it. */
export const latestReportBrand = async (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<string | null> => (await latestReport(workspace, study))?.brand ?? null

/** The one of the latest day; among those, the one saved last. */
export async function latestReport(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ReportMeta | null> {
  const folders = await subfolders(workspace, `${study}/${REPORTS_AREA}`).catch(() => [])
  let latest = { day: '', saved: -1, meta: null as ReportMeta | null }
  for (const folder of folders) {
    const front = await frontOf(workspace, folder)
    if (!front) continue
    const meta = metaOf(front)
    const day = meta.date ?? ''
    const file = await lookInside(workspace.root, `${folder}/${REPORT_FILE}`)
    const saved = file?.mtimeMs ?? 0
    if (day > latest.day || (day === latest.day && saved > latest.saved))
      latest = { day, saved, meta }
  }
  return latest.meta
}
