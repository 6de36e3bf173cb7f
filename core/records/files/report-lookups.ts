/*
 * Resolves references to reports and brand presets into workspace paths, and reads the files
 * behind them into rows for display. The lookups of one item give null when there is nothing to
 * show; the list functions run them in parallel over a folder's entries, drop the nulls and sort
 * what is left. Titles and names fall back to the folder or file name, so a sparse file still gets
 * a row. Only `reportPath` throws a `ReportError`, and it checks the form of a path without
 * looking whether the file exists.
 */
import { basename, comparePlain, compareTitles } from '../../base/text'
import type { Mapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { DEFAULT_BRAND } from '../../reports/model/default-brand'
import { ReportError } from '../model/errors'
import type { ReportRow } from '../model/overview-records'
import { pathForm } from '../model/paths'
import { frontFile, readMappingFile } from './parsed-text'
import { textOf } from './record-fields'
import { subfolders } from './subfolders'

/** Reads what `core/reports/` will write, as far as research records show it. */

export const REPORTS_AREA = 'reports'
const BRANDS_FOLDER = 'reports/brands'

const REPORT_PATH = pathForm('studies/*/reports/*/report.md')
export const BRAND_PATH = /^reports\/brands\/([^/]+)\.ya?ml$/

/** A report's file, named by its folder or by itself. */
export function reportPath(ref: string): string {
  // `studies/a/reports/b/` loses its slash and gains `/report.md`; a reference that already ends
  // in `/report.md` stays as it is, so both forms give one path.
  const folder = ref.replace(/\/+$/, '')
  const path = folder.endsWith('/report.md') ? folder : `${folder}/report.md`
  if (!REPORT_PATH.test(path))
    throw new ReportError(
      `Not a report: ${ref}. Reports are studies/<study>/reports/<name>/report.md.`,
    )
  return path
}

/**
 * The first ten characters of `date`, or of `written` when there is no `date` key:
 * `2024-05-03T10:00` gives `2024-05-03`. A `date` that is present but has another form gives null
 * and does not fall back to `written`.
 */
const dayOf = ({ date, written }: Mapping): string | null =>
  /^\d{4}-\d{2}-\d{2}/.exec(String(date === undefined ? written : date))?.[0] ?? null

/** Null when the folder has no `report.md` that can be read. */
export async function reportAt(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<ReportRow | null> {
  const path = `${folder}/report.md`
  const report = await parsedFile(workspace, path, frontFile)
  return (
    report && {
      folder,
      path,
      title: textOf(report.map.title) ?? basename(folder),
      form: report.map.form === 'deck' ? 'deck' : 'document',
      date: dayOf(report.map),
      by: report.map.source === 'agent' ? 'agent' : 'researcher',
    }
  )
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

export interface BrandView {
  id: string
  name: string
  path: string
}

/** Null when the path is no brand preset, or one that can't be read. */
export async function brandAt(
  workspace: ReadOnlyWorkspace,
  path: string,
): Promise<BrandView | null> {
  // The id is the file name without its extension; a path in a deeper folder doesn't match and
  // ends as null.
  const id = BRAND_PATH.exec(path)?.[1]
  if (!id || !(await workspace.exists(path))) return null
  const { name } = await readMappingFile(workspace, path)
  return { id, name: textOf(name) ?? id, path }
}

/** The default brand first, then by name. */
export async function listBrands(workspace: ReadOnlyWorkspace): Promise<BrandView[]> {
  const entries = await workspace.list(BRANDS_FOLDER)
  const brands = await Promise.all(
    entries.filter(({ kind }) => kind === 'file').map(({ path }) => brandAt(workspace, path)),
  )
  // 0 for the default brand and 1 for the others, so the subtraction below is negative when only
  // `a` is the default. Ids settle equal names.
  const isOther = ({ id }: BrandView) => Number(id !== DEFAULT_BRAND)
  return brands
    .filter((brand) => brand !== null)
    .sort(
      (a, b) =>
        isOther(a) - isOther(b) || compareTitles(a.name, b.name) || comparePlain(a.id, b.id),
    )
}
