/*
 * Checks that a word such as `Will` or `Price` counts as private only where it stands as a name,
 * going by its capital and its neighbours. One search serves both tables: lines to pass over, then
 * lines to catch.
 */
import { expect, test } from 'vitest'
import { privateSearch } from './private-values'

/**
 * `phone` is in the list of answers, but `Outputs` is in no list: only the second argument, which
 * has it in small letters, makes it everyday.
 */
const isPrivate = privateSearch(
  [
    ...['Will', 'mark', 'Rose', 'Grace', 'May', 'Hope.', 'Claire', 'Pierre', 'Frank', 'Can'],
    ...['Price', 'Long', 'Sommer', 'Koch', 'Weiß', 'Young'],
    // Answers of a word.
    ...['Outputs', 'phone'],
  ],
  ['Describe the outputs.'],
)

test.each([
  'People will mark it, may be.',
  'Will you use it again?',
  'title: Will users pay for it?',
  '- "Will it work offline?"',
  'R0001,Will it work?,4',
  '## What Users Will Pay',
  'Mark the session as done. Mark all of them.',
  'the Mark as done button',
  'Sales rose by 5 %. Rose from 3 to 4.',
  'Grace period of 14 days',
  'May I go back?',
  'In May 2026 we met, in May, not in June.',
  'From April, May and June to 12 May',
  'Hope this helps. Can we go on? Can’t we?',
  'La page est claire, la pierre aussi.',
  'Ganz frank und frei; im Sommer, ein Koch, jeden Sommer 2026',
  'Weiß ich nicht',
  '## Price',
  '- Long',
  'price: 12',
  'Call by phone. All outputs. Outputs of R',
  'Price was too high. Young people agree.',
])('names nobody: %s', (line) => expect(isPrivate(line)).toBe(false))

// `Rose and Ben` counts though Rose begins the line, because `and` is among the words that follow
// a name.
test.each([
  'We met Will yesterday.',
  'Will said that it was slow.',
  'speaker: Will',
  '**Mark**: I like it',
  'Mark: I like it',
  'R0001,Mark,4',
  "Rose's phone",
  'Ana, Rose and Ben',
  'Rose and Ben',
  'asked May about it',
  'May thinks so',
  'WILL',
  'Grace (32)',
  'Avec Claire, nous',
  'Pierre trouve que',
  'der Frank hat gesagt',
  'Mr Price was there',
  'Frau Koch',
  'Frau Weiß',
  'we asked Young about it',
])('names somebody: %s', (line) => expect(isPrivate(line)).toBe(true))
