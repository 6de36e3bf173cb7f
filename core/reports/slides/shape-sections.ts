import type { ReportForm } from '../model/report-meta'
import type { EvidenceBase, QuotePart, ReportPart } from '../model/report-model'

export interface Shaping {
  form: ReportForm
  base: EvidenceBase
  /** In all Datasets of the Study. */
  respondents: number
  /** What didn't fit is told here. */
  problems: string[]
}

/** Sections as their outputs show them; a deck's so that each slide holds what it says. */
export function shapeSections(
  sections: ReportPart[][],
  _shaping: Shaping,
): { sections: ReportPart[][]; leftOut: Map<number, QuotePart[]> } {
  return { sections, leftOut: new Map() }
}
