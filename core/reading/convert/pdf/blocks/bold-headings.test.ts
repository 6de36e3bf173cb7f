/*
 * Checks which bold lines become headings, by setting small pages and reading the `##` lines of
 * their Markdown. What decides is seldom one line alone: room above it, text below it, and what
 * the other bold lines are all count.
 */
import { expect, test } from 'vitest'
import { linesMarkdown } from '../lines-markdown'
import type { PrintedLine } from '../printed-lines'

test('a bold line with room above it is a heading; a name, a question and a table’s header are none', () => {
  const full = 'Most of the nurses agreed that a printed list still works better'
  let size = 10
  const read = (...bold: string[]) => {
    const lines = bold.flatMap((text, at): PrintedLine[] => {
      // The three lines below end at 42, so the next bold one has 28 above it and 14 below: more
      // than the 1.25 times that room above asks for.
      const y = 700 - 70 * at
      const below = [full, full, 'than the app.'].map((text, row) => {
        return { text, x: 50, end: 50 + 5 * text.length, y: y - 14 * (row + 1), size: 10, page: 0 }
      })
      const line = { text, x: 50, end: 50 + 6 * text.length, y, size, page: 0, isBold: true }
      return [line, ...below]
    })
    return linesMarkdown(lines, '').match(/^## .*/gm) ?? []
  }
  expect(read('1 Background', 'What we heard')).toEqual(['## 1 Background', '## What we heard'])
  // A word that comes again is allowed here because a title stands between each two, and no other
  // word without a title's form comes with it.
  const below = 'Recommendation'
  expect(
    read('Search is strict', below, 'The price comes late', below, '3. Rooms', below),
  ).toHaveLength(6)
  expect(read('Anna', 'Ben', 'Anna', 'Ben', 'Interpreter')).toEqual([])
  expect(read('1. Warm-up', 'Anna', 'Ben', '2. The new app', 'Ben', 'Anna')).toEqual([])
  expect(read('Lena', 'Anna', 'Ben', 'Carla', 'Lena', 'David')).toEqual([])
  expect(read('How was it?', 'Anna 0:12', 'So they said.')).toEqual([])
  // Two of three could be headings, but that is no more than 0.75 × 3 = 2.25, so the page counts
  // as a form and has none.
  expect(read('Your last visit', 'How was it?', 'Your work')).toEqual([])
  expect(read('What we heard')).toEqual([])
  // `read` takes the size at the time of the call. One heading is enough if it is larger than 1.1
  // times the text, here 11; at size 10 it takes two.
  size = 12
  expect(read('What we heard')).toEqual(['## What we heard'])
  size = 10
  const begun = 'Most people ask a colleague first and only then look at'
  // The second line fills the width like a paragraph's beginning, and the third has a bullet.
  // Seven of nine are left, just above 6.75, so they stay headings.
  expect(
    read(
      '1 Background',
      begun,
      '• Paper',
      '2 Results',
      '3 Costs',
      '4 Rooms',
      '5 Wards',
      '6 Notes',
      '7 End',
    ),
  ).toHaveLength(7)
})

test('a heading at a page’s end has its text behind the footnotes, and that may begin with a figure’s half', () => {
  const full = 'Several of them told us that nobody reads the letter, which is so (39,2'
  const lines = (page: number, ...texts: [text: string, size?: number][]) => {
    let y = 700
    return texts.map(([text, size = 10]): PrintedLine => {
      const isBold = /^\d /.test(text)
      // A bold line gets 30 above it and 14 below, which sets it apart from the text.
      y -= isBold ? 30 : 14
      return { text, x: 50, end: 50 + 5 * text.length, y, size, page, isBold }
    })
  }
  const read = linesMarkdown(
    [
      ...lines(0, ['1 Background'], [full], ['%).'], ['2 Rooms'], ['¹ They said so.', 8]),
      ...lines(1, [full], ['%).'], ['3 Costs'], [full], ['%).']),
    ],
    '',
  )
  expect(read.match(/^## .*/gm)).toEqual(['## 1 Background', '## 2 Rooms', '## 3 Costs'])
})
