import {
  type ChangeSpec,
  EditorState,
  type Extension,
  StateField,
  Text,
  Transaction,
} from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { BULLET_SIGNS } from '../../core/base/bullet-signs'
import { isProse } from '../../core/base/join/join-text'
import { NAMED_LINES } from '../../core/base/line-id'
import { deletedItem } from './deleted-item'
import { asItems, emptyItem, questionPlace } from './first-questions'
import { besideLine, wordsOfLines } from './whole-lines'

/** Somebody writes the mark of the line, too. */
const OWN_MARK = /^\s*[-*+>#|`<]/
const SEVERAL = RegExp(`\\n|^\\s*[${BULLET_SIGNS}]`)

/** Lines that are moved or copied stay lines. */
const wholeLines = EditorState.transactionFilter.of((step) => {
  const userEvent = ['input.paste', 'input.drop', 'move.drop'].find((event) =>
    step.isUserEvent(event),
  )
  if (!userEvent) return step
  const { startState } = step
  const specs: ChangeSpec[] = []
  let place: number | null = null
  step.changes.iterChanges((from, to, _start, _end, insert) => {
    const beside = from === to ? besideLine(startState.doc, from, insert.toString()) : null
    if (beside) place = from
    specs.push(
      beside ? { ...beside, insert: Text.of(beside.insert.split('\n')) } : { from, to, insert },
    )
  })
  if (place === null) return step
  const changes = startState.changes(specs)
  return {
    changes,
    selection: { anchor: changes.mapPos(place, 1) },
    scrollIntoView: true,
    userEvent,
  }
})

/**
 * Who takes an item's mark away, or takes back words that were made one, writes something else in that line,
 * such as an introduction.
 */
const isPlain = StateField.define<boolean>({
  create: () => false,
  update(isPlain, step) {
    const { doc, selection } = step.startState
    const before = doc.lineAt(selection.main.head)
    const now = step.newDoc.lineAt(step.newSelection.main.head)
    if (now.text.trim()) return false
    const isMarkGone = step.isUserEvent('delete') && emptyItem(before.text) !== null
    return step.isUserEvent('undo') || isMarkGone || (isPlain && now.number === before.number)
  },
})

/** With the caret between both. */
const inserted = (from: number, to: number, front: string, behind: string) => ({
  changes: { from, to, insert: Text.of((front + behind).split('\n')) },
  selection: { anchor: from + front.length },
  scrollIntoView: true,
})

/** Words go where they are meant, whether they are typed, pasted or composed of several keys. */
export const typedPlace = (path: string): Extension => {
  /** `typed` is null for signs that are yet to be composed. */
  const placed = (state: EditorState, typed: string | null) => {
    const { doc, selection } = state
    const { from, to } = selection.main
    const linesWith = (mark: boolean) => wordsOfLines(doc, { from, to }, mark)
    const isWords = isProse(path) && !OWN_MARK.test(typed ?? '')
    const words = linesWith(isWords)
    // The line has its break.
    const text = words && typed ? typed.replace(/\n$/, '') : typed
    const deleted = state.field(deletedItem, false)
    if (deleted && from === to && from === deleted.at && !typed?.includes('\n')) {
      const front = (isWords ? deleted.mark : '') + (typed ?? '')
      return inserted(from, to, front, deleted.end)
    }
    const isNamed = NAMED_LINES.test(path) && !state.field(isPlain)
    const item = isNamed ? questionPlace(doc, words ?? { from, to }, text) : null
    // Several lines are no other words for a heading.
    const lines = linesWith(isWords && !SEVERAL.test(text ?? ''))
    const place = item ?? (lines && { ...lines, front: '', behind: '' })
    if (!place) return null
    const front = place.front + (item ? asItems(text ?? '', item.mark) : (text ?? ''))
    return inserted(place.from, place.to, front, place.behind)
  }
  return [
    isPlain,
    isProse(path) ? [wholeLines, deletedItem] : [],
    EditorState.transactionFilter.of((step) => {
      const { selection, doc } = step.startState
      const { from, to } = selection.main
      // Enter over a line that was selected with its break begins that line anew.
      const isEnter =
        step.annotation(Transaction.userEvent) === 'input' &&
        from < to &&
        doc.lineAt(to).from === to
      const userEvent = isEnter
        ? 'input'
        : ['input.type', 'input.paste'].find((event) => step.isUserEvent(event))
      if (!userEvent || !step.docChanged || step.isUserEvent('input.type.compose')) return step
      let isThere = true
      step.changes.iterChanges((start, end) => {
        isThere &&= from <= start && end <= to
      })
      const text = isEnter ? '' : step.newDoc.sliceString(from, step.changes.mapPos(to, 1))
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
