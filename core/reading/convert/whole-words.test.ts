import { expect, test } from 'vitest'
import { withPartedWords, wordsOfText } from './whole-words'

test.each([
  ['They are read-', 'only', 'read-only'],
  ['Their read-', 'ability', 'readability'],
  ['We high-', 'lighted it', 'highlighted'],
  ['A semi-', 'structured guide', 'semi-structured'],
])('%s %s has %s', (above, line, word) => {
  const [text] = withPartedWords([above, line], wordsOfText([above, line], true))
  expect(text!.split(' ').at(-1)).toBe(word)
})
