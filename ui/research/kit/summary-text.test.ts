/*
 * Checks two things about rendering summaries: how a text is cut at its bracket tokens, and how
 * list items are numbered. Pieces are turned back into one string with a different sign for each
 * kind, so a case shows order, kind and marker at once.
 */
import { expect, test } from 'vitest'
import { parseMarkdown } from '../../../core/records/model/markdown-blocks'
import { listMarkers } from './list-markers'
import { besideCitation, summaryPieces } from './summary-pieces'

/** `<…>` a marker, `(…)` a citation, `!…!` shown as written. */
const show = (text: string, leading: boolean) =>
  summaryPieces(text, leading)
    .map((piece) => {
      if (piece.kind === 'text') return piece.text
      if (piece.kind === 'note') return `(${piece.id})`
      return piece.marker ? `<${piece.id}>` : `!${piece.id}!`
    })
    .join('')

test.each([
  ['[[code-a]] [[code-b]] Worries [[note-x1]]', '<code-a> <code-b> Worries (note-x1)'],
  ['Pricing [[code-a]]', 'Pricing !code-a!'],
  ['[[note-x1]] [[code-a]] text', '(note-x1) !code-a! text'],
  ['[[ note-x1 ]][[Note-X]][[note_x]][[code-]]', '(note-x1)!Note-X!!note_x!!code-!'],
  ['[[code-a]', '[[code-a]'],
])('a bullet of %s reads %s', (text, expected) => {
  expect(show(text, true)).toBe(expected)
  // Outside a list item no tag can be a marker, so the angle brackets of the expected text become
  // exclamation marks.
  expect(show(text, false)).toBe(expected.replace(/[<>]/g, '!'))
})

test('the last word stands with its citation, and of a web address the end', () => {
  const beside = (text: string) => besideCitation(summaryPieces(`${text} [[note-x1]] more`), 0)
  expect(beside('They leave early')).toBe('early ')
  // Of the 80 letters the last 30 stay, with the blank before the citation.
  expect(beside(`See https://acme.example/${'a'.repeat(80)}`)).toBe(`${'a'.repeat(30)} `)
})

// A bullet at the same depth ends the numbered list, so "7. d" counts from 1 again. Going back to
// "2. d" drops the nested list, so "5. e" does too.
test.each([
  ['1. a\n2. b\n- c\n7. d', '1. 2. • 1.'],
  ['3. a\n\ntext\n\n4. b', '1. _ 1.'],
  ['1. a\n  - b\n  - c\n2. d\n  5. e', '1. • • 2. 1.'],
])('%j is numbered %s', (text, expected) => {
  expect(
    listMarkers(parseMarkdown(text))
      .map((marker) => marker ?? '_')
      .join(' '),
  ).toBe(expected)
})
