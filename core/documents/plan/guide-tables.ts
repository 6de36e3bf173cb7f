import { isTabbedRow, withoutEmphasis } from '../../reading/questionnaire-lines'
import { headingOf, plainTitle, splitLines } from '../model/markdown-lines'
import { namesResearchQuestions } from '../model/research-question-titles'
import { asksSomewhere, isCounting, isPipeRow } from './answer-rows'
import { beginsPart, isRule, isTitleRow, LONGEST_TITLE, pipeCells } from './answer-tables'

/**
 * Many guides are a table, with a row for each topic: its title, how long it takes, what to ask. Or each question has
 * a row, and the topic stands beside the first of them, or in a row of its own above.
 */

const FEWEST_TOPICS = 2

const QUESTION_ENDS = /(?<=[?？؟]|\p{Script=Greek};)\s+|<br>\s*/u

export const isRow = (line: string): boolean => isPipeRow(line) || isTabbedRow(line)
export const cellsIn = (row: string): string[] =>
  isPipeRow(row) ? pipeCells(row) : row.split('\t').map((cell) => cell.trim())

/** Above what a table becomes. "#" names no column, and would make a heading. */
export function columnNames(names: readonly string[]): string[] {
  const named = names.filter((name) => name && name !== '#').join(' · ')
  return named ? [named, ''] : []
}

/** "10 min" is none, "1. Start" is one. */
const mayBeTitle = (cell: string): boolean =>
  /^(?:\d+[.)] )?[^\d]*\p{L}{2}/u.test(cell) && cell.length <= LONGEST_TITLE && !asksSomewhere(cell)

const NUMBER = /^\d+(?:\.\d+)*[.)]?$/

/** With the numbers of a first column that does no more than count before what stands beside them. */
function withNumbersInside(table: readonly string[][]): readonly string[][] {
  const numbers = table.flatMap(([first = '']) => (NUMBER.test(first) ? first : []))
  const areCounting = isCounting(numbers.map(Number.parseFloat))
  if (numbers.length < 2 || !(areCounting || numbers.every((each) => /\d\.\d/.test(each))))
    return table
  return table.map((cells) => {
    const [first = '', second = '', ...others] = cells
    if (!NUMBER.test(first)) return cells
    return ['', `${first.replace(/^\d+$/, '$&.')} ${second}`.trim(), ...others]
  })
}

/** With a section in place of each row: only headings make the sections of a guide. */
export function withTopicsAsSections(text: string): string {
  const lines = splitLines(text)
  const whole: string[] = []
  let level = 1
  for (let at = 0; at < lines.length; ) {
    level = headingOf(lines[at]!)?.level ?? level
    let end = at
    while (end < lines.length && isRow(lines[end]!)) end++
    const rows = lines.slice(at, end)
    end = Math.max(end, at + 1)
    const sections = sectionsIn(rows, level + 1)
    if (!lines[end]?.trim()) sections?.pop()
    whole.push(...(sections ?? lines.slice(at, end)))
    at = end
  }
  return whole.join('\n')
}

function sectionsIn(rows: readonly string[], level: number): string[] | null {
  const table = rows.filter((row) => !isRule(row)).map(cellsIn)
  const [first = [], ...others] = withNumbersInside(table)
  const isNamed = !isTitleRow(first) && !first.some(asksSomewhere)
  const names = isNamed ? first : []
  const all = isNamed ? others : [first, ...others]
  const asking = all.filter((cells) => !isTitleRow(cells))
  const columns = first.map((_, column) => asking.map((cells) => cells[column] ?? ''))
  const askingColumns = columns.flatMap((cells, column) =>
    cells.filter(asksSomewhere).length > cells.length / 2 ? [column] : [],
  )
  // "What helps people decide?", beside what they are asked for it.
  const isResearched =
    askingColumns.length > 1 && namesResearchQuestions(plainTitle(names[askingColumns[0]!] ?? ''))
  const asked = askingColumns[isResearched ? 1 : 0] ?? -1
  const titled = isResearched
    ? askingColumns[0]!
    : columns.findIndex(
        (cells, column) =>
          column < asked && cells[0] && cells.every((cell) => !cell || mayBeTitle(cell)),
      )
  const isTopic = (cells: readonly string[]) =>
    titled < 0 ? beginsPart(cells, asked) : Boolean(cells[titled])
  const topics = all.filter(isTopic)
  if (topics.length < FEWEST_TOPICS || !isTopic(all[0]!)) return null
  const below = (cell: string, column: number): string[] => {
    if (!cell || column === titled) return []
    const label = column === asked || !names[column] ? '' : `${names[column]}:`
    const parts = cell.split(QUESTION_ENDS)
    if (parts.length === 1) return [`${label} ${cell}`.trim(), '']
    return [...(label ? [label, ''] : []), ...parts.map((part) => `- ${part}`), '']
  }
  return [
    ...columnNames(names),
    ...all.flatMap((cells) => {
      const title = isTopic(cells) ? withoutEmphasis(cells[Math.max(0, titled)]!) : ''
      const heading = title ? [`${'#'.repeat(Math.min(6, level))} ${title}`, ''] : []
      return [...heading, ...(title && titled < 0 ? [] : cells.flatMap(below))]
    }),
  ]
}
