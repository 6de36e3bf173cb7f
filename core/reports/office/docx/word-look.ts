/*
 * Gathers the fonts, colours and reading direction of a report in one `WordLook`, so that what
 * writes paragraphs and tables needn't know the report model.
 */
import { mixColour, WHITE } from '../../model/colours'
import { officeFont } from '../../model/fonts'
import { isRightToLeft } from '../../model/languages'
import type { ReportTones } from '../../model/report-colours'
import type { ReportModel } from '../../model/report-model'
import { hex, officeTones } from '../office-look'

/** The brand as the Word document shows it. */
export interface WordLook {
  heading: string
  body: string
  primary: string
  accent: string
  /** Inside boxes. */
  tintLine: string
  tones: ReportTones
  /** The report's language is read from the right. */
  mirrored: boolean
}

export function wordLook(model: ReportModel): WordLook {
  // `tones` are worked out from the whole model, the single colours from its look alone, each
  // through `hex` to suit the file.
  const { colours, fonts } = model.look
  const tones = officeTones(model)
  return {
    heading: officeFont(fonts.heading),
    body: officeFont(fonts.body),
    primary: hex(colours.primary),
    accent: hex(colours.accent),
    tintLine: hex(mixColour(colours.accent, WHITE, 0.6)),
    tones,
    mirrored: isRightToLeft(model.language),
  }
}
