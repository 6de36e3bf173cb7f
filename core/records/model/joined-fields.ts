import { asProse, joinFields, type Ways } from '../../base/join/join-fields'
import { isMapping } from '../../base/mapping'
import { SameWordsError } from './errors'

/**
 * What an editor changed, joined with what others wrote into the same fields since it opened.
 * `from` is what it began with. Fails where both changed the same words.
 */
export function joinedFields<T extends object>(
  ways: Ways<T>,
  from: Partial<T>,
  changes: Partial<T>,
  now: Partial<T>,
): Partial<T> {
  if (!isMapping(changes)) return changes // for the command's own check to refuse
  const { fields, clashes } = joinFields(ways, from, changes, now)
  if (clashes.length > 0) throw new SameWordsError(clashes)
  return fields
}

/** The same for an editor of one text. */
export const joinedText = (from: string | undefined, mine: string, now: string): string =>
  joinedFields({ text: asProse }, { text: from }, { text: mine }, { text: now }).text ?? now
