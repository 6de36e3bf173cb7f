import { type ChangeSpec, EditorState } from '@codemirror/state'

/** A list item's mark with nothing behind it but blanks. */
const MARK = /^\s*(?:[-*+]|\d+[.)]) +$/

/**
 * Enter before an item's words leaves the mark in a line of its own, where another item is about to be
 * typed. The editor takes out the blank behind it, without which that is none.
 */
export const keepItemMark = EditorState.transactionFilter.of((step) => {
  if (!step.isUserEvent('input')) return step
  const { doc } = step.startState
  const kept: ChangeSpec[] = []
  step.changes.iterChanges((from, to, place, _end, inserted) => {
    const blank = doc.sliceString(from, to)
    const isMark =
      blank !== '' && !blank.trim() && MARK.test(doc.sliceString(doc.lineAt(from).from, to))
    if (isMark && inserted.lines > 1) kept.push({ from: place, insert: blank })
  })
  return kept.length > 0 ? [step, { changes: kept, sequential: true }] : step
})
