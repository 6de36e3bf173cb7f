import { asks } from '../../reading/questionnaire-lines'
import {
  headingOf,
  listItemOf,
  plainTitle,
  splitLines,
  visibleLines,
} from '../model/markdown-lines'
import { namesResearchQuestions, questionsNamedIn } from '../model/research-question-titles'
import { asksSomewhere } from './answer-rows'
import { beginsPart, isRule, isTitleRow } from './answer-tables'
import { cellsIn, columnNames, isRow } from './guide-tables'

/** Many plans list their research questions in a table, each with how it will be answered beside it. */

const COUNT = /^(?:r?q\s*)?(\d+)[.:)]?$/i

/** The column that is called so, and has each question once: others only say which one a row serves. */
function researchColumn([names = [], ...rows]: readonly string[][]): number {
  const named = names.findIndex((name) => namesResearchQuestions(plainTitle(name)))
  const questions = rows.flatMap((cells) => cells[named] || [])
  const areQuestions =
    questions.every((cell) => !COUNT.test(plainTitle(cell))) &&
    new Set(questions).size === questions.length
  return questions.length > 0 && areQuestions ? named : -1
}

const cellsOfTable = (table: readonly string[]): string[][] =>
  table.filter((row) => !isRule(row)).map(cellsIn)

/** With a heading above the table that has the research questions, where nothing but its column says so. */
export function withQuestionsTitled(markdown: string): string {
  const lines = visibleLines(markdown).map(({ text, isCode }) => (isCode ? '' : text))
  const headings = lines.flatMap((line, at) => {
    const level = isRow(line) ? undefined : headingOf(line)?.level
    return level ? [{ at, level }] : []
  })
  const nameIn = (line: string) =>
    isRow(line) ? cellsIn(line).map(plainTitle).find(namesResearchQuestions) : undefined
  const start = lines.findIndex(nameIn)
  if (start < 0 || isRow(lines[start - 1] ?? '')) return markdown
  const length = lines.slice(start).findIndex((line) => !isRow(line))
  const end = length < 0 ? lines.length : start + length
  const next = headings.find(({ at }) => at > start)
  const level = Math.min(6, (headings.findLast(({ at }) => at < start)?.level ?? 1) + 1)
  // What is listed below would be questions, too.
  const below = lines.slice(end, next?.at)
  const isApart =
    (next?.level ?? 0) <= level && !below.some((line) => listItemOf(line) || asks(line))
  if (!isApart || researchColumn(cellsOfTable(lines.slice(start, end))) < 0) return markdown
  const written = splitLines(markdown)
  written.splice(start, 0, `${'#'.repeat(level)} ${nameIn(lines[start]!)}`, '')
  return written.join('\n')
}

/**
 * With a heading above the questions of a part that has the study's aims, too: "Aims and research questions".
 */
export function withQuestionsApart(markdown: string): string {
  const lines = splitLines(markdown)
  for (const [at, line] of lines.entries()) {
    const heading = headingOf(line)
    const name =
      heading && questionsNamedIn(plainTitle(heading.text).replace(/^[\d.)]+\s+|\s*[:：]$/g, ''))
    if (!name) continue
    const length = lines.slice(at + 1).findIndex((each) => headingOf(each))
    const below = lines.slice(at + 1, length < 0 ? undefined : at + 1 + length)
    const isAsked = (each: string) => listItemOf(each) !== null && asks(each)
    const first = below.findIndex(isAsked)
    // Aims that are listed behind them would be questions, too.
    if (first < 0 || below.slice(first).some((each) => listItemOf(each) && !isAsked(each))) continue
    const marks = '#'.repeat(Math.min(6, heading.level + 1))
    const title = name.charAt(0).toUpperCase() + name.slice(1)
    lines.splice(at + 1 + first, 0, `${marks} ${title}`, '')
    return lines.join('\n')
  }
  return markdown
}

const NUMBER_BEFORE = /^\d+[.)]\s+/

/** With a part for each row of a table that has the whole plan: `| Research questions | Why? Since when? |` */
export function withRowsAsParts(markdown: string): string {
  const lines = splitLines(markdown)
  const named = lines.findIndex(
    (line) => isRow(line) && namesResearchQuestions(plainTitle(cellsIn(line)[0] ?? '')),
  )
  let [start, end] = [named, named]
  while (start > 0 && isRow(lines[start - 1]!)) start--
  while (end >= 0 && end < lines.length && isRow(lines[end]!)) end++
  const table = cellsOfTable(lines.slice(Math.max(0, start), Math.max(0, end)))
  if (table.length < 2 || table.some((cells) => cells.length !== 2)) return markdown
  const parts = table.flatMap(([title = '', text = ''], at) => {
    // "Section" beside "Description"
    if (at === 0 && /^\p{L}+$/u.test(text)) return columnNames([title, text])
    const questions = text.split(/<br>\s*|(?<=[?？؟])\s+/).filter((each) => each)
    const areAsked = questions.length > 0 && questions.every(asks)
    const below = areAsked
      ? questions.map((each) => `- ${each.replace(NUMBER_BEFORE, '')}`)
      : [text]
    return [...(title ? [`## ${plainTitle(title)}`, ''] : []), ...below, '']
  })
  return [...lines.slice(0, start), ...parts, ...lines.slice(end)].join('\n')
}

/** The lines of a list that says what a table of questions says; null for any other table. */
export function questionsAsList(table: readonly string[]): string[] | null {
  const cells = cellsOfTable(table)
  const [first = [], ...others] = cells
  const names = first.some(asksSomewhere) ? [] : first
  const rows = names.length > 0 ? others : [first, ...others]
  const asking = rows.filter((cells) => !isTitleRow(cells))
  const named = researchColumn(cells)
  const isAsked = (column: number) =>
    asking.filter((cells) => asksSomewhere(cells[column] ?? '')).length > asking.length / 2
  const asked = named >= 0 ? named : first.findIndex((_, column) => isAsked(column))
  if (asked < 0) return null
  // As the list does itself; any other number says how many people, or how urgent it is.
  const isCounted = asking
    .flatMap(([count]) => count || [])
    .every((count, at) => Number(COUNT.exec(plainTitle(count))?.[1]) === at + 1)
  const beside = (cell: string, column: number): string[] => {
    if (!cell || column === asked || (column === 0 && isCounted)) return []
    const name = names[column]
    return [`  - ${name && name !== '#' ? `${name}: ` : ''}${cell}`]
  }
  return [
    ...columnNames(names),
    ...rows.flatMap((cells) => {
      const question = cells[asked]
      // "Theme A" above some of them, or a second method below the first.
      if (beginsPart(cells, asked)) return ['', cells[0]!, '']
      return [...(question ? [`- ${question}`] : []), ...cells.flatMap(beside)]
    }),
  ]
}
