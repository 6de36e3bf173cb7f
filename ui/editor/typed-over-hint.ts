import { EditorState, type Extension } from '@codemirror/state'

const HINT = /^<!--(?:(?!-->).)*-->\n?$/s
const EMPTY_ITEM = /^\s*(?:[-*+]|\d+[.)]) *$/

/**
 * A plan's example stands in a comment above the item that it is for. Who types over it means that item:
 * a plain line is no research question.
 */
export const typedOverHint: Extension = EditorState.transactionFilter.of((step) => {
  const { doc, selection } = step.startState
  const { from, to } = selection.main
  if (!step.docChanged || !step.isUserEvent('input') || step.isUserEvent('input.type.compose'))
    return step
  if (doc.lineAt(from).from !== from || !HINT.test(doc.sliceString(from, to))) return step
  const item = doc.lineAt(Math.min(doc.length, doc.lineAt(to).from === to ? to : to + 1))
  if (!EMPTY_ITEM.test(item.text)) return step
  const mark = `${item.text.trimEnd()} `
  const typed = step.newDoc.sliceString(from, step.changes.mapPos(to, 1))
  const insert = mark + typed.replace(/\n(?=.)/g, `\n${mark}`)
  return {
    changes: { from, to: item.to, insert },
    selection: { anchor: from + insert.length },
    userEvent: 'input.type',
    scrollIntoView: true,
  }
})
