/*
 * Gives pageLines items as a PDF might draw them, and checks which share a line, what stands
 * between them and whether a blank is known to end it. Widths follow from the number of signs, so
 * each x sets the gap on which a case turns.
 */
import { expect, test } from 'vitest'
import { isReadable, type PrintedLine, pageLines } from './printed-lines'

test('a text whose vowels have accents is one that can be read', () => {
  // Repeated eight times, this has 384 letters from a to z once the accents are split off, enough
  // to be judged, and 168 of them are vowels: far more than a quarter.
  const text = 'Phần lớn khách đến chợ trước sáu giờ, vì lúc đó rau còn tươi nhất. '
  const line = { text: text.repeat(8) } as PrintedLine
  expect(isReadable([line])).toBe(true)
})

test('where the type changes within a line, no blank stands behind a wide full stop', () => {
  const item = (text: string, x: number, endsLine = false) => {
    return { text, x, y: 100, width: 10 * text.length, size: 10, endsLine }
  }
  const read = (...texts: [string, string]) => {
    // The gap of 2 is less than half the size of 10, so the line goes on.
    const end = 10 * texts[0].length + 2
    return pageLines([item(texts[0], 0), item('', end, true), item(texts[1], end)], 0)[0]!.text
  }
  expect([read('入れた。', '年配の'), read('so it', 'was')]).toEqual([
    '入れた。年配の',
    'so it was',
  ])
  const mark = { ...item('1', 61), y: 104, width: 4, size: 6 }
  const marked = [item('so it.', 0), mark, item('', 68, true), item('Then', 68)]
  expect(pageLines(marked, 0).map(({ text }) => text)).toEqual(['so it.¹ Then'])
  // The end stands 5.6 higher, less than 0.6 of the size, and touches the word: a mark follows,
  // without a blank.
  const raisedFar = [
    item('so it', 0),
    { ...item('', 50, true), y: 105.6 },
    { ...mark, x: 50, y: 105.6 },
  ]
  expect(pageLines(raisedFar, 0).map(({ text }) => text)).toEqual(['so it¹'])
  // A gap of 3 is too wide behind a word, where 2 is the most, but not behind a wide full stop,
  // where 5.5 is.
  const beyondEdge = [item('入れた。', 0), { ...mark, x: 43 }]
  expect(pageLines(beyondEdge, 0).map(({ text }) => text)).toEqual(['入れた。¹'])
  // Some browsers draw no text of Thai as small as a mark would be.
  const large = [item('2004', 0), { ...mark, size: 9.75, x: 40, y: 103.4 }]
  expect(pageLines(large, 0).map(({ text }) => text)).toEqual(['2004¹'])
  const told = { id: 'a', level: 0, items: [], cell: null }
  // A gap of 9 ends the line, unless both sides are told to be of one paragraph.
  const stretched = [item('So it', 0), item('', 59, true), item('was', 59)]
  const linesOf = (items: typeof stretched) => pageLines(items, 0).length
  const blank = { ...item(' ', 20), endsInBlank: true }
  // The gap of 2.5 is allowed because the line draws its blanks, which raises the most from 2 to
  // 3.
  const apart = [item('We', 0), blank, item('used', 30), { ...mark, x: 72.5 }]
  expect(pageLines(apart, 0).map(({ text }) => text)).toEqual(['We used¹'])
  expect([stretched, stretched.map((each) => ({ ...each, told }))].map(linesOf)).toEqual([2, 1])
})

test('the mark of an item that was drawn behind a page’s last line is none of that line’s', () => {
  const item = (text: string, x: number, endsLine: boolean) => {
    return { text, x, y: 100, width: 5 * text.length, size: 10, endsLine }
  }
  const items = [item('larger letters', 98, true), item('out of date', 312, false)]
  const lines = pageLines([...items, item('•', 90, true)], 0).map(({ text }) => text)
  expect(lines).toEqual(['larger letters', 'out of date', '•'])
})

test('whether a blank ends a line is known beside other cells, and not behind a letter of another font', () => {
  const item = (text: string, x: number, id: string, endsInBlank = false) => {
    const told = { id, level: 0, items: [], cell: { id, row: { table: 't', cells: [] } } }
    return { text, x, y: 100, width: 5 * text.length, size: 10, endsLine: false, endsInBlank, told }
  }
  const row = [
    item('62,', 0, 'a'),
    item(' ', 15, 'a'),
    item('in', 30, 'b'),
    item(' ', 40, 'b', true),
  ]
  // The ố touches the S and may be drawn behind the line's last blank, so what it says of a blank
  // is left unknown.
  const last = [item('S', 60, 'c'), { ...item('ố', 65, 'c'), endsLine: true }]
  const lines = pageLines([...row, ...last], 0)
  expect(lines.map(({ endsInBlank }) => endsInBlank)).toEqual([false, true, undefined])
})
