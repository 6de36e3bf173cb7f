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

/** Word's own: others may say what to write. */
const OWN_PLACEHOLDER = /^DefaultPlaceholder/

/**
 * Tells after each tag whether the words there only say where to type: "Click or tap here to enter text." stands
 * in a field that nobody has filled in.
 */
export function emptyFields(): (tag: WordTag) => boolean {
  const open: boolean[] = []
  let [isOwn, isShown] = [false, false]
  return (tag) => {
    const { kind, name } = tag
    if (name === 'sdtPr' && kind === 'open') [isOwn, isShown] = [false, false]
    else if (name === 'docPart') isOwn = OWN_PLACEHOLDER.test(propertyValue(tag))
    else if (name === 'showingPlcHdr') isShown = isOn(propertyValue(tag))
    else if (name === 'sdtContent' && kind === 'open') open.push(isOwn && isShown)
    else if (name === 'sdtContent' && kind === 'close') open.pop()
    return open.at(-1) ?? false
  }
}
