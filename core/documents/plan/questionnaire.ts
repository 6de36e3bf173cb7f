/*
 * Turns a freely written questionnaire into survey Markdown: a third-level heading for each
 * question, then its type, options and notes. The text first passes through a chain of line
 * rewrites that bring tables, wrapped lines and inline answers into a plainer shape. One
 * SurveyWriter then takes the lines in order and keeps at most one question open. What follows a
 * question collects in it until another question, a heading or the end closes it; only then are
 * its options and type settled and written.
 */
import { withPlainAnswers } from '../../reading/plain-answers'
import {
  asks,
  boxText,
  hasLabel,
  isAnswerLine,
  isLettered,
  listText,
  scalePoint,
  textOfLine,
  withoutBox,
  withoutEmphasis,
  withoutLabel,
  withUsualMarks,
} from '../../reading/questionnaire-lines'
import { headingOf, splitLines, startsFence } from '../model/markdown-lines'
import { answersInRow, CHOICE, isPipeRow, withAnswersBelow } from './answer-rows'
import { answersInTable, questionsInTable, statementsInTable, titledTable } from './answer-tables'
import { withFactsAsked } from './facts-asked'
import { type AskedQuestion, typeOf } from './question-type'
import {
  beginsQuestions,
  beginsWith,
  greets,
  hasInnerAnswers,
  leadsToQuestion,
  nextNumber,
  UNCOUNTED,
  withAnswersInside,
} from './questionnaire-numbers'
import { withRowsAsked } from './rated-rows'
import { requestsIn } from './requests'
import { parseSurvey, typeInWords } from './survey-format'
import { withTypedHeadings } from './typed-headings'
import { wholeLine } from './whole-line'

/** A questionnaire written for people, in the form of the survey questions file. */
export function questionnaireMarkdown(markdown: string, study: string): string {
  // One question with a type is enough to count the text as already in the survey form.
  if (parseSurvey(markdown).some(({ type }) => type !== null)) return markdown
  const asked = withFactsAsked(withRowsAsked(splitLines(withUsualMarks(markdown))))
  const text = withTypedHeadings(asked.join('\n'), true)
  const lines = withAnswersInside(unwrapped(withPlainAnswers(splitLines(text))))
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
    if (!inFence && isPipeRow(lines[at]!)) {
      const length = lines.slice(at).findIndex((line) => !isPipeRow(line))
      const rows = lines.slice(at, length < 0 ? undefined : at + length)
      const before = whole.findLast((line) => line.trim()) ?? ''
      // "How satisfied are you with …"
      const isAsked =
        asks(textOfLine(before)) || hasLabel(before) || /(?:[:：…]|\.{3})$/.test(before)
      const { title, table } = titledTable(rows)
      if (title) whole.push(isAsked ? title : `## ${title}`, '')
      const questions = questionsInTable(table) ?? (isAsked ? null : statementsInTable(table))
      for (const line of questions ?? table) whole.push(...withAnswersBelow(line))
      // The loop adds one itself: a table of 4 rows at index 10 moves to 13 here and goes on at
      // 14.
      at += rows.length - 1
      continue
    }
    const { text, last } = inFence ? { text: lines[at]!, last: at } : wholeLine(lines, at)
    whole.push(...(inFence ? [text] : withAnswersBelow(text)))
    at = last
  }
  return whole
}

/** `____ years` */
const WITH_UNIT = /^\s*(?:\\?_){3,}\s*([\p{L}%€$£]{1,12})\s*$/u

/** `Age: ____`, `Age: ____ years` */
const BLANK_END = /(?<![\s_\\])\s*(?:\\?_){3,}\s*(\p{L}{0,12})\s*$/u

/** A list that was lettered by itself may have its letters in its text. */
const LETTER = /^[a-z][.)]\s+/i

/** Behind a question, it may name the ends of its scale. */
const REMARK = /[(（]([^()（）]*)[)）]\s*$/

/** `(yes/no)`, but not `(hours/week)` */
const YES_OR_NO =
  /^(?:yes|jah?|oui|s[íiì]|sim|tak|[aá]no|da|igen|kyllä|joo|evet|taip|jā|да|так|ναι|نعم|بله|כן|có|ya)\/\p{L}{2,5}$/iu

class SurveyWriter {
  private readonly out: string[] = []
  private question: AskedQuestion | null = null
  /** How the next question's line begins, for one that asks nothing; null when nothing tells. */
  private next: string | null = null
  private hasTitle = false
  /** Where a heading stands that has no question yet. */
  private emptyGroup: number | null = null
  private readonly hasInnerAnswers: boolean
  private readonly requests: ReadonlySet<number>

  constructor(private readonly lines: readonly string[]) {
    this.hasInnerAnswers = hasInnerAnswers(lines)
    this.requests = requestsIn(lines, this.hasInnerAnswers)
  }

  /** A line that is kept as it is. */
  note(line: string): void {
    if (this.question) this.question.notes.push(line)
    else this.out.push(line)
  }

  /**
   * The order of the tests matters: a heading that asks becomes a question before it can count as
   * a group, and only a line that is neither goes to the open question as an answer.
   */
  line(at: number): void {
    const line = this.lines[at]!
    const heading = headingOf(line)
    const text = textOfLine(line)
    const isNext =
      beginsWith(line, this.next ?? '\n') ||
      (!this.question &&
        (leadsToQuestion(this.lines, at) ||
          (this.hasInnerAnswers && beginsQuestions(this.lines, at))))
    const isAsked = this.requests.has(at) || (text && asks(text) && !this.isOption(at, text))
    if (isNext || (isAsked && !greets(this.lines, at))) {
      this.endQuestion()
      const isOuter = this.hasInnerAnswers && line.startsWith('- ')
      // Lettered parts and indented items leave the expected beginning alone, so after question 3
      // and its parts the writer still waits for what follows 3.
      const isCounted = !line.startsWith(UNCOUNTED) && !isLettered(line) && !/^\s+- /.test(line)
      if (isCounted) this.next = isOuter ? '-' : nextNumber(this.lines, at)
      this.question = { text, options: [], notes: [], answerLine: false }
    } else if (heading) this.heading(line, heading.level, heading.text)
    else if (this.question) this.answer(this.question, line)
    else this.out.push(line)
  }

