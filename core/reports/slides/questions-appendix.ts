import { sectionHref } from '../model/headings'
import { slidePointer } from '../model/part-texts'
import type { QuestionItem, QuestionsPart, ReportPart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'
import { POINTER, withSample } from './sample-cards'

/**
 * Research questions that stand beside other text take its room: they move to
 * a slide at the end, unless the slide is about them.
 */
export function withQuestionsInAppendix(
  sections: readonly ReportPart[][],
  facts: (label: string) => string[],
): ReportPart[][] {
  const moved = new Map<number, QuestionItem>()
  const n = sections.length + 1
  const pointer: ReportPart = {
    kind: 'text',
    markdown: `${POINTER}: [${slidePointer(n)}](${sectionHref(n)})`,
  }
  const shaped = sections.map((parts) => {
    const list = listToMove(parts)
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

const ABOUT_QUESTIONS = /question|wanted to (?:know|learn|find out)/i

function listToMove(parts: readonly ReportPart[]): QuestionsPart | null {
  const { head, body } = slideHead(parts)
  const list = body.find(
    (part): part is QuestionsPart =>
      part.kind === 'questions' && part.items.every(({ reason }) => !reason),
  )
  const besideText = body.some(({ kind }) => kind === 'text')
  return list && besideText && !ABOUT_QUESTIONS.test(head ?? '') ? list : null
}
