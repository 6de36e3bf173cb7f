import { compareNames, plural } from '../../base/text'
import { languageName } from '../model/languages'
import type { EvidenceBase, ReportPart, SamplePart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'

/** Opens the text that stands where research questions stood. */
export const POINTER = 'The research questions are in the appendix'

type Card = SamplePart['cards'][number]

/** `**Interviews:** 8 people…` and its like become cards that say who took part. */
export function withSample(
  parts: readonly ReportPart[],
  facts: (label: string) => string[],
): ReportPart[] {
  const { head, body } = slideHead(parts)
  const isMethod = (part: ReportPart) => part.kind === 'text' && !part.markdown.startsWith(POINTER)
  const paragraphs = body
    .flatMap((part) => (part.kind === 'text' && isMethod(part) ? [part.markdown] : []))
    .flatMap((markdown) => markdown.split(/\n\s*\n/))
    .map((paragraph) => paragraph.trim())
    .filter(Boolean)
  const found = paragraphs.map((paragraph) => cardOf(paragraph, facts))
  const cards = found.every((card) => card !== null) ? withOwnFacts(found) : []
  if (!cards.some((card) => card.facts.length > 0)) return [...parts]
  return [
    ...(head === null ? [] : [{ kind: 'text' as const, markdown: `## ${head}` }]),
    { kind: 'sample', cards },
    ...body.filter((part) => !isMethod(part)),
  ]
}

/** The Study knows its Sessions, but not which of them were interviews and which were tests. */
const withOwnFacts = (cards: Card[]): Card[] =>
  cards.map((card) =>
    cards.some((other) => other !== card && String(other.facts) === String(card.facts))
      ? { ...card, facts: [] }
      : card,
  )

const LABELLED = /^ {0,3}(\*\*|__)([^*_\n]+?):?\1:?\s+(\S[\s\S]*)$/

function cardOf(paragraph: string, facts: (label: string) => string[]): Card | null {
  const [, , label, markdown] = LABELLED.exec(paragraph) ?? []
  return label && markdown ? { label: label.trim(), facts: facts(label), markdown } : null
}

const SESSIONS = /interview|session|usability|think[\s-]?aloud|test|diar|ethnograph|observ/i
const SURVEY = /survey|questionnaire|poll|respondent|panel/i

/** What the Study itself knows of how many took part, by what the label speaks of. */
export function sampleFacts(label: string, base: EvidenceBase, respondents: number): string[] {
  if (SESSIONS.test(label) && base.ids.size > 0) {
    const sessions = [...base.ids].sort(compareNames)
    const languages = new Set(
      sessions.flatMap((id) => base.languages.get(id) ?? []).map(languageName),
    )
    return [
      plural(sessions.length, 'session'),
      [...languages].join(', '),
      sessions.join(', '),
    ].filter(Boolean)
  }
  if (SURVEY.test(label) && respondents > 0) return [`n = ${respondents.toLocaleString('en-GB')}`]
  return []
}
