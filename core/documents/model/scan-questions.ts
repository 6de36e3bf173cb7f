import { headingOf, listItemOf, plainTitle, visibleLines } from './markdown-lines'
import { asksResearchQuestions } from './research-question-titles'

/** A question as one plan document has it. */
export interface FoundQuestion {
  /** From 0. */
  line: number
  id: string | null
  text: string
  /** The older form, `rq-…: question`, which is read but never written. */
  prefixed: boolean
}

const PREFIXED = /^(rq-[a-z0-9]+(?:-[a-z0-9]+)*)[ \t]*:[ \t]*(.+)$/

/** The list items under "Research questions" headings of any language, without their sub-points. */
export function scan(markdown: string): FoundQuestion[] {
  const found: FoundQuestion[] = []
  /** Of the section under way. */
  let level = 0
  let indent: number | null = null
  for (const [line, { text, id, isCode }] of visibleLines(markdown).entries()) {
    if (isCode) continue
    const heading = headingOf(text)
    if (heading) {
      if (heading.level <= level) level = 0
      if (asksResearchQuestions(plainTitle(heading.text))) {
        level = heading.level
        indent = null
      }
      continue
    }
    const item = level > 0 ? listItemOf(text) : null
    if (!item) continue
    indent ??= item.indent.length
    if (item.indent.length > indent) continue
    const [, prefix, rest] = PREFIXED.exec(item.text) ?? []
    found.push(
      prefix && rest
        ? { line, id: prefix, text: rest, prefixed: true }
        : { line, id, text: item.text, prefixed: false },
    )
  }
  return found
}
