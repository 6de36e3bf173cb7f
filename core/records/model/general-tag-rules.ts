import { ITEM_LABELS } from './constants'
import type { Dimension, ItemType } from './records'

/**
 * How a tag list breaks the rules of the general tags in it: at most one
 * sentence for each dimension, without a full stop.
 */
export function dimensionProblems(
  dimensions: readonly Dimension[],
  item: ItemType,
  tags: readonly string[],
): string[] {
  const problems: string[] = []
  for (const { name, appliesTo, select, values } of dimensions) {
    const used = values.filter(({ id }) => tags.includes(id))
    if (used.length === 0) continue
    if (!appliesTo.includes(item)) {
      const labels = appliesTo.map((each) => ITEM_LABELS[each]).join(', ') || 'nothing yet'
      problems.push(`${name} is a general tag for ${labels}, not for ${ITEM_LABELS[item]}`)
    } else if (select === 'one' && used.length > 1) {
      const names = used.map((value) => value.name).join(' and ')
      problems.push(`${name} takes one value, but this has ${names}`)
    }
  }
  return problems
}
