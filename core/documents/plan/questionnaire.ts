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

/** The lines a long numbered question may take. */
const LONGEST_QUESTION = 4

/** In letters: what ends so early, and begins anew below, is no line that only the page's width has parted. */
const FULL_LINE = 60
const NARROW_LINE = 25

/** Whether a sentence goes on in the next line, as those of PDFs do. */
const isParted = (line: string, next: string): boolean =>
  /[\p{L}\p{M}\p{N},;)”’»–-]$/u.test(line) &&
  line.length > (/^[\p{Ll}\p{Lo}]/u.test(next) ? NARROW_LINE : FULL_LINE)

/** Joins answers and questions that go on on the next line. */
function unwrapped(lines: readonly string[]): string[] {
  const whole: string[] = []
  let inFence = false
  const goesOn = (line: string | undefined): boolean =>
    Boolean(line?.trim()) &&
    !isAnswerLine(line!) &&
    listText(line!) === null &&
    !headingOf(line!) &&
    (scalePoint(line!.trim())?.isLoose ?? true)
  const restOfQuestion = (line: string, next: readonly string[]): number => {
    let above = line
    for (const [at, each] of next.entries()) {
      if (asks(above) || !goesOn(each) || !isParted(above, each)) return 0
      if (asks(each)) return at + 1
      above = each
    }
    return 0
  }
  for (let at = 0; at < lines.length; at++) {
    let line = lines[at]!
    if (startsFence(line)) inFence = !inFence
    if (!inFence && listText(line) !== null) {
      while (goesOn(lines[at + 1]) && /^\s{2}/.test(lines[at + 1]!))
        line += ` ${lines[++at]!.trim()}`
      const rest = lines.slice(at + 1, at + LONGEST_QUESTION)
      const last = rest.findIndex((each) => !goesOn(each) || asks(each))
      if (hasLabel(line) && !asks(line) && last >= 0 && goesOn(rest[last])) {
        line = [line, ...rest.slice(0, last + 1)].join(' ')
        at += last + 1
      }
    } else if (!inFence && goesOn(line)) {
      const count = restOfQuestion(line, lines.slice(at + 1, at + LONGEST_QUESTION))
      line = [line, ...lines.slice(at + 1, at + 1 + count)].join(' ')
      at += count
    }
    whole.push(line)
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