  /**
   * The question must end before the group does: that clears the mark of a heading that has got a
   * question, which would otherwise turn bold.
   */
  finish(study: string): string {
    this.endQuestion()
    this.endGroup()
    const text = this.out
      .join('\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim()
    return `${this.hasTitle ? '' : `# ${study}: survey questions\n\n`}${text}\n`
  }

  /** An indented list item without a number or answers of its own is an answer, even one that asks. */
  private isOption(at: number, text: string): boolean {
    const line = this.lines[at]!
    const next = this.lines.slice(at + 1).find((each) => each.trim()) ?? ''
    const isInside = this.question !== null && /^\s/.test(line) && listText(line) !== null
    return isInside && !hasLabel(text) && answersInRow(next) === null
  }

  private heading(line: string, level: number, text: string): void {
    this.endQuestion()
    // Numbers go on below it; a list there may be another one.
    if (this.next === '-') this.next = null
    // A first-level heading is the title only while nothing but blank lines is written. A question
    // that was open has just been written above, and so rules it out.
    if (level === 1 && !this.hasTitle && this.out.every((each) => !each.trim())) {
      this.hasTitle = true
      this.out.push(line)
      return
    }
    this.endGroup()
    this.block(`## ${withoutEmphasis(text)}`)
    this.emptyGroup = this.out.length - 1
  }

  /** A heading over a welcome or thanks would be taken for a question. */
  private endGroup(): void {
    if (this.emptyGroup === null) return
    const start = this.emptyGroup
    // "## Thank you" becomes bold text. With a question already written, "- Bye" below it turns
    // into "• Bye" and "1. Bye" gets a backslash before its dot, so neither starts a list.
    this.out[start] = `**${this.out[start]!.slice('## '.length)}**`
    // Below a question, its list would be taken for answers.
    if (this.out.some((line) => line.startsWith('### ')))
      for (let at = start + 1; at < this.out.length; at++)
        this.out[at] = this.out[at]!.replace(/^ ?[-*+][ \t]+/, '• ').replace(
          /^( ?\d+)(?=[.)][ \t])/,
          '$1\\',
        )
    this.emptyGroup = null
  }

  /**
   * Tries one reading after the other, and the first that fits wins; a line that fits none becomes
   * a note. Blank lines are kept only once there are notes.
   */
  private answer(question: AskedQuestion, line: string): void {
    const { notes, options } = question
    const isFirst = options.length === 0 && notes.every((note) => !note.trim())
    const row = answersInRow(line)
    const text = listText(line) ?? boxText(line)
    const unit = WITH_UNIT.exec(text ?? line)?.[1]
    // A scale's names may stand below its numbers.
    const isNamed = row?.length === options.length && options.every((each) => /^\d+$/.test(each))
    // Options 1, 2, 3 followed by a row of three names end as those names; a row of another length
    // is added to the options instead.
    if (isNamed) question.options = row
    else if (row) options.push(...row)
    else if (isFirst && CHOICE.test(line)) options.push(...line.trim().split(' / '))
    else if (isAnswerLine(text ?? line)) question.answerLine = true
    else if (unit) {
      question.answerLine = true
      notes.push(unit)
    } else if (text !== null) options.push(withoutBox(text))
    else if (notes.length === 0 && scalePoint(line.trim()) && !/。$/.test(withoutEmphasis(line)))
      options.push(line.trim())
    else if (line.trim() || notes.length > 0) notes.push(line)
  }

  /** A text with an empty line before it. */
  private block(text: string): void {
    if (this.out.at(-1)?.trim()) this.out.push('')
    this.out.push(text)
  }

  /**
   * Cuts the blank from the text, then looks for options, and tells the type last, because that is
   * read from the finished question. Does nothing when no question is open, so callers need not
   * check.
   */
  private endQuestion(): void {
    const { question } = this
    this.question = null
    if (!question) return
    this.emptyGroup = null
    const blank = BLANK_END.exec(question.text)
    // An index of 0 means the text is nothing but the blank, and it stays. "Age: ____ years"
    // becomes "Age:" with an answer line and the note "years".
    if (blank?.index) {
      question.text = question.text.slice(0, blank.index)
      question.answerLine = true
      if (blank[1]) question.notes.unshift(blank[1])
    }
    const remark = REMARK.exec(withoutEmphasis(question.text))?.[1] ?? ''
    const named = answersInRow(remark) ?? (YES_OR_NO.test(remark) ? remark.split('/') : null)
    // Numbers give way to names only one for one: 1, 2, 3 take three names from the remark, but
    // stay if it has two.
    const areBare = question.options.every((option) => /^\d+$/.test(option))
    if (question.options.length === 0) {
      // Answers from a table in the notes come before names in the remark.
      const table = answersInTable(question.notes)
      question.options = table?.answers ?? named ?? []
      question.notes = table?.notes ?? question.notes
    } else if (areBare && named?.length === question.options.length) question.options = named
    // Letters go only if every option has one: "a. Red" and "b. Blue" become "Red" and "Blue", but
    // a single lettered option among others keeps its letter.
    if (question.options.every((option) => LETTER.test(option)))
      question.options = question.options.map((option) => option.replace(LETTER, ''))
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
