import { isTabbedRow } from '../../reading/questionnaire-lines'
import { headingOf, splitLines } from '../model/markdown-lines'
import { asksSomewhere, isPipeRow, isRule, pipeCells } from './answer-rows'

/** Many guides are a table, with a row for each topic: its title, how long it takes, what to ask. */

const LONGEST_TITLE = 80
const FEWEST_TOPICS = 2

const QUESTION_ENDS = /(?<=[?？؟]|\p{Script=Greek};)\s+|<br>\s*/u

const isRow = (line: string): boolean => isPipeRow(line) || isTabbedRow(line)
const cellsIn = (row: string): string[] =>
  isPipeRow(row) ? pipeCells(row) : row.split('\t').map((cell) => cell.trim())

/** "10 min" is none. */
const mayBeTitle = (cell: string): boolean =>
  /^[^\d]*\p{L}{2}/u.test(cell) && cell.length <= LONGEST_TITLE && !asksSomewhere(cell)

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
    whole.push(...(sectionsIn(rows, level + 1) ?? lines.slice(at, end)))
    at = end
  }
  return whole.join('\n')
}

function sectionsIn(rows: readonly string[], level: number): string[] | null {
  const [names = [], ...topics] = rows.filter((row) => !isRule(row)).map(cellsIn)
  const columns = names.map((_, column) => topics.map((cells) => cells[column] ?? ''))
  const asked = columns.findIndex((cells) => cells.filter(asksSomewhere).length > cells.length / 2)
  const titled = columns.findIndex((cells, column) => column < asked && cells.every(mayBeTitle))
  if (topics.length < FEWEST_TOPICS || titled < 0 || names.some(asksSomewhere)) return null
  const below = (cell: string, column: number): string[] => {
    if (!cell || column === titled) return []
    const parts = column === asked ? cell.split(QUESTION_ENDS) : [cell]
    if (parts.length > 1) return [...parts.map((part) => `- ${part}`), '']
    return [column === asked || !names[column] ? cell : `${names[column]}: ${cell}`, '']
  }
  return [
    names.filter((name) => name).join(' · '),
    '',
    ...topics.flatMap((cells) => [
      `${'#'.repeat(Math.min(6, level))} ${cells[titled]}`,
      '',
      ...cells.flatMap(below),
    ]),
  ]
}
