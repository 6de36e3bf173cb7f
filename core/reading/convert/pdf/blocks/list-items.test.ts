/*
 * Checks that an item with a number still begins its own Markdown block after a page's end and an
 * unnumbered text have come between.
 */
import { expect, test } from 'vitest'
import { linesMarkdown } from '../lines-markdown'
import type { PrintedLine } from '../printed-lines'

test('an item stays one below a text that a page’s end has parted from its list', () => {
  const lines = [
    ['1. a quiet room for the first talk', 50, 0],
    ['2. one phone number for all questions:', 50, 0],
    ['Most of the nurses agreed that a printed list', 68, 1],
    ['still works better.', 68, 1],
    ['3. fewer fields in the form', 50, 1],
    ['Nobody had told us who answers for the tablet.', 50, 1],
  ] as const
  const printed = lines.map(([text, x, page], at): PrintedLine => {
    // Two lines fill the first page, so 28 brings the third back to 700, the top.
    return { text, x, end: x + 5 * text.length, y: 700 - 14 * at + 28 * page, size: 10, page }
  })
  expect(linesMarkdown(printed, '')).toContain('\n\n3. fewer fields')
})
