import { plural } from '../../../core/base/text'
import {
  ITEM_LABELS,
  ITEM_TYPES,
  type ItemType,
} from '../../../core/records/model/general-tag-rules'
import type { Dimension } from '../../../core/records/model/records'

const NOUNS: Record<ItemType, string> = {
  notes: 'note',
  summaries: 'summary bullet',
  findings: 'Finding',
  insights: 'Insight',
}

type Applies = Pick<Dimension, 'appliesTo'>

/** How many things carry a dimension's values, called what they are when they are all of a kind. */
export const usesOf = ({ appliesTo }: Applies, count: number): string => {
  const [only, another] = appliesTo
  return plural(count, only && !another ? NOUNS[only] : 'item')
}

export const appliesText = ({ appliesTo }: Applies): string => {
  const labels = ITEM_TYPES.filter((type) => appliesTo.includes(type)).map(
    (type) => ITEM_LABELS[type],
  )
  return labels.length > 0 ? `For ${labels.join(', ')}` : 'Not used on anything yet'
}
