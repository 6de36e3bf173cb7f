import {
  headingOf,
  lineId,
  listItemOf,
  plainTitle,
  splitLines,
  startsFence,
} from '../model/markdown-lines'

const TITLE = /^(?:\d+[.)]?)?\s*research questions?\s*:?$/i
const PREFIXED = /^rq-[a-z0-9-]+\s*:/
const LABEL = /^(?:rq|q)\s*\d+[.:)]?\s+/i

/** Research questions as other documents list them, in the plain form that plans have here. */
export function plainQuestions(markdown: string): string {
  let inFence = false
  /** Of the section under way; 0 outside. */
  let level = 0
  return splitLines(markdown)
    .map((line) => {
      if (startsFence(line)) inFence = !inFence
      const heading = inFence ? null : headingOf(line)
      if (heading) {
        if (heading.level <= level) level = 0
        if (!TITLE.test(plainTitle(heading.text))) return line
        level = heading.level
        return `${'#'.repeat(level)} Research questions`
      }
      return level > 0 && !inFence && !startsFence(line) ? plainQuestion(line) : line
    })
    .join('\n')
}

function plainQuestion(line: string): string {
  const text = listItemOf(line)?.text ?? (/\?\s*$/.test(line) ? line.trim() : null)
  if (text === null || PREFIXED.test(text) || lineId(line)) return line
  return `- ${text.replace(/^\*\*([\s\S]*)\*\*$/, '$1').replace(LABEL, '')}`
}
