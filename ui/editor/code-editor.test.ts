/*
 * Checks that `withLastBlank` puts a blank at the caret back into a text that lost it, first on
 * chosen cases, then on many short texts.
 */
import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { shortTexts } from '../../test/short-texts'
import { withLastBlank } from './code-editor'

// The caret stands behind `One `. In the second case the blank goes before the new full stop; in
// the third its line is gone, and the blank with it.
test.each([
  ['One \nTwo', 'One\nTwo\n\nTheirs', 'One \nTwo\n\nTheirs'],
  ['One \nTwo', 'One. Theirs.\nTwo', 'One . Theirs.\nTwo'],
  ['One \nTwo', 'Two', 'Two'],
])('a blank typed last in %j stays when others write %j', (doc, theirs, expected) => {
  expect(withLastBlank(EditorState.create({ doc, selection: { anchor: 4 } }), theirs)).toBe(
    expected,
  )
})

test('blanks typed last stay in their line, whatever lines begin alike', () => {
  for (const doc of shortTexts(['\n', ' ', '#', '-', 'a'], 6))
    for (const { index: anchor } of doc.matchAll(/(?<=\S |^ +)$/gm)) {
      const state = EditorState.create({ doc, selection: { anchor } })
      const others = (text: string) => text.replace(/ +$/gm, '')
      const kept = withLastBlank(state, others(doc))
      const [front, blanks] = [doc.slice(0, anchor), / +$/.exec(doc.slice(0, anchor))![0]]
      const expected = others(front) + blanks + others(doc.slice(anchor))
      // `expect` runs only on a mismatch, and then names the text and caret that failed.
      if (kept !== expected) expect([doc, anchor, kept]).toEqual([doc, anchor, expected])
    }
})
