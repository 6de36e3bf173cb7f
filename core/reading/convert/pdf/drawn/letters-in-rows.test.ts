/*
 * Builds part of a font from a few places, each with its low byte as code and the whole place in
 * its name, lets findInRows change the map in place, and compares the joined letters.
 */
import { expect, test } from 'vitest'
import type { DrawnFont } from './drawn-font'
import { findInRows, placesInRows } from './letters-in-rows'

/** The letters of a part of a font, by their places in all of it, as Ghostscript 10.00 tells of them. */
function readIn(letters: Record<number, string>): string {
  const font = { isType3Font: true, differences: [] as string[] } as unknown as DrawnFont
  const map: (string | undefined)[] = []
  for (const [place, told] of Object.entries(letters)) {
    const code = Number(place) & 0xff
    map[code] = told
    font.differences![code] = `g${Number(place).toString(16).toUpperCase()}`
  }
  findInRows(font, map, placesInRows(map), {})
  return map.join('')
}

// In the first row か is nine places behind あ, 1470 − 1461, as U+304B is behind U+3042; and 0x30 |
// 0x4B is 0x7B, the "{" that is told.
test.each([
  [
    'か and が between あ and く, also where only one side is told',
    { 1461: 'あ', 1470: '{', 1471: '|', 1474: 'く' },
    'あかがく',
  ],
  [
    '、 and 。 before あ, though the font lacks a sign between',
    { 1397: '1', 1398: '2', 1461: 'あ' },
    '、。あ',
  ],
  [
    '한 tells 했 and 행: no font lacks a syllable',
    { 58199: '한', 58243: 'Ý', 58244: 'Þ' },
    '한했행',
  ],
  ['a full stop in no row is one', { 63107: '.', 63132: '“' }, '.“'],
  ['还 and 这 may be 迖 and 还 as well', { 40120: 'ß', 40121: 'à', 40125: '进' }, '\ufffd\ufffd进'],
])('%s', (_, letters, text) => {
  expect(readIn(letters)).toBe(text)
})
