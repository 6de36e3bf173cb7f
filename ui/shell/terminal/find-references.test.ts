/*
 * Checks which parts of terminal rows count as references, and how dropped paths are quoted.
 * `marked` draws the parts into the rows from last to first, so that the signs it inserts don't
 * shift offsets still to be used.
 */
import { expect, test } from 'vitest'
import { findReferences } from './find-references'
import { pathWords } from './typed-words'

/** The rows with `<` and `>` around what is marked. */
const marked = (rows: string[]) =>
  findReferences(rows)
    .reverse()
    .reduce(
      (all, { row, start, end }) =>
        all.with(
          row,
          `${all[row]?.slice(0, start)}<${all[row]?.slice(start, end)}>${all[row]?.slice(end)}`,
        ),
      rows,
    )

// In the second case the first part is 2 to 10, without the padding. A blank row ends a reference,
// so `text"]` below it stays unmarked.
test.each([
  [['> [ref a=1 quote="x"] who?'], ['> <[ref a=1 quote="x"]> who?']],
  [
    ['> [ref a=1  ', '  b=2 quote="I  ', '  closed"] and [ref q="z"] x'],
    ['> <[ref a=1>  ', '  <b=2 quote="I>  ', '  <closed"]> and <[ref q="z"]> x'],
  ],
  [
    ['[ref a=1', '   ', 'text"]'],
    ['<[ref a=1>', '   ', 'text"]'],
  ],
  [['text"] [ref'], ['text"] [ref']],
  [
    ['[ref a [ref b=1', 'c="2"]'],
    ['[ref a <[ref b=1>', '<c="2"]>'],
  ],
  [
    ['[ref quote="see [ref x"]', 'next'],
    ['<[ref quote="see [ref x"]>', 'next'],
  ],
])('%j', (rows, expected) => {
  expect(marked(rows)).toEqual(expected)
})

test('dropped paths become words, and one that would press keys is left out', () => {
  expect(pathWords(['/a/b.md', "/it's here", '/a\x03rm -rf ~\r'])).toBe("/a/b.md '/it'\\''s here' ")
})
