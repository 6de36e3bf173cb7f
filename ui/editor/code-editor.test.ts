import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { follow, withLastBlank } from './code-editor'
import { textChanges } from './text-changes'

test.each([
  ['words at the caret', 'One|', 'One more.|\n', 'One| more.\n'],
  ['a line below, at the end of the text', 'One|', 'One\nNext\n', 'One|\nNext\n'],
  [
    'a line below a blank that was just typed',
    'One |',
    'One \n\nNext of all\n',
    'One |\n\nNext of all\n',
  ],
  ['words behind the one being typed', 'One tw|', 'One tw. Three.\n', 'One tw|. Three.\n'],
  ['a line above', 'One\n|Two\n', 'One\nNew\nTwo\n', 'One\nNew\n|Two\n'],
  ['a line where the last one begins', 'One\n|', 'One\nNew\n', 'One\nNew\n|'],
  ['words elsewhere in the line', 'Who is |it?', 'And who is it? Say.', 'And who is |it? Say.'],
])('others add %s: the caret stays with its words', (_what, before, after, expected) => {
  const state = EditorState.create({
    doc: before.replace('|', ''),
    selection: { anchor: before.indexOf('|') },
  })
  const next = after.replace('|', '')
  const changed = textChanges(state.doc.toString(), next)
  const changes = state.changes(
    changed.map(({ from, to, start, end }) => ({ from, to, insert: next.slice(start, end) })),
  )
  const { head } = follow(state, changes).main
  expect(`${next.slice(0, head)}|${next.slice(head)}`).toBe(expected)
})

test.each([
  ['One \nTwo', 'One\nTwo\n\nTheirs', 'One \nTwo\n\nTheirs'],
  ['One \nTwo', 'One. Theirs.\nTwo', 'One . Theirs.\nTwo'],
  ['One \nTwo', 'One \r\nTwo', 'One \r\nTwo'],
  ['One \nTwo', 'Two', 'Two'],
])('a blank typed last in %j stays when others write %j', (doc, theirs, expected) => {
  expect(withLastBlank(EditorState.create({ doc, selection: { anchor: 4 } }), theirs)).toBe(
    expected,
  )
})
