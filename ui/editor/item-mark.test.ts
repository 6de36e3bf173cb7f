/*
 * Runs the library's own Enter command on a state that has the transaction filter, and checks that
 * a list item's mark keeps its blank when its words move down.
 */
import { insertNewlineContinueMarkup, markdown } from '@codemirror/lang-markdown'
import { EditorState } from '@codemirror/state'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepItemMark } from './item-mark'

// The library reads Markdown for 20 ms, and goes by what it knows then.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['- |Who?', '- \n- |Who?'],
  ['  * |Who?', '  * \n  * |Who?'],
  ['1. |Who?\n2. Why?', '1. \n2. |Who?\n3. Why?'],
  ['- Who|?', '- Who\n- |?'],
  ['- |', '|'],
])('Enter in “%s” leaves each item one', (before, after) => {
  // The bar stands for the caret: its index still holds once it is taken out, as nothing before it
  // goes.
  let state = EditorState.create({
    doc: before.replace('|', ''),
    selection: { anchor: before.indexOf('|') },
    extensions: [markdown(), keepItemMark],
  })
  insertNewlineContinueMarkup({ state, dispatch: (step) => (state = step.state) })
  const { head } = state.selection.main
  expect(`${state.sliceDoc(0, head)}|${state.sliceDoc(head)}`).toBe(after)
})
