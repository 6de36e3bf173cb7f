import { plural } from '../../base/text'
import { formatValue } from '../../quant/model/figure-text'
import { baseText } from '../../quant/model/number-text'
import { evidenceGroups } from '../../records/model/evidence-groups'
import { UNTITLED_FINDING } from '../../records/model/finding-body'
import { plainWords } from '../../records/model/inline-runs'
import type { FindingRecord, SynthesisRecord } from '../../records/model/synthesis-records'
import { isCitable } from '../file/line-forms'
import type { CitePart, ParsedPart } from '../file/parse-report'
import { opened } from '../model/headings'
import type {
  EvidenceBase,
  FindingPart,
  ImagePart,
  QuestionItem,
  ReportPart,
} from '../model/report-model'
import { type CitedPlace, type InlineReading, readInline } from './inline-text'
import type { ResolvedOutput } from './outputs'
import type { ResolvedQuote } from './quotes'

/** All that a report cites, looked up. */
export interface ReportEvidence {
  study: string
  base: EvidenceBase
  /** The plan's, in its order. */
  questions: SynthesisRecord['questions']
  findings: FindingRecord[]
  quotes: ReadonlyMap<string, ResolvedQuote>
  unquotable: ReadonlySet<string>
  outputs: ReadonlyMap<string, ResolvedOutput>
  images: ReadonlyMap<string, ImagePart>
}

export const headlineOf = ({ headline }: FindingRecord): string =>
  plainWords(headline) || UNTITLED_FINDING

/** Turns what was written into what its readers see, and tells each id that can't be shown once. */
export class PartMapper {
  private readonly told = new Set<string>()

  constructor(
    private readonly evidence: ReportEvidence,
    private readonly links: Pick<InlineReading, 'linkTo' | 'isSection'>,
    private readonly problems: string[],
  ) {}

  partsOf(part: ParsedPart): ReportPart[] {
    switch (part.kind) {
      case 'text':
        return [{ kind: 'text', markdown: this.inline(part.markdown) }]
      case 'action':
        return [{ kind: 'action', markdown: opened(this.inline(part.markdown)) }]
      case 'image': {
        const image = this.evidence.images.get(part.src)
        return image ? [{ ...image, caption: part.caption }] : []
      }
      case 'questions': {
        const items = part.ids.flatMap((id) => this.question(id) ?? this.missing(id))
        return items.length > 0 ? [{ kind: 'questions', items }] : []
      }
      case 'cite':
        return this.cited(part) ?? this.missing(part.id)
    }
  }

  /** Null when there is nothing of that id. */
  private cited({ id, translation }: CitePart): ReportPart[] | null {
    const { findings, quotes, outputs } = this.evidence
    const question = this.question(id)
    if (question) {
      const answers = findings.filter(({ questions }) => questions.includes(id))
      return [{ kind: 'question', ...question, findings: answers.length }]
    }
    const quote = quotes.get(id)?.part
    if (quote) {
      if (!quote.quote && !quote.text) return []
      return [{ ...quote, ...(translation && quote.quote && { translation }) }]
    }
    const finding = this.finding(id)
    if (finding) return [findingPart(finding, this.evidence.base)]
    const output = outputs.get(id)
    if (!output || 'problem' in output) return null
    return [{ ...output, ...(output.table && { table: { ...output.table } }) }]
  }

  private question(id: string): QuestionItem | null {
    const index = this.evidence.questions.findIndex((question) => question.id === id)
    const question = this.evidence.questions[index]
    return question ? { n: index + 1, text: plainWords(question.text) } : null
  }

  private finding(id: string): FindingRecord | undefined {
    return this.evidence.findings.find((finding) => finding.id === id)
  }

  private inline(markdown: string): string {
    return readInline(markdown, {
      ...this.links,
      figureOf: (id) => {
        const output = this.evidence.outputs.get(id)
        if (!output || 'problem' in output || !output.value) return null
        const { value } = formatValue(output.value)
        return output.n === null ? value : `${value} (${baseText(output.n)})`
      },
      labelOf: (id, place) => this.label(id, place) ?? this.missing(id).join(),
      unclosed: () =>
        this.tell(
          '[[',
          'A citation is not closed, so its brackets show as text: write it as [[note-…]].',
        ),
    })
  }

  /** Null when there is nothing of that id. */
  private label(id: string, { inSummary, names }: CitedPlace): string | null {
    const quote = this.evidence.quotes.get(id)?.part
    if (quote && !quote.at && names(quote.who)) return ''
    if (quote) return [quote.who, quote.at].filter(Boolean).join(', ')
    const finding = this.finding(id)
    if (finding) return inSummary ? '' : reportCount(finding, this.evidence.base).label
    const question = this.evidence.questions.find((each) => each.id === id)
    if (question) return question.label
    const output = this.evidence.outputs.get(id)
    if (!output || 'problem' in output) return null
    return output.n === null ? output.title : baseText(output.n)
  }

  private missing(id: string): [] {
    const output = this.evidence.outputs.get(id)
    const problem = output && 'problem' in output ? output.problem : whyMissing(id, this.evidence)
    this.tell(id, problem)
    return []
  }

  private tell(key: string, problem: string): void {
    if (!this.told.has(key)) this.problems.push(problem)
    this.told.add(key)
  }
}

function whyMissing(id: string, { study, unquotable }: ReportEvidence): string {
  if (!isCitable(id)) return `[[${id}]] is not something a report can cite, so it is left out.`
  if (unquotable.has(id))
    return `${id} is a Note on a survey answer or on something that is gone, so it is left out.`
  if (id.startsWith('note-')) return `${id} is not a Note in the Workspace, so it is left out.`
  if (id.startsWith('f-')) return `${id} is not a Finding of ${study}, so it is left out.`
  if (id.startsWith('rq-'))
    return `${id} is not a research question in the plan of ${study}, so it is left out.`
  return `${id} is not a Quant Result in the Workspace, so it is left out: quillmoor analysis <folder> lists an Analysis's outputs.`
}

/** The count against the report's own base: see `evidenceBase`. */
function reportCount(
  { count }: FindingRecord,
  base: EvidenceBase,
): {
  n: number | null
  of: number
  label: string
} {
  const sessions = new Set([...base.ids, ...count.supporting])
  for (const id of count.notApplicable) sessions.delete(id)
  const of = sessions.size
  if (count.n === 0) return { n: null, of, label: '' }
  return count.counted
    ? { n: count.n, of, label: `${count.n}/${plural(of, 'session')}` }
    : { n: null, of, label: count.label }
}

function findingPart(finding: FindingRecord, base: EvidenceBase): FindingPart {
  const { count, severity, evidence } = finding
  const { n, of, label } = reportCount(finding, base)
  const supporting = evidence.filter(({ role }) => role === 'supports')
  return {
    kind: 'finding',
    headline: headlineOf(finding),
    count: label,
    n,
    of,
    who: count.supporting,
    exceptions: count.exceptions,
    support: evidenceGroups(supporting).apart.map((group) => group.label),
    severity,
  }
}
