import { fontStack } from '../model/fonts'
import { pageFoot } from '../model/part-texts'
import { NEUTRALS, reportTones } from '../model/report-colours'
import type { ReportModel } from '../model/report-model'

/** A text in a style sheet. `<` is written by its number: a name that holds `</style>` would end the sheet. */
const cssString = (text: string): string =>
  `"${text
    .replace(/[\r\n]+/g, ' ')
    .replace(/\p{Cc}/gu, '')
    .replace(/["\\]/g, '\\$&')
    .replaceAll('<', '\\3c ')}"`

const rule = (selector: string, values: Record<string, string>): string =>
  `${selector} { ${Object.entries(values)
    .map(([name, value]) => `${name}: ${value};`)
    .join(' ')} }`

/** The brand's colours and fonts as the style sheets' variables. */
export function brandStyle(model: ReportModel): string {
  const { look, form } = model
  const { primary, accent } = look.colours
  const tones = reportTones(look)
  const body = fontStack(look.fonts.body, 'sans-serif')
  const rules = [
    rule(':root', {
      '--primary': primary,
      '--accent': accent,
      '--accent-tint': tones.accentTint,
      '--on-accent': tones.onAccent,
      '--on-accent-muted': tones.onAccentMuted,
      '--serif': fontStack(look.fonts.heading, 'serif'),
      '--sans': body,
      '--accent-ink': tones.accentInk,
      '--better': tones.better,
      '--worse': tones.worse,
      '--on-worse': tones.onWorse,
      '--worse-tint': tones.worseTint,
      '--worse-ink': tones.worseInk,
      '--neutral-tint': tones.neutralTint,
      '--panel': tones.panel,
    }),
  ]
  if (form === 'deck') return rules.join('\n')
  const foot = (place: string, content: string) =>
    `@page { @${place} { content: ${content}; font: 8pt ${body}; color: ${NEUTRALS.muted}; } }`
  return [
    ...rules,
    foot('bottom-left', cssString(pageFoot(model))),
    foot('bottom-right', 'counter(page)'),
  ].join('\n')
}
