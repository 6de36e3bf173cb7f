import { plainTitle } from '../model/markdown-lines'
import { namesResearchQuestions } from '../model/research-question-titles'
import { asksSomewhere } from './answer-rows'
import { beginsPart, isRule, isTitleRow } from './answer-tables'
import { cellsIn, columnNames } from './guide-tables'

/** Many plans list their research questions in a table, each with how it will be answered beside it. */

/** What only counts the rows, as the list does itself. */
const COUNT = /^(?:r?q\s*)?\d+[.:)]?$/i

/** The lines of a list that says what a table of questions says; null for any other table. */
export function questionsAsList(table: readonly string[]): string[] | null {
  const [first = [], ...others] = table.filter((row) => !isRule(row)).map(cellsIn)
  const names = first.some(asksSomewhere) ? [] : first
  const rows = names.length > 0 ? others : [first, ...others]
  const asking = rows.filter((cells) => !isTitleRow(cells))
  const named = names.findIndex((name) => namesResearchQuestions(plainTitle(name)))
  const isAsked = (column: number) =>
    asking.filter((cells) => asksSomewhere(cells[column] ?? '')).length > asking.length / 2
  const asked = named >= 0 ? named : first.findIndex((_, column) => isAsked(column))
  if (asked < 0) return null
  const beside = (cell: string, column: number): string[] => {
    if (!cell || column === asked || COUNT.test(plainTitle(cell))) return []
    return [`  - ${names[column] ? `${names[column]}: ` : ''}${cell}`]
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
