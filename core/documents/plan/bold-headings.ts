import { asks } from '../../reading/questionnaire-lines'
import { headingOf, splitLines } from '../model/markdown-lines'

const BOLD_LINE = /^\*\*([^*]{1,80})\*\*$/
const SENTENCE_END = /[.。।…]$/

/**
 * Many people make their headings bold and no more. Where a document has none but its title, those are its
 * headings, or a guide had no sections, and a plan no research questions.
 */
export function withBoldHeadings(markdown: string): string {
  const lines = splitLines(markdown)
  if (lines.some((line) => (headingOf(line)?.level ?? 1) > 1)) return markdown
  if (lines.filter((line) => headingOf(line)).length > 1) return markdown
  const isAlone = (at: number) => !lines[at - 1]?.trim() && !lines[at + 1]?.trim()
  const titles = lines.map((line, at) => {
    const text = isAlone(at) ? BOLD_LINE.exec(line.trimEnd())?.[1]?.trim() : undefined
    return text && !asks(text) && !SENTENCE_END.test(text) ? text : null
  })
  if (titles.filter((title) => title).length < 2) return markdown
  return lines.map((line, at) => (titles[at] ? `## ${titles[at]}` : line)).join('\n')
}
