import { BULLET_SIGNS } from '../../base/bullet-signs'
import { asks } from '../../reading/questionnaire-lines'
import {
  headingOf,
  lineId,
  listItemOf,
  plainTitle,
  splitLines,
  startsFence,
} from '../model/markdown-lines'
import { asksResearchQuestions } from '../model/research-question-titles'
import { isRow } from './guide-tables'
import { questionsAsList } from './question-tables'
import { wholeLine } from './whole-line'

/** Around what such a heading says: its number, and a colon. */
const AROUND_TITLE = /^(?:\d+[.)]?)*\s*|\s*[:：]$/g
const PREFIXED = /^rq-[a-z0-9-]+\s*:/
const WHOLLY_BOLD = /^\*\*((?:(?!\*\*).)*)\*\*$/
const BOLD_LABEL = /^\*\*(r?q\s*\d+[.:)]?)\*\*[ \t]*/i
/** Such a line is a question, even one that asks nothing. */
const NUMBERED = /^\s*(?:\*\*)?rq\s*\d+[.:)]/i
/** Plain texts have other bullets than Markdown, and programs write `1\\.` for a number that makes no list. */
const BULLET = new RegExp(`^\\s*(?:・|(?:[${BULLET_SIGNS}]|\\d+\\\\[.)])\\s)\\s*`)
/** Some list them as tasks: `- [ ] Why?` */
const TO_DO = /^\\?\[[ x]?\\?\]\s+/i
const LABEL = /^(r?q)\s*(\d+)([.:)]?)\s+/i

/** Research questions as other documents list them, in the plain form that plans have here. */
export function plainQuestions(markdown: string): string {
  let inFence = false
  /** Of the section under way; 0 outside. */
  let level = 0
  /** The number on the last question that had one. */
  let last = 0
  const lines = splitLines(markdown)
  const plain: string[] = []
  /** The section under way lists its questions: a table there says more of them. */
  let isListed = false
  for (let at = 0; at < lines.length; at++) {
    const list = level > 0 && !inFence && !isListed ? listAt(at) : null
    if (list) {
      plain.push(...list.lines.map((line) => (line.startsWith('- ') ? plainLine(line) : line)))
      isListed = false
      at = list.last
      continue
    }
    // A PDF parts long ones.
    const { text, last: end } =
      level > 0 && !inFence && !lineId(lines[at]!)
        ? wholeLine(lines, at)
        : { text: lines[at]!, last: at }
    at = end
    plain.push(plainLine(text))
  }
  return plain.join('\n')

  /** In place of the table that begins in a line. */
  function listAt(at: number): { lines: string[]; last: number } | null {
    if (at > 0 && isRow(lines[at - 1]!)) return null
    let end = at
    while (end < lines.length && isRow(lines[end]!)) end++
    const rows = lines.slice(at, end)
    const list = rows.length > 1 && !rows.some(lineId) ? questionsAsList(rows) : null
    return list && { lines: lines[end]?.trim() ? [...list, ''] : list, last: end - 1 }
  }

  function plainLine(line: string): string {
    if (startsFence(line)) inFence = !inFence
    const heading = inFence ? null : headingOf(line)
    if (heading) {
      last = 0
      if (heading.level <= level) level = 0
      const title = plainTitle(heading.text).replace(AROUND_TITLE, '')
      const isEnglish = /^research questions?$/i.test(title)
      if (!isEnglish && !asksResearchQuestions(title)) return line
      level = heading.level
      isListed = false
      return `${'#'.repeat(level)} ${isEnglish ? 'Research questions' : title}`
    }
    const question = level > 0 && !inFence && !startsFence(line) ? questionIn(line) : null
    if (question === null) return line
    isListed = true
    const text = question.replace(TO_DO, '').replace(WHOLLY_BOLD, '$1').replace(BOLD_LABEL, '$1 ')
    const [label = '', kind, number, sign] = LABEL.exec(text) ?? []
    // "Q4 revenue fell: why?" has no label: only the number that is next makes one of a bare "Q4".
    const isLabel = sign || kind?.length === 2 || Number(number) === last + 1
    if (isLabel) last = Number(number)
    return `- ${isLabel ? text.slice(label.length) : text}`
  }
}

function questionIn(line: string): string | null {
  const text =
    listItemOf(line)?.text ??
    (asks(line) || NUMBERED.test(line) ? line.replace(BULLET, '').trim() : null)
  return text === null || PREFIXED.test(text) || lineId(line) ? null : text
}
