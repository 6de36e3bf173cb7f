import type { BrandPreset, ListedBrand } from './brand-preset'
import type { ReportForm } from './report-meta'
import type { ReportSummary } from './report-summary'

export interface ReportEntry {
  /** Of its `report.md`. */
  path: string
  folder: string
  title: string
  form: ReportForm
}

/** What stays out stays as it is. */
export interface ReportOptions {
  form?: ReportForm
  /** A preset's id. */
  brand?: string
}

export interface BrandDetails {
  brand: BrandPreset
  /** The preset's file. */
  path: string
  /** The logo as a data URL. */
  logoData: string | null
  problems: string[]
}

/** Any value of `logo` takes the logo away; `setBrandLogo` sets one. */
export type BrandChange = Partial<
  Record<
    'name' | 'primary' | 'accent' | 'heading' | 'body' | 'cover' | 'footer' | 'logo',
    string | null
  >
>

/** A report is named by its folder or file, a Study by its id or folder, a brand by its id. */
export interface ReportCommands {
  createReport(study: string): Pick<ReportEntry, 'path' | 'folder' | 'title'>
  listReports(study: string): ReportEntry[]
  readReport(report: string): ReportSummary
  setReportOptions(report: string, options: ReportOptions): ReportSummary

  listBrands(): ListedBrand[]
  readBrand(id: string): BrandDetails
  updateBrand(id: string, change: BrandChange, from: BrandChange): BrandDetails
  /** `image` is an absolute path anywhere on the machine. */
  setBrandLogo(id: string, image: string): BrandDetails
  /** `base` is the preset to copy. */
  createBrand(name: string, base?: string): BrandDetails
  /** Names that a brand may use without a warning, in the order of menus. */
  brandFonts(): string[]
  /** A page of each form, to see the brand by. */
  brandSample(id: string): { deck: string; document: string }
}
