/*
 * Splits columns that mix numbers and words into plain numbers and a label for each worded number.
 * Each column is first tried as a count with a word for zero, then as a scale with words at some
 * points. Cells are rewritten only after that, and a column that passes neither test keeps its
 * cells as they are.
 */
import type { Rows } from '../../reading/tables/csv'
import { norm } from '../model/answers'
import { isMissingAnswer } from '../model/missing-answers'
import { numbersIn } from './numbers'
import { pointIn } from './option-order'
import type { SurveyTable } from './survey-table'

/**
 * Some platforms write words beside the ends of a scale: `0 - Not at all likely`, 1, 2 … Where most
 * points have none, numbers stay numbers, and the words go into the data dictionary.
 */
export function withPlainNumbers(
  rows: Rows,
  questions: readonly string[],
): Pick<SurveyTable, 'rows' | 'labels'> {
  const labels = questions.map(
    (question, column) => noneOf(rows, column, question) ?? endsOf(rows, column),
  )
  if (!labels.some(Boolean)) return { rows }
  const plain = (cell: string, column: number) => {
    if (!labels[column]) return cell
    // A missing answer among the points of a scale is no point itself and stays as written.
    return labels[column][0] === cell ? '0' : String(pointIn(cell)?.count ?? cell)
  }
  return { rows: rows.map((row) => row.map(plain)), labels }
}

const HOW_MANY =
  /how many|number of|wie ?viele|anzahl|combien|nombre d|cu[aá]nt[oa]s|quant[ie]\b|quant[oa]s|hoeveel|aantal/i

const NONE = /^(?:none|keine?|aucune?|ning[uú]n[oa]?|nessun[oa]?|nenhuma?|geen)$/

/** Who has "None" of what is counted has 0; elsewhere it may be no answer. */
function noneOf(rows: Rows, column: number, question: string): Record<string, string> | null {
  if (!HOW_MANY.test(question)) return null
  const cells = [...new Set(rows.map((row) => row[column] ?? ''))].filter(Boolean)
  const none = cells.find((cell) => NONE.test(norm(cell)))
  const others = cells.filter((cell) => cell !== none && !isMissingAnswer(norm(cell)))
  // `None`, `2`, `5` give `{ 0: 'None' }`; a column of nothing but `None` gives null.
  return none && others.length > 0 && numbersIn(others) ? { 0: none } : null
}

function endsOf(rows: Rows, column: number): Record<string, string> | null {
  const seen = new Set<string>()
  const labels: Record<string, string> = {}
  const counts = new Set<number>()
  for (const row of rows) {
    const cell = row[column]
    if (!cell || seen.has(cell)) continue
    seen.add(cell)
    const point = pointIn(cell)
    // One other text is enough to leave the whole column alone.
    if (!point && !isMissingAnswer(norm(cell))) return null
    if (!point) continue
    counts.add(point.count)
    if (point.label) labels[point.count] = point.label
  }
  const labelled = Object.keys(labels).length
  const reach = Math.max(...counts) - Math.min(...counts) + 1
  // Words at 0 and 10 of eleven points pass, as 2 < 5.5; at both ends of 1 to 3 they don't, as 2 <
  // 1.5 fails. Without any point `reach` is -Infinity, and the result is null.
  return labelled > 0 && labelled < counts.size && labelled < reach / 2 ? labels : null
}
