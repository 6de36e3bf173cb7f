import { sectionHref } from '../model/headings'
import { slidePointer } from '../model/part-texts'
import type { QuestionItem, QuestionsPart, ReportPart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'
import { POINTER, withSample } from './sample-cards'

/**
 * Research questions that stand beside other text take its room: they move to
 * a slide at the end, unless the slide is about them. `asked` is how many the plan has.
 */
export function withQuestionsInAppendix(
  sections: readonly ReportPart[][],
  { asked, facts }: { asked: number; facts(label: string): string[] },
): ReportPart[][] {
  const moved = new Map<number, QuestionItem>()
  const n = sections.length + 1
  const pointer: ReportPart = {
    kind: 'text',
    markdown: `${POINTER}: [${slidePointer(n)}](${sectionHref(n)})`,
  }
  const shaped = sections.map((parts) => {
    const list = listToMove(parts, asked)
    if (!list) return parts
    for (const item of list.items) if (!moved.has(item.n)) moved.set(item.n, item)
    return withSample(
      parts.map((part) => (part === list ? pointer : part)),
      facts,
    )
  })
  if (moved.size === 0) return shaped
  const items = [...moved.values()].sort((a, b) => a.n - b.n)
  return [
    ...shaped,
    [
      { kind: 'text', markdown: '## Appendix: Research questions' },
      { kind: 'questions', items },
    ],
  ]
}

/** What its heading says of a slide that keeps them, as it is about them or tells which are open. */
const ABOUT_QUESTIONS = [
  /question|\bwhat we asked\b|wanted to (?:know|learn|find out)|answer|\bopen\b|n['’]t know|unknown/i,
  /frage|offen|beantwort|répon|pregunt|responder|respuest|abiert/i,
  /domand|rispo(?:st|nd)|apert|vraag|vragen|antwoord|fråg|svar|öppn/i,
]

/** Words for people and surveys, which hold such a word: "Who answered", "Umfrage", "Ondervraagden". */
const ABOUT_PEOPLE =
  /who\b.*\banswered|umfrage|répondant|rispondent|ondervra\p{L}+|tillfråga|svarande/giu

/** Only of them all: which ones a sentence is about, no appendix can tell. */
function listToMove(parts: readonly ReportPart[], asked: number): QuestionsPart | null {
  const { head, body } = slideHead(parts)
  const list = body.find(
    (part): part is QuestionsPart =>
      part.kind === 'questions' && part.items.every(({ reason }) => !reason),
  )
  const isWhole = new Set(list?.items.map(({ n }) => n)).size === asked
  const besideText = body.some(({ kind }) => kind === 'text')
  const said = head?.replace(ABOUT_PEOPLE, '') ?? ''
  const isAboutThem = ABOUT_QUESTIONS.some((words) => words.test(said))
  return list && isWhole && besideText && !isAboutThem ? list : null
}
