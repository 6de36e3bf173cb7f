import { plural } from '../../base/text'
import { clock } from '../../base/time'
import { baseText } from '../../quant/model/number-text'
import { attributedTo } from '../../records/model/attribution'
import { summaryTokens } from '../../records/model/bracket-tokens'
import type { ResearchEvidence } from '../../records/model/evidence-records'
import { isNamedThere } from '../../records/model/named-source'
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

/** When it was said. */
export const timeOf = ({ time }: ResearchEvidence): string | null =>
  time ? clock(time.start) : null

/** By id. */
export type CitedSources = ReadonlyMap<string, ResearchEvidence>

/** Marks a place where a token was taken out. */
const GONE = '\0'

/** Each cited Note as `(S03, 12:21)`; other tokens go, with the blanks they leave. */
export function withAttributions(markdown: string, found: CitedSources): string {
  const pieces: string[] = []
  let copied = 0
  for (const { id, start, end } of summaryTokens(markdown)) {
    const source = found.get(id)
    const said = source && source.ref.type !== 'quant-result' ? source : null
    const [who, at] = said ? [attributedTo(said), timeOf(said)] : []
    const isSaid = !at && isNamedThere(who ?? '', markdown, start, end)
    const named = isSaid ? '' : [who, at].filter(Boolean).join(', ')
    pieces.push(markdown.slice(copied, start), named ? `(${named})` : GONE)
    copied = end
  }
  return (pieces.join('') + markdown.slice(copied)).replace(AROUND_GONE, closeGap).trim()
}

/** Starts at the first blank of a run, so that long runs are looked at once. */
const AROUND_GONE = /(?<![ \t])([ \t]*)(?:\0[ \t]*)+/g

function closeGap(gap: string, before: string, at: number, text: string): string {
  const next = text[at + gap.length]
  if (next === undefined || /[.,;:!?)\r\n]/.test(next)) return ''
  if (at === 0 || text[at - 1] === '\n') return before
  return /[ \t]/.test(gap) ? ' ' : ''
}

/** The label to set above a quote, when it differs from the one before. */
export const newSupport = (quotes: readonly ExportQuote[], index: number): string | null => {
  const support = quotes[index]?.support
  return support && support !== quotes[index - 1]?.support ? support : null
}
