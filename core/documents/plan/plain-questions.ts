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
/** Without a sign behind it, only the number that is next tells: "Q4 revenue fell: why?" mostly has none. */
const LABEL = /^(?:rq|q)\s*(\d+)([.:)]?)\s+/i

/** Research questions as other documents list them, in the plain form that plans have here. */
export function plainQuestions(markdown: string): string {
  let inFence = false
  /** Of the section under way; 0 outside. */
  let level = 0
  let count = 0
  return splitLines(markdown)
    .map((line) => {
      if (startsFence(line)) inFence = !inFence
      const heading = inFence ? null : headingOf(line)
      if (heading) {
        if (heading.level <= level) level = 0
        if (!TITLE.test(plainTitle(heading.text))) return line
        level = heading.level
        count = 0
        return `${'#'.repeat(level)} Research questions`
      }
      const question = level > 0 && !inFence && !startsFence(line) ? questionIn(line) : null
      if (question === null) return line
      count++
      return `- ${withoutLabel(question, count)}`
    })
    .join('\n')
}

function questionIn(line: string): string | null {
  const text = listItemOf(line)?.text ?? (/\?\s*$/.test(line) ? line.trim() : null)
  return text === null || PREFIXED.test(text) || lineId(line) ? null : text
}

function withoutLabel(question: string, place: number): string {
  const text = question.replace(/^\*\*((?:(?!\*\*).)*)\*\*$/, '$1')
  return text.replace(LABEL, (label, number, sign) =>
    sign || Number(number) === place ? '' : label,
  )
}
