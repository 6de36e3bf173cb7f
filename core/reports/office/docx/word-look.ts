import { WHITE } from '../../model/colours'
import { officeFont } from '../../model/fonts'
import { isRightToLeft } from '../../model/languages'
import type { ReportTones } from '../../model/report-colours'
import type { ReportModel } from '../../model/report-model'
import { hex, mixHex, officeTones } from '../office-look'

/** The brand as the Word document shows it. */
export interface WordLook {
  heading: string
  body: string
  primary: string
  accent: string
  /** The accent for words. */
  accentInk: string
  /** Behind boxes. */
  tint: string
  /** Inside them. */
  tintLine: string
  tones: ReportTones
  /** The report's language is read from the right. */
  mirrored: boolean
}

export function wordLook(model: ReportModel): WordLook {
  const { colours, fonts } = model.look
  const tones = officeTones(model)
  return {
    heading: officeFont(fonts.heading),
    body: officeFont(fonts.body),
    primary: hex(colours.primary),
    accent: hex(colours.accent),
    accentInk: tones.accentInk,
    tint: mixHex(colours.accent, WHITE, 0.92),
    tintLine: mixHex(colours.accent, WHITE, 0.6),
    tones,
    mirrored: isRightToLeft(model.language),
  }
}
