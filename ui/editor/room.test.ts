/*
 * Plays through an editor state what happens when others change the text at a caret, then the user
 * types or presses Enter. Each test takes the state before and after the others' change, asks a
 * helper whether anything must be remembered, hands that over as an effect, and compares the text
 * and caret after the next input.
 */
import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { textChanges } from '../../core/base/text-changes'
import { followCaret } from './follow'
import { keepEnd, keepRoom, lineBehindOthers, roomAtCaret, roomForTyping, wasAtEnd } from './room'

// In the second row the caret's line is `- ` before and after, so nothing goes in front; `Theirs`
// behind it gives the room `['', '\n- ']`, and `mine` gets an item of its own.
test.each([
  // what stands there with the caret, what others make of it, and what is there once “mine” is typed
  ['One.\n\n|', 'One.\n\nTheirs.', 'One.\n\nmine|\n\nTheirs.'],
  ['- One\n- |', '- One\n- Theirs', '- One\n- mine|\n- Theirs'],
  ['One\n|\nTwo', 'One\nTwo', 'One\nmine|\n\nTwo'],
  ['One\n\n|\n', 'One. Theirs.\n', 'One. Theirs.\n\nmine|\n'],
  ['One |', 'One Theirs.', 'One mine| Theirs.'],
  ['One\nTwo|\nThree', 'One\nThree', 'One\nmine|\n\nThree'],
  ['- One\n- Two|\n- Three', '- One\n- Three', '- One\n- mine|\n- Three'],
  ['- One\n- |Two\n- Three', '- One\n- Three', '- One\n- mine|\n- Three'],
  ['One two |', 'Theirs here', 'Theirs here mine|'],
  ['One|', 'One. Theirs.', 'Onemine|. Theirs.'],
  ['One\n|\nTwo', 'Theirs\nOne\n\nTwo', 'Theirs\nOne\nmine|\nTwo'],
])('at %j, others write %j: what is typed next runs into nobody’s words', (text, next, typed) => {
  let state = EditorState.create({
    doc: text.replace('|', ''),
    selection: { anchor: text.indexOf('|') },
    extensions: roomForTyping,
  })
  const before = state
  const changes = state.changes(
    textChanges(state.doc.toString(), next).map(({ from, to, start, end }) => ({
      from,
      to,
      insert: next.slice(start, end),
    })),
  )
  // This step has no user event, as one would clear a kept room; the typing below has
  // `input.type`, which the filter needs.
  state = state.update({ changes, selection: followCaret(state, changes) }).state
  const room = roomAtCaret(before, changes, state, 'a.md')
  if (room) state = state.update({ effects: keepRoom.of(room) }).state
  expect(state.doc.toString()).toBe(next)
  state = state.update(state.replaceSelection('mine'), { userEvent: 'input.type' }).state
  const { head } = state.selection.main
  expect(`${state.sliceDoc(0, head)}|${state.sliceDoc(head)}`).toBe(typed)
})

test.each([
  // what stands there with the caret, what others write at it, and what is there after Enter
  ['One|\nTwo', ' Theirs.', 'One Theirs.\n|\nTwo'],
  ['O|ne\nTwo', 'theirs', 'O\n|theirsne\nTwo'],
  ['One\n|', 'Theirs', 'One\n\n|Theirs'],
])(
  'at the end of a line in %j, others write “%s”: Enter takes none of it along',
  (text, theirs, after) => {
    const anchor = text.indexOf('|')
    const before = EditorState.create({
      doc: text.replace('|', ''),
      selection: { anchor },
      extensions: lineBehindOthers,
    })
    let state = before.update({
      changes: { from: anchor, insert: theirs },
      selection: { anchor },
    }).state
    // Only the first row passes here: its line ends at 11, so the break goes there and the caret
    // to 12. The second has `ne` behind the caret and the third an empty line, so both split at
    // the caret.
    if (wasAtEnd(before, state)) state = state.update({ effects: keepEnd.of(null) }).state
    state = state.update(state.replaceSelection('\n'), { userEvent: 'input' }).state
    const { head } = state.selection.main
    expect(`${state.sliceDoc(0, head)}|${state.sliceDoc(head)}`).toBe(after)
  },
)
