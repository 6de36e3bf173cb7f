import { history, isolateHistory, redo, undo } from '@codemirror/commands'
import { EditorState, Transaction } from '@codemirror/state'
import { expect, test } from 'vitest'
import { idsInHistory, keepLineIds } from './line-ids'

const [ONE, TWO] = ['<!-- rq-one -->', '<!-- rq-two -->']

/** `[` to `]` is replaced; `|` is a place where nothing is. */
const replaced = (before: string, insert: string) => {
  const [from, to] = [before.search(/[[|]/), before.indexOf(']') - 1]
  const state = EditorState.create({
    doc: before.replace(/[[\]|]/g, ''),
    extensions: keepLineIds,
  })
  const changes = { from, to: Math.max(from, to), insert }
  return state.update({ changes, userEvent: 'input' }).newDoc.toString()
}

test.each([
  ['Enter behind the words', `- Why?| ${ONE}`, '\n- ', `- Why? ${ONE}\n- `],
  ['Enter between them', `## Why| now ${ONE}\nText`, '\n', `## Why ${ONE}\n now\nText`],
  ['Enter before them', `- |Why? ${ONE}`, '\n- ', `- \n- Why? ${ONE}`],
  ['Enter behind all', `- Why? ${ONE}|`, '\n- ', `- Why? ${ONE}\n- `],
  ['words behind it', `- Why ${ONE}|`, ' not?', `- Why not? ${ONE}`],
  ['a line that goes', `- Why? ${ONE}[\n- How?] ${TWO}`, '', `- Why? ${ONE}`],
  ['two lines made one', `- Why ${ONE}[\n- ]How? ${TWO}`, ' and ', `- Why and How? ${ONE}`],
  ['the end of one and all of the next', `- Why[? ${ONE}\n- How?] ${TWO}`, '', `- Why ${ONE}`],
  ['the line above taken out', `[- Why? ${ONE}\n]- How? ${TWO}`, '', `- How? ${TWO}`],
  ['other words in the line', `- [Why]? ${ONE}`, 'How', `- How? ${ONE}`],
  [
    'a pasted line with its own',
    `|- Why? ${ONE}`,
    `- How? ${TWO}\n`,
    `- How? ${TWO}\n- Why? ${ONE}`,
  ],
  ['a comment taken out by hand', `- Why?[ ${ONE}]`, '', '- Why?'],
])('%s: the comment stays with its line', (_what, before, typed, after) => {
  expect(replaced(before, typed)).toBe(after)
})

test('what is undone takes along the comment written behind it, and redone brings it back', () => {
  const idsAfter = idsInHistory()
  let state = EditorState.create({
    doc: `- Why? ${ONE}`,
    extensions: [history(), keepLineIds],
  })
  const dispatch = (step: Transaction) => {
    const ids = idsAfter(step)
    state = ids ? step.state.update(ids).state : step.state
  }
  // Enter is pressed behind the words.
  let from = '- Why?'.length
  for (const insert of ['\n- ', 'How', ' many?']) {
    const annotations = [isolateHistory.of('full'), Transaction.userEvent.of('input.type')]
    dispatch(state.update({ changes: { from, insert }, annotations }))
    from = state.doc.length
  }
  const changes = { from, insert: ` ${TWO}` }
  dispatch(state.update({ changes, annotations: Transaction.addToHistory.of(false) }))

  const seen = [undo, undo, undo, redo, redo, redo].map((step) => {
    step({ state, dispatch })
    return state.doc.toString().slice(`- Why? ${ONE}`.length)
  })
  const typed = ['', '\n- ', `\n- How ${TWO}`, `\n- How many? ${TWO}`]
  expect(seen).toEqual([typed[2], typed[1], typed[0], typed[1], typed[2], typed[3]])
})

test('a line undone in one step with its Enter leaves and takes no other comment', () => {
  const idsAfter = idsInHistory()
  let state = EditorState.create({ doc: `- Why? ${ONE}`, extensions: [history(), keepLineIds] })
  const dispatch = (step: Transaction) => {
    const ids = idsAfter(step)
    state = ids ? step.state.update(ids).state : step.state
  }
  const changes = { from: '- Why?'.length, insert: '\n- How?' }
  dispatch(state.update({ changes, userEvent: 'input' }))
  const id = { from: state.doc.length, insert: ` ${TWO}` }
  dispatch(state.update({ changes: id, annotations: Transaction.addToHistory.of(false) }))
  const seen = [undo, redo, undo].map((step) => {
    step({ state, dispatch })
    return state.doc.toString()
  })
  const [before, after] = [`- Why? ${ONE}`, `- Why? ${ONE}\n- How? ${TWO}`]
  expect(seen).toEqual([before, after, before])
})
