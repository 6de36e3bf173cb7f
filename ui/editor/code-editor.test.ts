import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { shortTexts } from '../../test/short-texts'
import { roomAtCaret, withLastBlank } from './code-editor'

test.each([
  ['One \nTwo', 'One\nTwo\n\nTheirs', 'One \nTwo\n\nTheirs'],
  ['One \nTwo', 'One. Theirs.\nTwo', 'One . Theirs.\nTwo'],
  ['One \nTwo', 'Two', 'Two'],
])('a blank typed last in %j stays when others write %j', (doc, theirs, expected) => {
  expect(withLastBlank(EditorState.create({ doc, selection: { anchor: 4 } }), theirs)).toBe(
    expected,
  )
})

test('a blank typed last stays in its line, whatever lines begin alike', () => {
  for (const doc of shortTexts(['\n', ' ', '#', '-', 'a'], 6))
    for (const { index: anchor } of doc.matchAll(/(?<=\S )(?=\n|$)/g)) {
      const state = EditorState.create({ doc, selection: { anchor } })
      const others = (text: string) => text.replace(/ +$/gm, '')
      const kept = withLastBlank(state, others(doc))
      const expected = `${others(doc.slice(0, anchor))} ${others(doc.slice(anchor))}`
      if (kept !== expected) expect([doc, anchor, kept]).toEqual([doc, anchor, expected])
    }
})

test.each([
  // the caret behind `|`, before and after others wrote
  ['One.\n\n|', 'One.\n\n|Theirs.', ['', '\n\n']],
  ['- One\n- |', '- One\n- |Theirs', ['', '\n- ']],
  ['One\n|\nTwo', 'One\n|Two', ['', '\n\n']],
  ['One\n\n|\n', 'One. Theirs.|\n', ['\n\n', '']],
  ['One\n|\nTwo', 'Theirs\nOne\n|\nTwo', null],
  ['One|', 'One|. Theirs.', null],
  ['One |', 'One |Theirs.', ['', ' ']],
])('the next letter at %j runs into nobody’s words at %j', (before, now, parted) => {
  const at = (text: string) =>
    EditorState.create({
      doc: text.replace('|', ''),
      selection: { anchor: text.indexOf('|') },
    })
  expect(roomAtCaret(at(before), at(now), 'plan.md')).toEqual(parted)
})
