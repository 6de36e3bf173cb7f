import { headingOf, plainTitle, visibleLines } from '../model/markdown-lines'
import type { GuideSection } from '../model/plan'

/** The sections of a discussion guide: its headings, but for a title at its top. */
export function parseGuideSections(markdown: string): GuideSection[] {
  const sections: GuideSection[] = []
  let isFirst = true
  for (const [line, { text, id, isCode }] of visibleLines(markdown).entries()) {
    const heading = isCode ? null : headingOf(text)
    if (!heading) continue
    if (!isFirst || heading.level > 1)
      sections.push({ line, level: heading.level, title: plainTitle(heading.text), question: id })
    isFirst = false
  }
  return sections
}
