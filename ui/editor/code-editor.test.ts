import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { withLastBlank } from './code-editor'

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
