/*
 * Asks the word lists alone: false keeps both runs one word, true parts them, null leaves it open.
 */
import { expect, test } from 'vitest'
import { partsCommonWords } from './korean-words'

test.each([
  ['오히', '려', false],
  ['약', '관을', false],
  ['택시', '기사', true],
  ['두', '명이', true],
  ['구', '분', false],
  ['이', '번호는', null],
  ['제공', '하지만', null],
])('whether a blank stands between %s and %s: %s', (before, behind, isBetween) => {
  expect(partsCommonWords(before, behind)).toBe(isBetween)
})
