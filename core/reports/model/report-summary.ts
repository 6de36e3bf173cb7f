import type { StudyName } from '../../records/model/records'

/** A report as its readers will see it, in numbers, with what can't be shown. */
export interface ReportSummary {
  /** Of its `report.md`. */
  path: string
  folder: string
  study: StudyName
  title: string
  form: 'deck' | 'document'
  brand: { id: string; name: string }
  /** In a deck, the slides after the cover. */
  sections: number
  /** How many research questions open a chapter. */
  chapters: number
  clips: number
  /** How many Quant Results it shows. */
  outputs: number
  images: number
  /** `RQ 2: …` for each. */
  questionsLeftOut: string[]
  /** It is shown, but not as it should be. */
  warnings: string[]
  /** It can't be shown. */
  problems: string[]
  /** The whole page. */
  html: string
}

export type OfficeFormat = 'pptx' | 'docx'

export interface OfficeExport {
  view: ReportSummary
  /** The file's bytes. */
  data: Uint8Array
  problems: string[]
}
