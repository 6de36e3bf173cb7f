/*
 * Checks which hint lettersHint gives, and that unreadable letters come before those told by their
 * shape.
 */
import { expect, test } from 'vitest'
import { lettersHint } from './pdf-hints'
import type { PrintedLine } from './printed-lines'

test('only letters that can’t be read, or may be others, are worth a word', () => {
  const line = { text: 'Guide', x: 0, end: 9, y: 0, size: 9, page: 3 } satisfies PrintedLine
  expect(lettersHint([line], [])).toBe('')
  expect(lettersHint([line], [2, 1, 4])).toMatch(/^_The fonts of pages 1–2, 4 don't say which/)
  // Lines count their pages from 0, so page 3 is told as 4.
  expect(lettersHint([{ ...line, text: 'G\ufffdide' }], [1])).toMatch(/^_Page 4 has letters that/)
})
