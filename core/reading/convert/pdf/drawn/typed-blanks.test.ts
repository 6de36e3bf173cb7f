/*
 * Gives withTypedBlanks short lists of drawn texts and checks which gaps come out as blanks. \v
 * and \t stand for narrower and wider room than \f. A list is judged as a whole, so a text that no
 * assertion reads may still be needed: its drawn blanks decide how the gaps of the others are
 * told.
 */
import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { expect, test } from 'vitest'
import { withTypedBlanks } from './typed-blanks'

const textItem = (str: string) =>
  ({ str, transform: [10, 0, 0, 10, 0, 0], width: 50, height: 10 }) as unknown as TextItem

const item = (str: string, width: number) => {
  const transform = [10, 0, 0, 10, 0, 0]
  return { str, width, height: 10, transform, dir: 'ltr', hasEOL: false, fontName: '' }
}

test('words that a line presses together keep their blanks where few are drawn', () => {
  // One text with drawn blanks against two with gaps alone counts as "some"; with "all", narrow
  // gaps would vanish. The last text's parts have 13 / 5 = 2.6 letters on average, too many for a
  // spaced heading.
  const items = ['som du vill', 'och\fde', 'om\vdu\vhar\vdet\vhär'].map(textItem)
  expect(withTypedBlanks(items)[2]).toMatchObject({ str: 'om du har det här' })
})

test('a blank stands before letters that Ghostscript writes as Chinese ones', () => {
  const [read] = withTypedBlanks([textItem('al\t昀椀nal\fde')])
  expect(read).toMatchObject({ str: 'al final de' })
})

test('a gap between Korean words is a blank, also where each has a text of its own', () => {
  // The blank before "x" would turn gaps into mere room, but seven Korean letters in two words
  // exceed 1.7 each, so this font's gaps are blanks.
  const texts = ['앱으로', '\f', '이사하기', ' x']
  const items = texts.map((str) => ({ ...textItem(str), width: str === '\f' ? 2 : 30 }))
  expect(
    withTypedBlanks(items)
      .map((item) => 'str' in item && item.str)
      .join(''),
  ).toBe('앱으로 이사하기 x')
})

test('a stretched line of Thai has no blanks between its letters and quotes', () => {
  const [read] = withTypedBlanks([textItem('ช\vา\v”\vห\tลั\tง')])
  expect(read).toMatchObject({ str: 'ชา”หลัง' })
})

test.each([
  [
    'a blank between two clauses',
    'ห้องรอตรวจมีเก้าอี้ไม่พอ\fในสัปดาห์แรก',
    'ห้องรอตรวจมีเก้าอี้ไม่พอ ในสัปดาห์แรก',
  ],
  ['none within a word', 'เก็บข้อมูลเพิ่\vมเติมในเดือน', 'เก็บข้อมูลเพิ่มเติมในเดือน'],
  ['one beside the sign for "again"', 'ซ้ำ\fๆ\fทาง', 'ซ้ำ ๆ ทาง'],
  ['mere room between words', 'ห้อง\fรอ\fตรวจ\fมี\fเก้าอี้', 'ห้องรอตรวจมีเก้าอี้'],
])('where some blanks of a Thai text are drawn, a gap is %s', (_, drawn, str) => {
  // The first text draws a blank, so gaps need a reason to be one. Two clauses of 28 letters
  // exceed 10 × 2; the last row's 14 letters in five pieces stay below 10 × 5.
  const items = withTypedBlanks(['ในช่วงบ่าย มีผู้ให้ข้อมูล', drawn].map(textItem))
  expect(items[1]).toMatchObject({ str })
})

test('the end of an accent that stands for itself is no blank', () => {
  // The gap's 0.1 is less than a tenth of the next text's height, so it becomes empty and its item
  // is dropped.
  const drawn = [item('ครั', 20), item('1', 0), item('\f', 0.1), item('ง', 6)]
  const typed = withTypedBlanks(drawn)
  expect(typed.map((each) => ('str' in each ? each.str : ''))).toEqual(['ครั', '1', 'ง'])
})

