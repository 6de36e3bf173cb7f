import {
  asks,
  boxText,
  hasLabel,
  isAnswerLine,
  listText,
  scalePoint,
  textOfLine,
  withoutBox,
  withoutEmphasis,
  withoutLabel,
} from '../../reading/questionnaire-lines'
import { headingOf, splitLines, startsFence } from '../model/markdown-lines'
import type { QuestionType, Scale } from '../model/survey'
import { beginsWith, hasInnerAnswers, leadsToQuestion, nextNumber } from './questionnaire-numbers'
import { parseSurvey, typeInWords } from './survey-format'
import { wholeLine } from './whole-line'

/** A question as far as it was read. */
interface Question {
  text: string
  options: string[]
  notes: string[]
  /** A line to write on followed it. */
  answerLine: boolean
  /** How the next question's line begins, for one that asks nothing; null when nothing tells. */
  next: string | null
}

interface Typed {
  /** Null when nothing tells; the researcher picks one. */
  type: QuestionType | null
  scale: Scale | null
  options: string[]
}

const SEVERAL_ANSWERS =
  /select all|check all|tick all|all that apply|choose all|mark all|more than one|multiple answers|mehrfachauswahl|mehrere antworten|alle zutreffenden/i
const IN_OWN_WORDS =
  /\((?:open|open[ -]ended|free text|offen|freitext)\)|in your own words|in ihren eigenen worten/i
const SCALE_NAMED = /(?:scale|skala)\s*(?:of|from|von)?\s*(-?\d+)\s*(?:to|-|–|—|bis)\s*(-?\d+)/i

/** Guesses a question's type from its options and its words. */
export function typeOf({ text, options, notes, answerLine }: Omit<Question, 'next'>): Typed {
  const words = [text, ...notes].join(' ')
  const choice = SEVERAL_ANSWERS.test(words) ? 'multiple' : 'single'
  const typed = (type: QuestionType | null, scale: Scale | null = null, kept = options) => ({
    type,
    scale,
    options: kept,
  })
  const scale = scaleOf(options)
  if (scale) return scale.isChoice ? typed(choice) : typed('scale', scale.scale, scale.options)
  const [, from, to] = SCALE_NAMED.exec(words) ?? []
  if (options.length === 0 && from && Number(from) < Number(to))
    return typed('scale', { min: Number(from), max: Number(to), minLabel: '', maxLabel: '' })
  if (options.length > 1) return typed(choice)
  if (options.length === 0 && (answerLine || IN_OWN_WORDS.test(words))) return typed('open')
  return typed(null)
}

/**
 * Options that count up or down. Labels behind bare numbers, also in the
 * middle, make them numbered choices and no scale.
 */
function scaleOf(options: string[]) {
  const points = options.flatMap((option) => scalePoint(option) ?? [])
  const isRow =
    points.length > 2 &&
    points.length === options.length &&
    points.every(
      ({ number }, index) => index === 0 || Math.abs(number - points[index - 1]!.number) === 1,
    )
  if (!isRow) return null
  const lowest = points.reduce((low, point) => (point.number < low.number ? point : low))
  const highest = points.reduce((high, point) => (point.number > high.number ? point : high))
  const isNamed = points.some((point) => point !== lowest && point !== highest && point.label)
  const scale = {
    min: lowest.number,
    max: highest.number,
    minLabel: lowest.label,
    maxLabel: highest.label,
  }
  return {
    isChoice: isNamed && points.some((point) => point.isLoose),
    scale,
    options: isNamed ? options : [],
  }
}

/** A questionnaire written for people, in the form of the survey questions file. */
export function questionnaireMarkdown(markdown: string, study: string): string {
  if (parseSurvey(markdown).some(({ type }) => type !== null)) return markdown
  const lines = unwrapped(splitLines(markdown.replaceAll('\r\n', '\n')))
  const writer = new SurveyWriter(lines)
  let inFence = false
  for (const [at, line] of lines.entries()) {
    const isFence = startsFence(line)
    if (inFence || isFence) writer.note(line)
    else writer.line(at)
    if (isFence) inFence = !inFence
  }
  return writer.finish(study)
}

