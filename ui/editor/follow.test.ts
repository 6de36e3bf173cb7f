/*
 * Checks that a caret, a selection and the undo history stay with their words when others' text
 * replaces what an editor holds. Each case builds a CodeMirror state, has `changesTo` turn the
 * wanted text into changes, and maps a position or the history through these. Cases with a history
 * apply others' changes outside of it, so that undo and redo touch only what was typed. The last
 * ones undo everything typed and look at what remains, once over many seeded random edits and once
 * with line IDs.
 */
import { history, isolateHistory, redo, undo } from '@codemirror/commands'
import { Compartment, EditorState, Transaction } from '@codemirror/state'
import { expect, test } from 'vitest'
import { textChanges } from '../../core/base/text-changes'
import { Random } from '../../scripts/endurance/random'
import { aroundTyped, followCaret, followHistory } from './follow'
import { editorText, endsOf, fileText, lineIds } from './line-ids'

/**
 * `from` and `to` count in the old text, `start` and `end` in `next`, from which the inserted
 * words are cut. However `aroundTyped` shifts the changes, applying them has to give exactly
 * `next`; the random test below checks that as well.
 */
const changesTo = (state: EditorState, next: string) => {
  const changed = aroundTyped(state, textChanges(state.doc.toString(), next), next)
  return state.changes(
    changed.map(({ from, to, start, end }) => ({ from, to, insert: next.slice(start, end) })),
  )
}

test.each([
  ['words at the caret', 'One|', 'One more.|\n', 'One| more.\n'],
  ['a line below, at the end of the text', 'One|', 'One\nNext\n', 'One|\nNext\n'],
  [
    'a line below a blank that was just typed',
    'One |',
    'One \n\nNext of all\n',
    'One |\n\nNext of all\n',
  ],
  [
    'words behind a blank that was just typed',
    'One |\nTwo',
    'One  more of it\nTwo',
    'One | more of it\nTwo',
  ],
  ['words behind the one being typed', 'One tw|', 'One tw. Three.\n', 'One tw|. Three.\n'],
  ['a line above', 'One\n|Two\n', 'One\nNew\nTwo\n', 'One\nNew\n|Two\n'],
  ['a line where the last one begins', 'One\n|', 'One\nNew\n', 'One\nNew\n|'],
  [
    'others in place of the line, and the word typed last stands elsewhere',
    'One. Mine|\n\nTwo',
    'Theirs. Mine\n',
    'Theirs. Mine|\n',
  ],
  ['words elsewhere in the line', 'Who is |it?', 'And who is it? Say.', 'And who is |it? Say.'],
])('others add %s: the caret stays with its words', (_what, before, after, expected) => {
  // The bar marks the caret and is no part of the text: "One|" gives the text "One" with the caret
  // at 3.
  const state = EditorState.create({
    doc: before.replace('|', ''),
    extensions: history(),
    selection: { anchor: before.indexOf('|') },
  })
  const next = after.replace('|', '')
  const { head } = followCaret(state, changesTo(state, next)).main
  expect(`${next.slice(0, head)}|${next.slice(head)}`).toBe(expected)
})

test.each([
  ['below a selected line', 'One\n[Two\n]Three', 'One\nTwo\nTheirs\nThree', 'Two\n'],
  ['above a selected line', 'One\n[Two\n]Three', 'One\nTheirs\nTwo\nThree', 'Two\n'],
  ['behind selected words', 'One [two]', 'One two theirs', 'two'],
])('others write %s: what is selected stays so', (_what, before, next, selected) => {
  const doc = before.replace(/[[\]]/g, '')
  // The closing bracket's index still counts the opening one, hence the 1 taken off: in the first
  // case the brackets stand at 4 and 9, and 4 to 8 selects "Two" with its line break.
  const selection = { anchor: before.indexOf('['), head: before.indexOf(']') - 1 }
  const state = EditorState.create({ doc, extensions: history(), selection })
  const { from, to } = followCaret(state, changesTo(state, next)).main
  expect(next.slice(from, to)).toBe(selected)
})

test.each([
  ['One\n|\nTwo', 'One\nMine\nTwo', 'One\nMine|\nTwo'],
  ['One|\nTwo', 'One\nMine\nTwo', 'One|\nMine\nTwo'],
])('words that come back to “%s” stand before the caret', (before, next, expected) => {
  const state = EditorState.create({
    doc: before.replace('|', ''),
    extensions: history(),
    selection: { anchor: before.indexOf('|') },
  })
  const { head } = followCaret(state, changesTo(state, next), true).main
  expect(`${next.slice(0, head)}|${next.slice(head)}`).toBe(expected)
})

