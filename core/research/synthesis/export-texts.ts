import { plural } from '../../base/text'
import { baseText } from '../../quant/model/number-text'
import type { ExportFinding, ExportOutput, ExportQuote, SynthesisExport } from './export-model'

/** What the Markdown and the HTML form of a synthesis say in the same words. */

type Form = (text: string) => string

export const summaryLine = ({ sessions, findings }: SynthesisExport): string =>
  `${plural(sessions, 'session')} · ${plural(findings.length, 'finding')}`

export function countLine(
  { count, exceptions, notApplicable, respondents }: ExportFinding,
  strong: Form,
  plain: Form,
): string {
  return [
    count && strong(count),
    exceptions.length > 0 && plain(`except ${exceptions.join(', ')}`),
    notApplicable.length > 0 && plain(`not applicable: ${notApplicable.join(', ')}`),
    respondents !== null && strong(plural(respondents, 'respondent')),
  ]
    .filter(Boolean)
    .join(' · ')
}

const against = (role: ExportQuote['role']): string =>
  role === 'contradicts' ? ' (contradicts)' : ''

export const attribution = ({ who, at, language, role }: ExportQuote): string =>
  [who || 'Unattributed', at, language && `in ${language}`].filter(Boolean).join(', ') +
  against(role)

export const outputLine = ({ title, n, role }: ExportOutput): string =>
  `“${title}”${n === null ? '' : `, ${baseText(n)}`}${against(role)}`

/** The label to set above a quote, when it differs from the one before. */
export const newSupport = (quotes: readonly ExportQuote[], index: number): string | null => {
  const support = quotes[index]?.support
  return support && support !== quotes[index - 1]?.support ? support : null
}
