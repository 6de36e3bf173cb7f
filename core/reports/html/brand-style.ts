/*
 * Builds a single `:root` rule that hands a report's look to the style sheets. The primary and
 * accent colours go in as the look has them, the tones come from `reportTones`, and each font is
 * turned into a stack with its generic family.
 */
import { fontStack } from '../model/fonts'
import { reportTones } from '../model/report-colours'
import type { ReportModel } from '../model/report-model'

/** The brand's colours and fonts as the style sheets' variables. */
export function brandStyle({ look }: ReportModel): string {
  const { primary, accent } = look.colours
  const tones = reportTones(look)
  // Each key is written out as it stands, so a renamed one must change wherever `var()` reads it.
  const values = {
    '--primary': primary,
    '--accent': accent,
    '--accent-tint': tones.accentTint,
    '--on-accent': tones.onAccent,
    '--on-accent-muted': tones.onAccentMuted,
    '--serif': fontStack(look.fonts.heading, 'serif'),
    '--sans': fontStack(look.fonts.body, 'sans-serif'),
    '--accent-ink': tones.accentInk,
    '--better': tones.better,
    '--worse': tones.worse,
    '--on-worse': tones.onWorse,
    '--worse-tint': tones.worseTint,
    '--worse-ink': tones.worseInk,
    '--neutral-tint': tones.neutralTint,
    '--panel': tones.panel,
  }
  return `:root { ${Object.entries(values)
    .map(([name, value]) => `${name}: ${value};`)
    .join(' ')} }`
}
