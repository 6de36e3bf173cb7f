/*
 * Checks how pieces of text at given places become lines in the order in which people read them.
 * `items` builds pieces of equal size on one height, listed as they were drawn, and single tests
 * then change height, size or line end. Most cases go straight to `lineText`; those about where
 * lines end go through `pageLines`.
 */
import { expect, test } from 'vitest'
import { withoutWidening } from './arabic-items'
import { withComposedLetters } from './composed-letters'
import { pageLines } from './printed-lines'
import { lineText } from './reading-order'

/** As `text@x`, ten units a sign; Hebrew is from right to left. */
const items = (...written: string[]) =>
  written.map((each) => {
    const [, text = '', x] = /(.*)@(.*)/.exec(each)!
    return {
      text,
      x: Number(x),
      y: 0,
      width: text.length * 10,
      size: 10,
      isRightToLeft: /\p{Script=Hebrew}/u.test(text),
      endsLine: false,
    }
  })

// In `54 162`, 60 wide, the stroke at 21 falls at 21/60 of 5.5 letters, about 1.9, nearest the
// blank behind `54`; digits on both sides mean no blank is added. In the row with `twice`, 8 Latin
// letters outnumber 7 Hebrew ones, so only the Hebrew run is turned.
test.each([
  [['Hello@0', ' @50', 'there@60'], 'Hello there'],
  [['not@20', ' @50', 'done@80', '☐@0', '☑@60'], '☐ not ☑ done'],
  [['סוף@0', ' @30', '12 b@40', ' @80', 'שלום@90'], 'שלום 12 b סוף'],
  [['say@0', 'סוף@40', 'שלום@80', 'twice@130'], 'say שלום סוף twice'],
  [['12@0', ' @20', '¹@30', 'שלום@40'], 'שלום¹ 12'],
  [['.12@0', ' @30', 'שלום@40'], 'שלום 12.'],
  [['.94–22@0', ' @60', 'שלום@70'], 'שלום 22–94.'],
  [['.% 97@0', ' @50', '16:29@60', ' @110', 'שלום@120'], 'שלום 16:29 97 %.'],
  [['p<0.02@0', ' @60', ',55/168@70', ' @140', 'שלום@150'], 'שלום 55/168, p<0.02'],
  [['סוף@0', ')@30', ' @40', 'שלום@50'], 'שלום (סוף'],
  [['54 162@0', '/@21'], '54/162'],
  [['end so@0', '.@31'], 'end. so'],
  [['¹@0', '464@10', ' @40', 'שלום@50'], 'שלום 464¹'],
  [['ได้ ชื@0', '่@60', 'อ@70'], 'ได้ ชื่อ'],
  [['anna meier@x org@0', '.@40', '.@121'], 'anna.meier@x.org'],
  [['(@0', 'סוף@10', ')@40', ' @50', 'שלום@60'], 'שלום (סוף)'],
])('%j reads as %s', (written, text) => {
  expect(lineText(items(...written))).toBe(text)
})

// None of these pieces steps back, so only the page's script can cause reordering. `[P89]` has a
// letter and no leading stop, and therefore stays as drawn.
test.each([
  ['Arabic', ['.@0', '%@10', '62@20'], '62%.'],
  ['Hebrew', ['.@0', '-97@10'], '-97.'],
  ['Hebrew', ['[P89]@0'], '[P89]'],
  ['Hebrew', [':Facebook@0', ' @90', '(Meta)@100'], 'Facebook (Meta):'],
] as const)(
  'a line without Hebrew or Arabic reads as the rest of its page: %s',
  (page, written, text) => {
    expect(lineText(items(...written), page)).toBe(text)
  },
)

test.each([
  [['gr¨@0', 'oßer@20'], 'größer'],
  [['ca naˆ@0', 'ıt@50'], 'ca naît'],
  [['port@0', '¸@32', ' @30', 'i@40'], 'porţi'],
  [['l´@0', ' @20', 'a@30'], 'l´ a'],
])('accents that TeX draws beside their letters join them: %j', (written, text) => {
  expect(lineText(withComposedLetters(items(...written)))).toBe(text)
})

test('a mark as large as its text is one, and ends no line', () => {
  const [figure, mark, start, end] = items('664@40', '7@70', 'שלום@90', 'סוף@0')
  const drawn = [start!, figure!, { ...mark!, y: 6, endsLine: true }, end!]
  expect(pageLines(drawn, 1).map(({ text }) => text)).toEqual(['שלום 664⁷ סוף'])
})

// The mark starts at 73 and the word ends at 70: a gap of 3, above the 1.5 that `lineText` takes
// for a blank here.
test('a footnote in Hebrew begins with its mark', () => {
  const [mark, end, note] = items('1@73', '@0', 'שלום@30')
  const drawn = [{ ...mark!, y: 4, size: 6, width: 3 }, { ...end!, endsLine: true }, note!]
  expect(pageLines(drawn, 1).map(({ text }) => text)).toEqual(['¹ שלום'])
})

test('a line ends where the next one begins, told or not', () => {
  const [first, next] = items('שלום@60', 'סוף@0')
  const lines = pageLines([first!, { ...next!, y: -14 }], 1)
  expect(lines.map(({ text }) => text)).toEqual(['שלום', 'סוף'])
})

test('signs that widen Arabic words in justified lines are no text', () => {
  expect(withoutWidening(['تجاه((ل الرم(وز', 'و/أو'])).toEqual(['تجاهل الرموز', 'و/أو'])
  expect(withoutWidening(['كلمة(ملاحظة)'])).toEqual(['كلمة(ملاحظة)'])
})

// A height of 4 exceeds the 2.5 allowed within a line of size 10, so the mark must be left out of
// that check, or the pieces would stay as drawn.
test('a raised mark leaves a line in its order', () => {
  const [mark, end, start] = items('¹@0', 'סוף@10', 'שלום@45')
  expect(lineText([{ ...mark!, y: 4, size: 6 }, end!, start!])).toBe('שלום סוף¹')
})

test('a line goes on behind an end that stands in it', () => {
  const [before, end, behind] = items('.@0', '@10', 'שלום@10')
  const lines = pageLines([before!, { ...end!, endsLine: true }, behind!], 1)
  expect(lines.map(({ text }) => text)).toEqual(['שלום.'])
})

// Heights 12 apart rule out reordering, so the pieces are joined as drawn, with a blank where x
// falls from 90 to 0.
test('two lines that weren’t told apart keep a blank between them', () => {
  const [end, next] = items('end@90', 'next@0')
  expect(lineText([end!, { ...next!, y: -12 }])).toBe('end next')
})
