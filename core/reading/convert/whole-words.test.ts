/*
 * Checks whether a word parted between two lines keeps its hyphen once joined.
 */
import { expect, test } from 'vitest'
import { withPartedWords, wordsOfText } from './whole-words'

test.each([
  ['They are read-', 'only', 'read-only'],
  ['Their read-', 'ability', 'readability'],
  ['We high-', 'lighted it', 'highlighted'],
  ['A semi-', 'structured guide', 'semi-structured'],
  ['In right-', 'to-left scripts', 'right-to-left'],
  ['Das „Start“-', 'Feld', '„Start“-Feld'],
  ['Den (Vor-', ')Test', '(Vor-)Test'],
  ['Many and/', 'or few', 'and/or'],
])('%s %s has %s', (above, line, word) => {
  // Two lines are too few for `typed` to hold any sign, so the halves decide: "read-" keeps its
  // hyphen before "only", not before "ability".
  const [text] = withPartedWords([above, line], wordsOfText([above, line], 'TeX'))
  expect(text!.split(' ').at(-1)).toBe(word)
})
