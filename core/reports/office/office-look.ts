/*
 * Turns the report's colours into Office's notation and picks from them what table cells and
 * badges wear. The neutral colours are converted once, on loading; those that depend on a report's
 * look come from `officeTones`, and the two style functions take such a set.
 */
import type { Tone } from '../../quant/model/cell-text'
import type { Severity } from '../../records/model/finding-severities'
import { hexDigits } from '../model/colours'
import { NEUTRALS, type ReportTones, reportTones } from '../model/report-colours'
import type { ReportModel } from '../model/report-model'

/** Colours as Office files write them: six hexadecimal digits in capitals, without `#`. */

export const hex = (colour: string): string => hexDigits(colour).toUpperCase()

export const INK = hex(NEUTRALS.ink)
export const MUTED = hex(NEUTRALS.muted)
export const LINE = hex(NEUTRALS.line)
export const PAPER = hex(NEUTRALS.paper)
export const WHITE_HEX = 'FFFFFF'

export const MONO = 'Courier New'

export function officeTones({ look }: Pick<ReportModel, 'look'>): ReportTones {
  // `Object.fromEntries` forgets the key names, hence the cast; the names stay as they were and
  // only the values change.
  const tones = Object.entries(reportTones(look)).map(([name, colour]) => [name, hex(colour)])
  return Object.fromEntries(tones) as ReportTones
}

export interface CellStyle {
  color?: string
  bold: boolean
}

/** `sig`: the column marks what is significant. */
export function toneStyle(tones: ReportTones, tone: Tone | null, sig: boolean): CellStyle {
  // Neutral is muted and bold only in a `sig` column; the other tones are bold in any column.
  // Without a tone no colour is set.
  if (tone === 'neutral') return { color: MUTED, bold: sig }
  return tone ? { color: tones[tone], bold: true } : { bold: sig }
}

/** A rated Finding's badge. */
export function badgeColours(
  tones: ReportTones,
  severity: Severity,
): { fill: string; text: string } {
  switch (severity) {
    case 'blocker':
      return { fill: tones.worse, text: tones.onWorse }
    case 'major':
      return { fill: tones.worseTint, text: tones.worseInk }
    case 'minor':
      return { fill: tones.neutralTint, text: INK }
    case 'suggestion':
      return { fill: WHITE_HEX, text: MUTED }
  }
}
