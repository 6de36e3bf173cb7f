import { ANSWER_COLUMN } from '../../reading/answer-words'
import { hasLabel, withoutEmphasis } from '../../reading/questionnaire-lines'
import {
  AT_EDGE,
  answersInRow,
  asksSomewhere,
  BOXES,
  isCounting,
  isPipeRow,
  scaleLines,
} from './answer-rows'

/** Questionnaires on paper have questions, or the answers to one, in a table. */

export const isRule = (row: string): boolean => /^[|\s:-]+$/.test(row) && row.includes('-')
export const pipeCells = (line: string): string[] =>
  line
    .split(/(?<!\\)\|/)
    .slice(1, -1)
    .map((cell) => cell.trim())

/** Many have "Part 1" in a row of its own, above the names of their columns. */
export function titledTable(rows: readonly string[]): { title: string; table: readonly string[] } {
  const [first = '', rule = '', names = '', ...others] = rows
  const [titles, columns] = [first, names].map((row) => pipeCells(row).filter((cell) => cell))
  const isTitled =
    isRule(rule) && titles!.length === 1 && columns!.length > 1 && !asksSomewhere(titles![0]!)
  return isTitled && others.length > 1
    ? { title: titles![0]!, table: [names, rule, ...others] }
    : { title: '', table: rows }
}

const NUMBER = /^[^\p{L}\p{N}]*\p{L}?\d+(?:\.\d+)*\p{L}?[^\p{L}\p{N}]*$/u

export const LONGEST_TITLE = 80

/** `| 1. Start (5 min) | | |` */
export const isTitleRow = ([title = '', ...others]: readonly string[]): boolean =>
  others.length > 0 &&
  others.every((cell) => !cell) &&
  /\p{L}{2}/u.test(title) &&
  title.length <= LONGEST_TITLE &&
  !asksSomewhere(title) &&
  !/[.。।…!！:：]$/.test(title)

/** Whether such a row begins a part of a table, and asks nothing as others in its column do. */
export const beginsPart = (row: readonly string[], asked: number): boolean =>
  isTitleRow(row) && (asked > 0 || /^\*\*.*\*\*$/.test(row[0]!))

const isAnswered = (row: readonly string[]): boolean => answersInRow(row.at(-1) ?? '') !== null

/** The column that asks, or that has `Age` before `☐ under 30 ☐ older`; -1 for a table without any. */
function questionColumn(rows: readonly string[][]): number {
  const asked = rows.map((row) => row.findIndex(asksSomewhere)).find((column) => column >= 0)
  return asked ?? (rows.filter(isAnswered).length > 1 ? rows[0]!.length - 2 : -1)
}

/**
 * The lines of a table that has a question in each row, with its number before it and its answers behind it;
 * null for any other.
 */
export function questionsInTable(rows: readonly string[]): string[] | null {
  const cells = rows.filter((row) => !isRule(row)).map(pipeCells)
  const column = questionColumn(cells)
  const isAsking = (row: readonly string[]) =>
    asksSomewhere(row[column] ?? '') || (Boolean(row[column]) && isAnswered(row))
  const asking = cells.filter(isAsking)
  const fewest = asking.some(isAnswered) ? 1 : 2
  if (asking.length < fewest || asking.length < (cells.length - 1) / 2) return null
  const [names = []] = cells
  const isNamed = !isAsking(names)
  const above = isNamed ? answersAbove(names.slice(column + 1), asking, column) : null
  const answersOf = (row: readonly string[]): string[] => {
    const beside = row.slice(column + 1).filter((cell) => cell)
    // Without names, columns are answers: `| How often? | Daily | Never |`
    const answers = above ?? (isNamed || beside.length < 2 ? null : beside)
    if (answers) return answers.map((answer) => `- ${answer}`)
    return beside.length === 0 && row.length > column + 1 ? ['____'] : beside
  }
  return (above ? cells.slice(1) : cells).flatMap((row, at) => {
    const question = row[column]
    if (beginsPart(row, column)) return [`## ${row[0]}`, '']
    if (!question || (at === 0 && !above && !isAsking(row)))
      return [row.filter((cell) => cell).join(' '), '']
    const before = row.slice(0, column).filter((cell) => cell && !NUMBER.test(cell))
    // What stands in its column asks, too: "Tell us about your job."
    const label = hasLabel(question) ? '' : `Q${at + 1}. `
    return [...before, `${label}${question}`, '', ...answersOf(row), '']
  })
}

