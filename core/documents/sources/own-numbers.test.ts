/*
 * Pins down which numbers and pluses at the start of a line `withOwnNumbers` escapes: one table
 * expects the text unchanged, the other an exact result.
 */
import { expect, test } from 'vitest'
import { withOwnNumbers } from './own-numbers'

// In the first case `3. d` counts on from `2. b` across the indented line and the blank one; `e`
// ends the list, so `1. f` may start anew.
test.each([
  ['a list', '1. a\n2. b\n  3. c\n\n3. d\n\ne\n\n1. f\n2. g'],
  ['code', '```\n3. a\n```'],
  ['no list', '3.5 a\n\n2024\\. Then'],
])('%s stays as it is', (_, markdown) => {
  expect(withOwnNumbers(markdown)).toBe(markdown)
})

// Escaped lines also get a blank line before them where they would otherwise run together, as `3)
// How?` does.
test.each([
  [
    'a date',
    '3. Mai 2026\n\nWir waren am\n1. Juni dort',
    '3\\. Mai 2026\n\nWir waren am\n1\\. Juni dort',
  ],
  [
    'questions with answers between them',
    '1. Who?\n\n- I\n- We\n\n2. Why?\n3) How?\n\n## End',
    '1\\. Who?\n\n- I\n- We\n\n2\\. Why?\n\n3\\) How?\n\n## End',
  ],
  ['a list behind another', '1. a\n2. b\n\n1. c\n2. d', '1. a\n2. b\n\n1\\. c\n\n2\\. d'],
  ['a plus', '+ fast\n- dear', '\\+ fast\n- dear'],
])('%s keeps what it says', (_, markdown, expected) => {
  expect(withOwnNumbers(markdown)).toBe(expected)
})
