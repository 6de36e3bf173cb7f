import { useState } from 'react'
import { followItems } from '../../../core/documents/model/follow-items'

interface Known {
  titles: readonly string[]
  keys: readonly number[]
  /** How many keys there were so far. */
  count: number
}

/**
 * A key for each item of a text that stays with it while somebody rewords or moves it: the item keeps
 * its fields, with what is typed in them.
 */
export function useItemKeys(titles: readonly string[]): readonly number[] {
  const [known, setKnown] = useState<Known>({ titles: [], keys: [], count: 0 })
  const isSame =
    titles.length === known.titles.length && titles.every((title, at) => title === known.titles[at])
  if (isSame) return known.keys
  let { count } = known
  const places = followItems(known.titles, titles)
  const keys = titles.map((_, at) => known.keys[places.indexOf(at)] ?? count++)
  setKnown({ titles, keys, count })
  return keys
}
