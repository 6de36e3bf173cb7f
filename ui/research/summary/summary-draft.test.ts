/*
 * Pins down the text helpers of the summary editor: where citations and tags are inserted, what a
 * new summary starts with, and which empty bullets are dropped on saving. The insertion cases go
 * through one helper that applies the returned Insertion to a text with a drawn caret.
 */
import { expect, test } from 'vitest'
import { citation, type Insertion, marker, template, withoutEmptyBullets } from './summary-draft'

/** `|` is the caret. */
const insert = (shown: string, make: (text: string, caret: number) => Insertion) => {
  // 'a\n|b' gives caret 2 and the text 'a\nb'.
  const caret = shown.indexOf('|')
  const text = shown.replace('|', '')
  const { at, text: added } = make(text, caret)
  return text.slice(0, at) + added + text.slice(at)
}

test.each([
  ['word|', 'word [[note-1]]'],
  ['word |', 'word [[note-1]]'],
  ['|', '[[note-1]]'],
  ['a\n|b', 'a\n[[note-1]]b'],
])('%j cited', (text, expected) => {
  expect(insert(text, (text, caret) => citation(text, caret, 'note-1'))).toBe(expected)
})

// The tag goes behind an existing bullet or number, wherever in the line the caret is; a line
// without one gets '- ' first.
test.each([
  ['x\n  - a po|int\ny', 'x\n  - [[code-1]] a point\ny'],
  ['a point|', '- [[code-1]] a point'],
  ['3) a |point', '3) [[code-1]] a point'],
  ['|- a', '- [[code-1]] a'],
  ['a\n|', 'a\n- [[code-1]] '],
  ['|\na', '- [[code-1]] \na'],
])('%j marked', (text, expected) => {
  expect(insert(text, (text, caret) => marker(text, caret, 'code-1'))).toBe(expected)
})

test('a new summary has a bullet for each research question', () => {
  const question = (text: string) => ({ id: 'rq-1', text, label: 'RQ 1', file: 'plan.md' })
  expect(template({ questions: [] })).toBe('## Summary\n\n- ')
  expect(template({ questions: [question('Who?'), question('Why?')] })).toBe(
    '## Who?\n\n- \n\n## Why?\n\n- ',
  )
})

// In the third case the dash stays, because under 'Price' it makes a heading; in the fourth it
// goes, as the line above is itself a bullet.
test.each([
  ['## Who?\n\n- Ana\n\n## Why?\n\n- ', '## Who?\n\n- Ana\n\n## Why?\n'],
  ['## Who?\n\n- \n\n## Why?\n\n- Price\n- ', '## Who?\n\n## Why?\n\n- Price'],
  ['Price\n-\nToo high', 'Price\n-\nToo high'],
  ['- a\n-\n- b\n\n- - c', '- a\n- b\n\n- - c'],
])('%j is saved without its empty bullets', (text, expected) => {
  expect(withoutEmptyBullets(text)).toBe(expected)
})