/** With answers and questions whole that go on on the next line. */
function unwrapped(lines: readonly string[]): string[] {
  const whole: string[] = []
  let inFence = false
  for (let at = 0; at < lines.length; at++) {
    if (startsFence(lines[at]!)) inFence = !inFence
    const { text, last } = inFence ? { text: lines[at]!, last: at } : wholeLine(lines, at)
    whole.push(text)
    at = last
  }
  return whole
}

class SurveyWriter {
  private readonly out: string[] = []
  private question: Question | null = null
  private hasTitle = false
  private readonly hasInnerAnswers: boolean

  constructor(private readonly lines: readonly string[]) {
    this.hasInnerAnswers = hasInnerAnswers(lines)
  }

  /** A line that is kept as it is. */
  note(line: string): void {
    if (this.question) this.question.notes.push(line)
    else this.out.push(line)
  }

  line(at: number): void {
    const line = this.lines[at]!
    const heading = headingOf(line)
    const text = textOfLine(line)
    const isNext = this.question
      ? beginsWith(line, this.question.next ?? '\n')
      : leadsToQuestion(this.lines, at)
    if (isNext || (text && asks(text) && !this.isOption(line, text))) {
      this.endQuestion()
      const isOuter = this.hasInnerAnswers && line.startsWith('- ')
      const next = isOuter ? '-' : nextNumber(this.lines, at)
      this.question = { text, options: [], notes: [], answerLine: false, next }
    } else if (heading) this.heading(line, heading.level, heading.text)
    else if (this.question) this.answer(this.question, line)
    else this.out.push(line)
  }

  finish(study: string): string {
    this.endQuestion()
    const text = this.out
      .join('\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim()
    return `${this.hasTitle ? '' : `# ${study}: survey questions\n\n`}${text}\n`
  }

  /** An indented list item without a number of its own is an answer, even one that asks. */
  private isOption(line: string, text: string): boolean {
    return this.question !== null && /^\s/.test(line) && listText(line) !== null && !hasLabel(text)
  }

  private heading(line: string, level: number, text: string): void {
    this.endQuestion()
    if (level === 1 && !this.hasTitle && this.out.every((each) => !each.trim())) {
      this.hasTitle = true
      this.out.push(line)
    } else this.block(`## ${withoutEmphasis(text)}`)
  }

  private answer(question: Question, line: string): void {
    const { notes, options } = question
    const text = listText(line) ?? boxText(line)
    if (text !== null) options.push(withoutBox(text))
    else if (notes.length === 0 && scalePoint(line.trim())) options.push(line.trim())
    else if (isAnswerLine(line)) question.answerLine = true
    else if (line.trim() || notes.length > 0) notes.push(line)
  }

  /** A text with an empty line before it. */
  private block(text: string): void {
    if (this.out.at(-1)?.trim()) this.out.push('')
    this.out.push(text)
  }

  private endQuestion(): void {
    const { question } = this
    this.question = null
    if (!question) return
    const { type, scale, options } = typeOf(question)
    this.block(`### ${withoutLabel(question.text)}`)
    this.out.push('')
    if (type) this.out.push(`Type: ${typeInWords(type, scale)}`, '')
    if (options.length > 0)
      this.out.push(options.map((option) => `- ${withoutEmphasis(option)}`).join('\n'), '')
    const notes = question.notes.join('\n').trim()
    if (notes) this.out.push(notes, '')
  }
}

/** Every heading one level down, so that the text fits below another title. */
export function deeper(markdown: string): string {
  let inFence = false
  return splitLines(markdown)
    .map((line) => {
      const isFence = startsFence(line)
      if (isFence) inFence = !inFence
      const heading = inFence || isFence ? null : headingOf(line)
      return heading && heading.level < 6 ? `#${line}` : line
    })
    .join('\n')
}
