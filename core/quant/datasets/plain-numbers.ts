import type { Rows } from '../../reading/tables/csv'
import { isMissing, norm } from '../model/answers'
import { pointIn } from './option-order'
import type { SurveyTable } from './survey-table'

/**
 * Some platforms write words beside the ends of a scale: `0 - Not at all likely`, 1, 2 … Where most
 * points have none, numbers stay numbers, and the words go into the data dictionary.
 */
export function withPlainNumbers(rows: Rows, width: number): Pick<SurveyTable, 'rows' | 'labels'> {
  const labels = Array.from({ length: width }, (_, column) => endsOf(rows, column))
  if (!labels.some(Boolean)) return { rows }
  const plain = (cell: string, column: number) =>
    labels[column] ? String(pointIn(cell)?.count ?? cell) : cell
  return { rows: rows.map((row) => row.map(plain)), labels }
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
    if (!point && !isMissing(norm(cell))) return null
    if (!point) continue
    counts.add(point.count)
    if (point.label) labels[point.count] = point.label
  }
  const labelled = Object.keys(labels).length
  const reach = Math.max(...counts) - Math.min(...counts) + 1
  return labelled > 0 && labelled < counts.size && labelled < reach / 2 ? labels : null
}
