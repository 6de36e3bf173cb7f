/*
 * Collects the options of a choice question from its cells, or from the labels that came with the
 * file. Options are compared and ordered in their normalized form, and `written` leads back to the
 * spelling to show.
 */
import { norm } from '../../model/answers'
import type { DecimalSign, VariableType } from '../../model/dataset-records'
import { isMissingAnswer, missingCodesAmong } from '../../model/missing-answers'
import { allPointsOf, optionsInOrder, optionsOfLabels } from './option-order'

/** The answer options in their order, each as it was first written. */
export function answerOptions(
  type: VariableType,
  cells: readonly string[],
  separator: string | null,
  decimal?: DecimalSign,
): string[] | null {
  if (type !== 'single' && type !== 'multiple' && type !== 'ordinal') return null
  const codes = missingCodesAmong(cells)
  const written = new Map<string, string>()
  // The set spares repeated cells the work and keeps the order of their first appearance, on which
  // the spelling kept below depends.
  for (const cell of new Set(cells))
    for (const part of separator ? cell.split(separator) : [cell]) {
      const option = norm(part)
      if (option && !written.has(option) && !codes.has(option) && !isMissingAnswer(option))
        written.set(option, part.trim())
    }
  const options = [...written.keys()]
  const points = type === 'ordinal' ? allPointsOf(options) : null
  // `allPointsOf` may name points that no cell has; these have no spelling in `written` and are
  // shown as they are.
  return (points ?? optionsInOrder(options, decimal) ?? options).map(
    (option) => written.get(option) ?? option,
  )
}

/** SPSS knows the options of a question, also those that nobody chose. */
export function withLabelledOptions(
  type: VariableType,
  labels: readonly string[] | null | undefined,
  found: string[] | null,
): string[] | null {
  if (!labels?.length || (type !== 'single' && type !== 'ordinal')) return found
  const options = optionsOfLabels(labels)
  // Labels come first in their order; answers that match none of them exactly follow behind, so
  // none is lost.
  return [...options, ...(found ?? []).filter((option) => !options.includes(option))]
}
