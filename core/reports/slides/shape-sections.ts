import type { ReportForm } from '../model/report-meta'
import type { EvidenceBase, QuotePart, ReportPart } from '../model/report-model'
import { withClipSlides } from './clip-slides'
import { fitDeckTables } from './fit-deck-tables'
import { fitQuotes } from './fit-quotes'
import { withQuestionsInAppendix } from './questions-appendix'
import { withReasons } from './reasons'
import { markRepeats } from './repeated-headlines'
import { sampleFacts } from './sample-cards'

export interface Shaping {
  form: ReportForm
  base: EvidenceBase
  /** How many research questions the plan has. */
  asked: number
  /** In all Datasets of the Study. */
  respondents: number
  /** What didn't fit is told here. */
  problems: string[]
}

/**
 * Sections as their outputs show them; a deck's so that each slide holds what it
 * says. The steps name slides by number, so slides only ever join behind those
 * that were counted: clips first, then the appendix.
 */
export function shapeSections(
  written: readonly ReportPart[][],
  { form, base, asked, respondents, problems }: Shaping,
): { sections: ReportPart[][]; leftOut: Map<number, QuotePart[]> } {
  const shaped = written.map((parts) => markRepeats(withReasons(parts)))
  if (form === 'document') return { sections: shaped, leftOut: new Map() }
  const slides = withQuestionsInAppendix(withClipSlides(shaped), {
    asked,
    facts: (label) => sampleFacts(label, base, respondents),
  })
  const { sections, leftOut } = fitQuotes(slides, problems)
  return { sections: fitDeckTables(sections), leftOut }
}
