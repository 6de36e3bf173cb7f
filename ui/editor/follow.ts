import { history, historyField, redo, undo } from '@codemirror/commands'
import {
  ChangeSet,
  EditorSelection,
  EditorState,
  type Extension,
  type Text,
  Transaction,
} from '@codemirror/state'

/**
 * Where a selection is once others changed the text. What they add at the caret comes behind it,
 * but for lines put above its own.
 */
export function followCaret({ doc, selection }: EditorState, changes: ChangeSet): EditorSelection {
  const above = linesAbove(doc, changes)
  const place = (at: number) => changes.mapPos(at, above.has(at) ? 1 : -1)
  return EditorSelection.create(
    selection.ranges.map(({ anchor, head }) => EditorSelection.range(place(anchor), place(head))),
    selection.mainIndex,
  )
}

/**
 * What can be undone and redone once others changed the text; null when the editor knows that. By
 * itself it would put what they add at the caret between the words redone before and after it. So
 * all is redone, theirs comes behind it, and all is undone again, out of sight.
 */
export function followHistory(state: EditorState, changes: ChangeSet): Extension | null {
  const { doc } = state
  const past = state.field(historyField)
  // Without what colours its words, which would take long.
  let now = EditorState.create({ doc, extensions: [history(), historyField.init(() => past)] })
  let redone = ChangeSet.empty(doc.length)
  let steps = 0
  const dispatch = (step: Transaction) => {
    now = step.state
    redone = redone.compose(step.changes)
  }
  while (redo({ state: now, dispatch })) steps++
  if (steps === 0) return null
  const above = linesAbove(doc, changes)
  const theirs: { from: number; to: number; insert: Text }[] = []
  changes.iterChanges((from, to, _start, _end, insert) => {
    const start = redone.mapPos(from, above.has(from) ? -1 : 1)
    theirs.push({ from: start, to: Math.max(start, redone.mapPos(to, -1)), insert })
  })
  now = now.update({ changes: theirs, annotations: Transaction.addToHistory.of(false) }).state
  for (; steps > 0; steps--) undo({ state: now, dispatch: (step) => (now = step.state) })
  // They may have changed what a redo takes out.
  if (!now.doc.eq(changes.apply(doc))) return null
  const known = now.field(historyField)
  return historyField.init(() => known)
}

/** Where lines were put above one. */
function linesAbove(doc: Text, changes: ChangeSet): Set<number> {
  const above = new Set<number>()
  changes.iterChanges((from, to, _start, _end, inserted) => {
    const isLines = inserted.lines > 1 && inserted.line(inserted.lines).length === 0
    if (from === to && isLines && doc.lineAt(from).from === from) above.add(from)
  })
  return above
}