test('a little room before the hyphen at which a word is parted is no blank', () => {
  const typed = withTypedBlanks([item('it did so on two oc\v-', 90)])
  expect(typed.map((each) => ('str' in each ? each.str : ''))).toEqual(['it did so on two oc-'])
})

test('letters that a heading sets a little apart are one word, where the file draws its blanks', () => {
  const drawn = [
    'Vi talte med kunder',
    'som hadde sagt opp',
    'i det siste',
    'og de sa',
    'til o\vss',
  ]
  // Five texts draw blanks and one has only a gap: 5 > 4 × 1 is just enough for "all", where
  // narrow gaps between letters go.
  const typed = withTypedBlanks([...drawn, 'o\vss'].map((text) => item(text, 90)))
  expect(typed.slice(-2).map((each) => ('str' in each ? each.str : ''))).toEqual(['til oss', 'oss'])
})

test('a number stays whole where its line is stretched', () => {
  const drawn = ['คนที่ สอง', 'เรา ก็', '5\v0\v0 บาท', '1\v. 인\v터\v뷰 대\v상\v자']
  const typed = withTypedBlanks(drawn.map((text) => item(text, 90)))
  expect(typed.slice(2).map((each) => ('str' in each ? each.str : ''))).toEqual([
    '500 บาท',
    '1. 인터뷰 대상자',
  ])
})

test('a Thai letter that the font has no name for stands in its word, however far apart', () => {
  // The gap is judged by this meaning of \x06, as one between ห and า; by the control sign itself
  // it would become a blank.
  const part = { type: 'beginMarkedContentProps', id: '', tag: 'Span', actual: 'า' }
  const typed = withTypedBlanks([
    item('ห', 8),
    part,
    item('\f', 1.4),
    item('\x06', 7),
    item('ก า', 9),
  ])
  expect(typed.map((each) => ('str' in each ? each.str : '|')).join('')).toBe('ห|\x06ก า')
})

test('a letter that is drawn as its radical begins no list', () => {
  const typed = withTypedBlanks([item('⿏', 10), item('\f', 1.5), item('也能', 20)])
  expect(typed.map((each) => ('str' in each ? each.str : '')).join('')).toBe('⿏也能')
})

test('what a stretched line leaves free beside a figure is no blank, however wide', () => {
  // Only beside an Asian letter is a tab taken for room; the one between "a" and "b" stays a
  // blank.
  const typed = withTypedBlanks([item('访谈持续\t45\f到', 50), item('a\tb c d', 50)])
  expect(typed.map((each) => ('str' in each ? each.str : ''))).toEqual(['访谈持续45到', 'a b c d'])
})

test.each([
  ['a stretched line', 41, '能在7分钟'],
  ['a table', 40, '能在 7分钟'],
])('room beside a figure is no blank in %s', (_, width, text) => {
  // Four letters 41 wide and 10 high stand 0.025 apart, which raises the limit for a column to
  // 6.25, above the gap of 5. At 40 nothing is stretched, and 5 exceeds the usual 4.5.
  const drawn = [
    item('没\f有\f能在', width),
    item('\f', 5),
    item('7', 5),
    item('\f', 2),
    item('分钟', 20),
  ]
  const typed = withTypedBlanks(drawn)
  expect(typed.map((each) => ('str' in each ? each.str : '')).join('')).toBe(`没有${text}`)
})

test('XeTeX draws no blanks but behind the marks of a list', () => {
  const typed = withTypedBlanks([item('1. 사진\f찍기', 50), item('녹음은\fWhisper로\f옮긴', 90)])
  expect(typed[1]).toMatchObject({ str: '녹음은 Whisper로 옮긴' })
  // The blank behind • counts as drawn, unlike one behind "1."; nine letters in four words, above
  // 1.7 each, still make the gaps blanks.
  const [listed] = withTypedBlanks([item('• 처음에\f가격\f보여\f주기', 50)])
  expect(listed).toMatchObject({ str: '• 처음에 가격 보여 주기' })
})