// In the first case one redo gives "One two", and others make "One two. Theirs." of it. The second
// redo has to put " three" at 7, before their full stop and not behind their words.
test.each([
  // typed in steps, undone, redone so far; what others make of the text then; all redone
  [
    'words at the caret',
    'One',
    [' two', ' three'],
    1,
    'One two. Theirs.',
    'One two three. Theirs.',
  ],
  ['words before any redo', 'One', [' two', ' three'], 0, 'One Theirs', 'One two three Theirs'],
  ['a line above', 'One\n', ['two', ' three'], 0, 'One\nTheirs\n', 'One\nTheirs\ntwo three'],
  ['a line at either end', 'One', [' two', ' three'], 1, 'A\nOne two\nB', 'A\nOne two three\nB'],
])('others add %s: what is redone stands together', (_what, doc, typed, redone, next, all) => {
  const past = new Compartment()
  let state = EditorState.create({ doc, extensions: [history(), past.of([])] })
  const dispatch = (step: Transaction) => {
    state = step.state
  }
  // Isolated, each insertion is an undo step of its own, so the counted undos and redos below move
  // by exactly one of them.
  for (const insert of typed)
    dispatch(
      state.update({
        changes: { from: state.doc.length, insert },
        annotations: isolateHistory.of('full'),
      }),
    )
  for (const _ of typed) undo({ state, dispatch })
  for (let step = 0; step < redone; step++) redo({ state, dispatch })
  const changes = changesTo(state, next)
  // Worked out on the state before others' changes, but put in only after these are applied.
  const known = followHistory(state, changes)
  dispatch(state.update({ changes, annotations: Transaction.addToHistory.of(false) }))
  if (known) dispatch(state.update({ effects: past.reconfigure(known) }))
  while (redo({ state, dispatch }));
  expect(state.doc.toString()).toBe(all)
  while (undo({ state, dispatch }));
  // Undoing takes out just what was typed: " two" goes from "One two. Theirs.", which leaves "One.
  // Theirs.".
  expect(state.doc.toString()).toBe(next.replace(typed.slice(0, redone).join(''), ''))
})

test('undoing typed lines leaves all whole that others put among them or took out', () => {
  for (let seed = 1; seed <= 2000; seed++) {
    const random = new Random(seed)
    const place = random.below(4)
    const isAbove = random.below(2) === 1
    const before = ['one', 'two', 'three']
    // With a negative delay no two edits are grouped by time, so each inserted piece is undone as
    // a separate step.
    let state = EditorState.create({
      doc: before.join('\n'),
      extensions: history({ newGroupDelay: -1 }),
    })
    const dispatch = (step: Transaction) => {
      state = step.state
    }
    // Lines are begun at the end of the one above, or at the start of the one below.
    let at = place === 0 ? 0 : state.doc.line(place).to
    for (let line = 1 + random.below(3); line > 0; line--) {
      const [above, below] = place === 0 || (isAbove && place < 3) ? ['', '\n'] : ['\n', '']
      // From the end of a line to the start of the next: with `place` 1, `at` goes from 3 to 4.
      // Later rounds already stand behind a line break and stay.
      if (below && at > 0 && state.sliceDoc(at - 1, at) !== '\n') at++
      for (const insert of [above, random.pick(['', 'typed']), below].filter(Boolean)) {
        dispatch(state.update({ changes: { from: at, insert } }))
        at += insert.length
      }
    }
    const typed = state.doc.toString().split('\n')
    const spot = random.below(typed.length + 1)
    // Either one line is taken out or one is added. `removed` is undefined when the slice is
    // empty, also at the end of the text; an empty string is a blank line that really goes.
    const [removed] = typed.slice(spot, spot + random.below(2))
    const added = removed === undefined ? ['theirs'] : []
    const next = typed.toSpliced(spot, 1 - added.length, ...added).join('\n')
    const changes = changesTo(state, next)
    expect(changes.apply(state.doc).toString()).toBe(next)
    dispatch(state.update({ changes, annotations: Transaction.addToHistory.of(false) }))
    while (undo({ state, dispatch }));
    // Blank lines and the order are left out of the comparison: it only matters that no line of
    // the others is lost, torn or joined to another.
    const left = state.doc.toString().split('\n').filter(Boolean)
    expect(left.toSorted(), `${typed} ${next}`).toEqual(
      [...before.filter((line) => line !== removed), ...added].sort(),
    )
  }
})

test('a question that others put above a typed one stays whole when that is undone, also with its ID', () => {
  let state = EditorState.create({ extensions: [history(), lineIds('studies/a/plan/plan.md')] })
  const dispatch = (step: Transaction) => {
    state = step.state
  }
  const write = (next: string) => {
    const theirs = editorText(state, next)
    const changes = changesTo(state, theirs.text)
    const annotations = Transaction.addToHistory.of(false)
    dispatch(state.update({ changes, effects: endsOf(theirs), annotations }))
  }
  write('- Why? <!-- rq-why -->\n- How?')
  // The typed piece begins with the line break, right where others put their line later. Undoing
  // it must take neither their line nor that line's break.
  dispatch(state.update({ changes: { from: state.doc.line(1).to, insert: '\n- Mine?' } }))
  write('- Why? <!-- rq-why -->\n- Mine? <!-- rq-mine -->\n- How?')
  write('- Why? <!-- rq-why -->\n- Theirs?\n- Mine? <!-- rq-mine -->\n- How?')
  // One undo is enough, as `write` keeps its changes out of the history. The ID that the typed
  // question was given meanwhile has to go with it.
  undo({ state, dispatch })
  expect(fileText(state)).toBe('- Why? <!-- rq-why -->\n- Theirs?\n- How?')
})
