/*
 * Binds the report commands to the functions that carry them out, most of them directly. Reading a
 * report and setting its options both go through the checked variants, so their summaries include
 * the slide warnings.
 */
import type { CommandsOf } from '../kernel/model/module'
import { listBrands } from '../records/brands/brand-files'
import { listReports } from '../records/files/list-reports'
import { findStudy } from '../records/studies/list-studies'
import { brandSample } from './brands/brand-sample'
import { createBrand, readBrand, setBrandLogo, updateBrand } from './brands/edit-brand'
import { checkReport, setCheckedReportOptions } from './export-report'
import type { ReportCommands } from './model/commands'
import { FONTS } from './model/fonts'
import { createReport } from './start-report'

export const reportCommands: CommandsOf<ReportCommands> = {
  createReport,
  // Resolves the Study first, then passes on just four fields of each report.
  async listReports(workspace, ref) {
    const reports = await listReports(workspace, (await findStudy(workspace, ref)).path)
    return reports.map(({ path, folder, title, form }) => ({ path, folder, title, form }))
  },
  readReport: checkReport,
  setReportOptions: setCheckedReportOptions,

  listBrands,
  readBrand,
  updateBrand,
  setBrandLogo,
  createBrand,
  brandFonts: () => Object.keys(FONTS),
  brandSample,
}