/** The answers whose names stand above what is to tick in all rows, behind one column; null for other tables. */
function answersAbove(
  names: readonly string[],
  rows: readonly string[][],
  column: number,
): string[] | null {
  const marks = rows.map((row) =>
    row
      .slice(column + 1)
      .join(' ')
      .replace(BOXES, '')
      .trim(),
  )
  const areMarks = marks.every((each) => each === marks[0] && /^[\do ]*$/.test(each))
  // "Answer", "Comment": "Right answer" has a wrong one beside it.
  const toWriteIn = names.filter((name) => ANSWER_COLUMN.test(withoutEmphasis(name)))
  if (names.length < 2 || !areMarks || (toWriteIn.length === 1 && !marks[0])) return null
  if (names.every((name) => name)) return [...names]
  return names.filter((name) => name).length === 2 && names[0] && names.at(-1)
    ? scaleLines(1, names.length, names[0], names.at(-1)!)
    : null
}

/**
 * The lines of a table of statements to rate, each with the answers that stand above them all; null for any other.
 */
export function statementsInTable(rows: readonly string[]): string[] | null {
  const cells = rows.filter((row) => !isRule(row)).map(pipeCells)
  const answers = pointsOfStatements(cells)
  if (!answers) return null
  return cells
    .slice(1)
    .flatMap(([statement], at) => [
      `Q${at + 1}. ${statement!.replace(/^\d+[.)]?\s+/, '')}`,
      '',
      ...answers.map((answer) => `- ${answer}`),
      '',
    ])
}

/** The answers in a small table among a question's notes, and the notes without it. */
export function answersInTable(
  notes: readonly string[],
): { answers: string[]; notes: string[] } | null {
  const start = notes.findIndex(isPipeRow)
  if (start < 0) return null
  const length = notes.slice(start).findIndex((line) => !isPipeRow(line))
  const end = length < 0 ? notes.length : start + length
  const rows = notes
    .slice(start, end)
    .filter((line) => !isRule(line))
    .map(pipeCells)
    .filter((cells) => cells.some((cell) => cell))
  const points = pointsOfStatements(rows)
  if (points) return { answers: points, notes: [...notes] }
  const answers = answersInCells(rows)
  return answers && { answers, notes: [...notes.slice(0, start), ...notes.slice(end)] }
}

/** Statements to rate have their answers above them. */
function pointsOfStatements(rows: readonly string[][]): string[] | null {
  const [[corner = '', ...points] = [], ...statements] = rows
  const isGrid =
    !/^\d/.test(corner) &&
    statements.length > 1 &&
    statements.every(([statement]) => /\p{L}/u.test(statement ?? ''))
  return isGrid ? answersAbove(points, statements, 0) : null
}

function answersInCells(rows: readonly string[][]): string[] | null {
  const lines = rows.map((cells) => cells.filter((cell) => cell).join(' '))
  if (lines.length === 1) return answersInRow(lines[0]!)
  if (
    lines.length > 1 &&
    lines.every((line) => AT_EDGE.test(line) && line.match(BOXES)?.length === 1)
  )
    return lines.map((line) => line.replace(BOXES, '').trim()).filter((line) => line)
  const codes = rows.map(([code = '', name = '', more]) =>
    name && !more ? Number(code || 'x') : NaN,
  )
  if (rows.length > 1 && codes.every((code, at) => code === codes[0]! + at))
    return rows.map((cells) => cells[1]!)
  if (rows.length !== 2) return null
  const [names, marks] = /^[\d\s]+$/.test(lines[0]!) ? [rows[1]!, rows[0]!] : [rows[0]!, rows[1]!]
  const labels = names.filter((name) => name)
  const isBoxes = marks.every((mark) => !mark.replace(BOXES, '').trim())
  if (isBoxes) return labels.length > 1 && labels.length >= marks.length - 1 ? labels : null
  const numbers = marks.filter((mark) => mark).map(Number)
  if (!isCounting(numbers)) return null
  if (labels.length === numbers.length)
    return numbers.map((number, at) => `${number} = ${labels[at]}`)
  return scaleLines(
    numbers[0]!,
    numbers.at(-1)!,
    labels[0] ?? '',
    labels.length > 1 ? labels.at(-1)! : '',
  )
}
