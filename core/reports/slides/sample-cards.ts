import { compareNames, plural } from '../../base/text'
import { baseText } from '../../quant/model/number-text'
import { opened } from '../model/headings'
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
  return label && markdown
    ? { label: label.trim(), facts: facts(label), markdown: opened(markdown) }
    : null
}

const SESSIONS = /interview|session|usability|think[\s-]?aloud|test|diar|ethnograph|observ/i
const SURVEY = /survey|questionnaire|poll|respondent|panel/i

/** More stretches than that are a wall of numbers. */
const MOST_RANGES = 8

/** `S01–S12, S14`; empty where that would be long. */
export function sessionRanges(ids: readonly string[]): string {
  const ranges: string[][] = []
  for (const id of ids) {
    const range = ranges.at(-1)
    if (range && Number(id.slice(1)) === Number(range.at(-1)!.slice(1)) + 1) range.push(id)
    else ranges.push([id])
  }
  const texts = ranges.flatMap((range) =>
    range.length > 2 ? [`${range[0]}–${range.at(-1)}`] : range,
  )
  return texts.length > MOST_RANGES ? '' : texts.join(', ')
}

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
      sessionRanges(sessions),
    ].filter(Boolean)
  }
  if (SURVEY.test(label) && respondents > 0) return [baseText(respondents)]
  return []
}
