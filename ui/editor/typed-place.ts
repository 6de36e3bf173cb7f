import { EditorState, type Extension, Text } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { BULLET_SIGNS } from '../../core/base/bullet-signs'
import { isProse } from '../../core/base/join/join-text'
import { NAMED_LINES } from '../../core/base/line-id'
import { asItems, questionPlace } from './first-questions'
import { wordsOfLines } from './whole-lines'

/** Somebody writes the mark of the line, too. */
const OWN_MARK = /^\s*[-*+>#|`<]/
const SEVERAL = RegExp(`\\n|^\\s*[${BULLET_SIGNS}]`)

/** Words go where they are meant, whether they are typed, pasted or composed of several keys. */
export const typedPlace = (path: string): Extension => {
  /** `typed` is null for signs that are yet to be composed. */
  const placed = ({ doc, selection }: EditorState, typed: string | null) => {
    const { from, to } = selection.main
    const linesWith = (mark: boolean) => wordsOfLines(doc, { from, to }, mark)
    const isWords = isProse(path) && !OWN_MARK.test(typed ?? '')
    const words = linesWith(isWords)
    // The line has its break.
    const text = words && typed ? typed.replace(/\n$/, '') : typed
    const item = NAMED_LINES.test(path) ? questionPlace(doc, words ?? { from, to }, text) : null
    // Several lines are no other words for a heading.
    const lines = linesWith(isWords && !SEVERAL.test(text ?? ''))
    const place = item ?? (lines && { ...lines, front: '', behind: '' })
    if (!place) return null
    const front = place.front + (item ? asItems(text ?? '', item.mark) : (text ?? ''))
    return {
      changes: {
        from: place.from,
        to: place.to,
        insert: Text.of((front + place.behind).split('\n')),
      },
      selection: { anchor: place.from + front.length },
      scrollIntoView: true,
    }
  }
  return [
    EditorState.transactionFilter.of((step) => {
      const userEvent = ['input.type', 'input.paste'].find((event) => step.isUserEvent(event))
      if (!userEvent || !step.docChanged || step.isUserEvent('input.type.compose')) return step
      const { from, to } = step.startState.selection.main
      let isThere = true
      step.changes.iterChanges((start, end) => {
        isThere &&= from <= start && end <= to
      })
      const text = step.newDoc.sliceString(from, step.changes.mapPos(to, 1))
      const spec = isThere ? placed(step.startState, text) : null
      return spec ? { ...spec, userEvent } : step
    }),
    // Signs that are being composed mustn't change under the one who composes them. An observer comes
    // before the editor's own, which takes out what is selected with its line breaks.
    EditorView.domEventObservers({
      compositionstart(_event, view) {
        const spec = placed(view.state, null)
        if (spec) view.dispatch({ ...spec, userEvent: 'input.type.compose.start' })
      },
    }),
  ]
}
