import { asIds, type Way } from '../../base/join/join-fields'
import type { Dimension } from './records'

/** What can carry tags, in the order lists show it. */
export const ITEM_TYPES = ['notes', 'summaries', 'findings', 'insights'] as const
export type ItemType = (typeof ITEM_TYPES)[number]
export const ITEM_LABELS: Record<ItemType, string> = {
  notes: 'Notes',
  summaries: 'summary bullets',
  findings: 'Study Findings',
  insights: 'Insights',
}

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

/** Where a dimension takes one value, an editor's own holds over what others chose meanwhile. */
export const asTags =
  (dimensions: readonly Pick<Dimension, 'select' | 'values'>[]): Way<string[]> =>
  (from, mine, theirs) => {
    const { value, clashes } = asIds(from, mine, theirs)
    const single = dimensions.flatMap(({ select, values }) =>
      select === 'one' ? [new Set(values.map(({ id }) => id))] : [],
    )
    const gaveWay = (tag: string) =>
      !mine.includes(tag) &&
      single.some((ids) => ids.has(tag) && value.some((id) => ids.has(id) && mine.includes(id)))
    return { value: value.filter((tag) => !gaveWay(tag)), clashes }
  }
