import { decode } from '../../../base/character-references'
import { isOn, propertyValue, type WordTag } from '../../word-xml'

/**
 * Boxes and lists of Word's older forms say what somebody chose beside the text and not in it. Takes each tag
 * in turn; gives the answer where a field ends.
 */
export function formAnswers(): (tag: WordTag) => string {
  /** Of the open field; the choice of a list counts from 0. */
  let chosen = 0
  let entries: string[] = []
  let isInField = false
  return (tag) => {
    const { kind, name } = tag
    if (name === 'checkBox' || name === 'ddList') {
      const answer = name === 'ddList' ? (entries[chosen] ?? '') : chosen ? '☒' : '☐'
      if (kind !== 'close') [chosen, entries] = [0, []]
      isInField = kind === 'open'
      return kind === 'close' ? answer : ''
    }
    if (!isInField || kind === 'close') return ''
    const value = propertyValue(tag)
    if (name === 'default' || name === 'result') chosen = Number(value) || 0
    else if (name === 'checked') chosen = isOn(value) ? 1 : 0
    else if (name === 'listEntry') entries.push(decode(value))
    return ''
  }
}
