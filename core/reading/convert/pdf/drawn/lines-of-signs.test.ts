/*
 * Draws short lines of signs at known places and checks the text, the order and the cells that
 * linesOfSigns reads from them; the last test looks at drawnSize alone. Hebrew and Arabic are
 * written as seen from left to right, so an input has its letters backwards and the expected text
 * has them as read. The helpers set signs at even steps; tests then move single edges, sizes or
 * blocks, or put marks of the file's structure between them. An item that doesn't end its row
 * keeps a blank at its end.
 */
import { expect, test } from 'vitest'
import { drawnSize, type SignOrMark } from './drawn-signs'
import { linesOfSigns } from './lines-of-signs'

/**
 * Each call of drawn counts this up, so its signs share a number that differs from those of its
 * other calls.
 */
let block = 0

/** Signs as they stand from left to right, ten units each. */
const drawn = (seen: string, y: number, x = 0): SignOrMark[] => {
  block++
  // Array.from goes by code points, so a sign beyond U+FFFF takes one place, too. Tests move a
  // sign's left edge by from[4], its height by from[5] and its right edge by end[0].
  return Array.from(seen, (sign, at) => ({
    sign,
    from: [10, 0, 0, 10, x + 10 * at, y],
    end: [x + 10 * at + 10, y],
    block,
  }))
}

/** As they stand from bottom to top. */
const drawnUpwards = (seen: string): SignOrMark[] =>
  Array.from(seen, (sign, at) => ({
    sign,
    from: [0, 10, -10, 0, 20, 10 * at],
    end: [20, 10 * at + 10],
    block: 0,
  }))

const read = (signs: SignOrMark[]) =>
  linesOfSigns(signs, [0, 0, 1000, 1000], (text) => text)!.map(({ text }) => text)

test('a Hebrew paragraph on an English page is read from the right, an English one on a Hebrew page from the left', () => {
  // This is 580 units wide. The Hebrew line ends at 570 and is 50 units lower, more than 1.9
  // sizes, so linesFromRight takes it for a paragraph of its own.
  const english = 'We met on Monday and spoke of all that she had seen there.'
  expect(read([...drawn(english, 100), ...drawn('.Zoom לע ונרביד זאו םולש', 50, 330)])).toEqual([
    english,
    'שלום ואז דיברנו על Zoom.',
  ])
  // The English line below begins at the left edge and ends at 260 of 590. It has 17 Latin letters
  // to 4 Hebrew ones, more than three for each, so linesFromRight lets it begin on the left.
  const hebrew = 'םש התאר איהש המ לכ לע ונרבידו ינש םויב ונשגפנ זאו םולש םולש'
  expect(read([...drawn(hebrew, 100), ...drawn('She said םולש and laughed.', 50)])[1]).toBe(
    'She said שלום and laughed.',
  )
})

test('an endnote’s Roman number stays raised behind its Hebrew sentence', () => {
  const mark: SignOrMark = { sign: 'v', from: [6, 0, 0, 6, 10, 104], end: [20, 104], block: 1 }
  expect(read([...drawn('.2024 תנשב םולש', 100, 20), mark])).toEqual(['שלום בשנת 2024.ᵛ'])
})

test('a word that a page has moved by itself is drawn last, and stands in its line', () => {
  // The word drawn last fills 35 to 75: it lies over half of the blank at 30 and ends where the
  // next blank begins.
  const line = [...drawn('.שי ', 100), ...drawn(' םולש', 100, 75)]
  const signs = [...line, ...drawn('ןאכ המ', 80, 80), ...drawn('םינפ', 100, 35)]
  expect(read(signs)).toEqual(['שלום פנים יש.', 'מה כאן'])
  // Only three units are free between these words, but each stands in a cell of its own, told
  // apart by its object.
  const cells = [{}, {}, {}]
  const row = ['הזה', 'יפה', 'מאד'].flatMap((text, at) => drawn(text, 100, 33 * at))
  const cellAt = (x: number) => cells[Math.floor(x / 33)]!
  expect(linesOfSigns(row, [0, 0, 1000, 1000], (text) => text, cellAt)).toHaveLength(3)
})

test('a blank that is drawn over the letter on its left stands where that leaves room', () => {
  // From 50 to 58 the blank lies on ل, which ends at 60. The room is between 60 and 70, and there
  // it is read.
  const blank: SignOrMark = { sign: ' ', from: [10, 0, 0, 10, 50, 100], end: [58, 100], block: 1 }
  expect(read([blank, ...drawn('عيضي ل', 100), ...drawn('ىتح', 100, 70)])).toEqual(['حتى ل يضيع'])
})

test('a quote that is drawn over the letter behind it stands before that', () => {
  const quote: SignOrMark = { sign: '«', from: [10, 0, 0, 10, 40, 100], end: [47, 100], block: 1 }
  expect(read([quote, ...drawn('معن ', 100), ...drawn('ل :تلاق', 100, 40)])).toEqual([
    'قالت: «ل نعم',
  ])
})

test('what parts the letters of a Persian word may be drawn as a blank below narrow ones', () => {
  // With the edges moved, the blank from 10 to 20 lies below خ, now 10 to 13, and س, from 13 on.
  // It parts no words, while the other two blanks do.
  const line = drawn('د خساپ زا ه', 100) as { from: number[]; end: [number, number] }[]
  line[2]!.from[4] = 10
  line[2]!.end[0] = 13
  line[3]!.from[4] = 13
  expect(read(line as SignOrMark[])).toEqual(['ه از پاسخد'])
})

/** What stands before the signs of a file that calls them a paragraph. */
const TOLD = [
  { type: 'elements', owners: ['p'], elements: { p: { role: 'P', within: null } } },
  { type: 'beginMarkedContentProps', id: 'p1R_mc0' },
] as unknown as SignOrMark[]

test('a justified line of Hebrew is stretched between a stroke and its figure', () => {
  // Seven units are free between the figure, which ends at 50, and the stroke at 57, yet no blank
  // may be read there.
  const signs = [...drawn('1,200', 100), ...drawn('-ל ןיב םולש', 100, 57)]
  expect(read([...TOLD, ...signs])).toEqual(['שלום בין ל-1,200'])
})

test('a table that is drawn over the text beside it parts no line of a tagged file', () => {
  const signs = [...TOLD, ...drawn('רמא אוה םולש', 100)]
  // The table's edge at 100 runs through the word from 80 to 120. TOLD serves as a cell here
  // merely because it is an object.
  const cellAt = (x: number) => (x > 100 ? TOLD : null)
  const lines = linesOfSigns(signs, [0, 0, 1000, 1000], (text) => text, cellAt)
  expect(lines!.map(({ text }) => text)).toEqual(['שלום הוא אמר'])
})

test('what parts the letters of a Persian word is no sign that a page draws its blanks', () => {
  // The blank lies below ز and is not read. The four free units from 60 to 64 still have to count
  // as one.
  const blank: SignOrMark = { sign: ' ', from: [10, 0, 0, 10, 30, 100], end: [33, 100], block: 1 }
  const line = [...drawn('مود', 100), blank, ...drawn('زور', 100, 30), ...drawn('هس', 100, 64)]
  expect(read(line.map((sign) => ({ ...sign, block: 1 })))).toEqual(['سه روزدوم'])
})

test('a letter that its font doesn’t tell widens no word', () => {
  const untold = '\u{f0012}'
  expect(read(drawn(`ت${untold}جس ت${untold}جس`, 100))).toEqual([`سج${untold}ت سج${untold}ت`])
})

test('a line feed that widens a word is no blank', () => {
  expect(read(drawn('ةع\nاس يف', 100))).toEqual(['في ساعة'])
})

test('what parts the letters of a Persian word is a blank where no letter lies over it', () => {
  // The non-joiner from 70 to 80 has no letter over it and becomes a blank. The one from 30 to 40
  // gets و over it and stays what it is.
  const line = drawn('هاو\u200cخیم\u200cز', 100) as { from: number[]; end: [number, number] }[]
  // The letter before it on the left goes on below it.
  line[2]!.end[0] += 10
  expect(read(line as SignOrMark[])).toEqual(['ز میخ\u200cواه'])
  // Nor where a narrow one lies over it, and the one behind that.
  const narrow = drawn('هاو\u200cخیم', 100) as { from: number[]; end: [number, number] }[]
  // Now خ, from 30 to 33, and ی, from 33 on, cover the non-joiner together.
  narrow[4]!.from[4] = 30
  narrow[4]!.end[0] = 33
  narrow[5]!.from[4] = 33
  expect(read(narrow as SignOrMark[])).toEqual(['میخ\u200cواه'])
})

test.each([
  ['T', 'Team', 'Team'],
  ['.', '%66.1 نم', 'من 66.1%'],
])('a sign that widens words is no other one that has its name: %s', (name, seen, text) => {
  // The sign stands twice between ن and م and is dropped there, but the same sign in the line at
  // 50 has to stay.
  const wide = drawn(`ن${name}${name}م`, 100) as { from: number[]; end: [number, number] }[]
  // Drawn over each other.
  wide[2]!.from[4] = 12
  expect(read([...(wide as SignOrMark[]), ...drawn(seen, 50)])).toEqual(['من', text])
})

test.each(['/', ' '])(
  'what widens a word may be called %j once on a page: that is wider',
  (name) => {
    const line = drawn(`ةش${name}اشلا نم لا ا`, 100) as { end: [number, number] }[]
    // It is now 0.7 units wide, while true blanks have ten. The 9.3 units that it leaves free
    // before ا are no blank either.
    line[2]!.end[0] = 20.7
    expect(read(line as SignOrMark[])).toEqual(['ا ال من الشاشة'])
  },
)

test('a quote’s sign that is alone on its page widens the Arabic word that it stands in', () => {
  expect(read(drawn('ان"ناريج', 100))).toEqual(['جيراننا'])
  // With a second quote on the page, both stay.
  expect(read(drawn('"ان"ناريج', 100))).toEqual(['جيران"نا"'])
})

test('a blank as wide as those that widen words is none where others differ', () => {
  const line = drawn('ةع  اس ن م يف ام', 100) as { from: number[]; end: [number, number] }[]
  // Blanks 2, 3 and 8 become 10.1 wide and are dropped; 6, 10 and 13 keep ten and part words. A
  // tenth of a unit has to tell them apart.
  for (const at of [2, 8]) line[at]!.end[0] += 0.1
  // Two that are drawn over each other.
  line[3]!.from[4] = 21
  line[3]!.end[0] = 31.1
  expect(read(line as SignOrMark[])).toEqual(['ما في من ساعة'])
})

test('a figure that stands apart between words widens none, where the file has no blanks', () => {
  const line = [...drawn('تارم', 100), ...drawn('44', 100, 43), ...drawn('ماظن', 100, 66)]
  expect(read(line)).toEqual(['نظام 44 مرات'])
})

test('the raised mark of a footnote may be an Arabic figure', () => {
  const mark: SignOrMark = { sign: '٢', from: [6, 0, 0, 6, 14, 104], end: [20, 104], block: 1 }
  expect(read([...drawn('.مالس', 100, 20), mark])).toEqual(['سلام.²'])
})

test('where the file has no blanks, the cells of a row may stand as close as TeX sets them', () => {
  // Twelve units, 1.2 of the size, are free on both sides of 139 and part cells; the three units
  // around 44 above were mere blanks.
  const row = [...drawn('38', 100), ...drawn('139', 100, 32), ...drawn('ةمدخ', 100, 74)]
  expect(read(row)).toEqual(['خدمة ', '139 ', '38'])
})

test('a row that was drawn in one go has cells where more is free than in any word', () => {
  const row = drawn('ةبسن ددعةمدخ', 100) as { from: number[]; end: [number, number] }[]
  for (const { from, end } of row.slice(8)) [from[4], end[0]] = [from[4]! + 30, end[0] + 30]
  expect(read(row as SignOrMark[])).toEqual(['خدمة ', 'عدد نسبة'])
})

test.each([
  ['Excel.', 'برنامج Excel. يعمل'],
  ['docx.', 'برنامج .docx يعمل'],
])(
  'a stop on the right of a Latin word is behind it, where the file has no blanks: %s',
  (word, text) => {
    // Five units stay free on both sides of the word, however long it is. In withStopsOfWords
    // "docx" fits FILE_TYPE, so its stop isn't tied to it and is read first; "Excel" doesn't fit,
    // and keeps its stop behind it.
    const behind = drawn('جمانرب', 100, 50 + 10 * word.length)
    expect(read([...drawn('لمعي', 100), ...drawn(word, 100, 45), ...behind])).toEqual([text])
  },
)

test('the last cell of a row is whole where TeX draws all its lines first', () => {
  // In a row from the right the last cell is the leftmost. Both its lines, at 100 and 85, are
  // drawn before the cells that are read first.
  const last = [...drawn('הכורא', 100), ...drawn('רתויב', 85)]
  const others = [...drawn('140', 100, 140), ...drawn('תוריש', 100, 200)]
  expect(read([...last, ...others])).toEqual(['שירות ', '140 ', 'ארוכה', 'ביותר'])
})

test('a letter that its font draws very narrow stays in its word', () => {
  const word = drawn('Netflix', 100) as { end: [number, number] }[]
  word.at(-1)!.end[0] -= 9
  expect(read([...(word as SignOrMark[]), ...drawn('םולש', 50)])).toEqual(['Netflix', 'שלום'])
})

test.each([
  ['ெகாள்ைக', 'கொள்கை'],
  ['িকন্তু', 'কিন্তু'],
  ['िस्थित', 'स्थिति'],
  ['ெ', 'ெ'],
])('a vowel that is drawn before its letter is read behind it: %s', (seen, text) => {
  // The vowel that moves behind க meets ா there, and the two can be written as one sign: NFC gives
  // the expected text that form.
  expect(read(drawn(seen, 100))).toEqual([text.normalize('NFC')])
})

test('a full stop that begins a little before the end of a bracket comes behind it', () => {
  const text = drawn('(ዕድሜ', 100)
  // Figures are drawn before what stands among them.
  const numbers = [...drawn('79)', 100, 50), ...drawn('–', 100, 40)]
  // The variable still holds the number of the last call, so figures and dash become one block,
  // while the full stop below gets a new one.
  for (const sign of numbers) (sign as { block: number }).block = block
  expect(read([...text, ...numbers, ...drawn('።', 100, 69)])).toEqual(['(ዕድሜ–79)።'])
})

test('a title that stands beside the text comes behind it', () => {
  expect(read([...drawnUpwards('חפסנ הז'), ...drawn('ףוסו םולש', 100)])).toEqual([
    'שלום וסוף',
    'זה נספח',
  ])
  expect(read(drawnUpwards('ףוסו םולש'))).toEqual(['שלום וסוף'])
})

test('a range that is parted at a line’s end is no number below zero', () => {
  // Both lines end at 150, so 68 goes on where the range broke off. In a cell of its own, as with
  // 3.2 below, such a stroke is read as a minus.
  const lines = [...drawn('30- יאליג( םישנ', 100), ...drawn('.)68', 85, 110)]
  expect(read(lines)).toEqual(['נשים (גילאי 30-', '68).'])
})

test('the rest of a number that is wider than its cell begins with its point', () => {
  const elements = {
    table: { role: 'Table', within: null },
    row: { role: 'TR', within: 'table', cells: ['cell'] },
    cell: { role: 'TD', within: 'row' },
  }
  const signs = [
    ...drawn('םולש םולש', 140, 100),
    { type: 'elements', owners: ['cell'], elements },
    { type: 'beginMarkedContentProps', id: 'p1R_mc0', tag: 'P' },
    ...['57', '.7', '%'].flatMap((line, at) => drawn(line, 120 - 12 * at, 50)),
    { type: 'endMarkedContent', id: '' },
  ] as SignOrMark[]
  expect(read(signs)).toEqual(['שלום שלום', '57', '.7', '%'])
})

test('each cell of a row comes for itself, a figure with its sign', () => {
  const cells = [
    ...drawn('حتفلا عيرس', 100, 130),
    ...drawn('77.8%', 100, 75),
    ...drawn('3.2-', 100, 30),
  ]
  expect(read(cells)).toEqual(['سريع الفتح ', '77.8% ', '-3.2'])
})

test('signs know the paragraph that their file says they stand in, and no line has two', () => {
  const signs: SignOrMark[] = [
    {
      type: 'elements',
      owners: ['a', 'b'],
      elements: { a: { role: 'P', within: null }, b: { role: 'P', within: null } },
    },
  ]
  // Both words stand at one height. The number behind "mc" picks the owner, a for 0 and b for 1,
  // and so parts them.
  for (const [number, seen] of ['םולש', 'םלוע'].entries())
    signs.push(
      { type: 'beginMarkedContentProps', id: `p1R_mc${number}`, tag: 'P' },
      ...drawn(seen, 100, 60 - 50 * number),
      { type: 'endMarkedContent', id: '' },
    )
  const lines = linesOfSigns(signs, [0, 0, 1000, 1000], (text) => text)!
  expect(lines.map(({ text, told }) => [text, told?.id])).toEqual([
    ['שלום', 'a'],
    ['עולם', 'b'],
  ])
})

test.each([
  ['as they stand', ''],
  ['with dots that are drawn apart', 'بی'],
])('letters that the file says to be others a few places further on are read %s', (_, dotted) => {
  const seen = '.دندرک یدنب‌هتسد ار اهعوضوم'
  // Each letter is told to be the one three places further on: told[0] is seen[3].
  const told = seen.slice(3) + seen.slice(0, 3)
  // Dotted letters are drawn as two signs at one place, with no text but "\0", so only what is
  // told of them can give them back.
  const signs = drawn(seen, 100).flatMap((sign, at): SignOrMark[] => [
    { type: 'beginMarkedContentProps', id: '', tag: 'Span', actual: told[at]! },
    ...(dotted.includes(seen[at]!)
      ? [
          { ...sign, sign: '\0' },
          { ...sign, sign: '\0' },
        ]
      : [sign]),
    { type: 'endMarkedContent', id: '' },
  ])
  expect(read(signs)).toEqual(['موضوعها را دسته‌بندی کردند.'])
})

test('a date that stands alone below an Arabic title is read as it is drawn', () => {
  const title = drawn('ريرقت', 100, 50) as { from: number[] }[]
  // Just the title's size differs between the two cases: below one of 16 the date keeps its order,
  // below one of 10 its parts are turned round.
  for (const { from } of title) [from[0], from[3]] = [16, 16]
  const date = drawn('2024-03-18', 80)
  expect(read([...(title as SignOrMark[]), ...date])).toEqual(['تقرير', '2024-03-18'])
  expect(read([...drawn('ريرقت', 100, 50), ...date])).toEqual(['تقرير', '18-03-2024'])
})

test('the sign behind a number stays with it where it is drawn over the edge of their cell', () => {
  const [left, right] = [{}, {}]
  // The percent sign fills 50 to 60, wholly on the right cell's side, while its figures are in the
  // left one.
  const cells = [...drawn('95%', 100, 30), ...drawn('حتف', 100, 130)]
  const items = linesOfSigns(
    cells,
    [0, 0, 1000, 1000],
    (text) => text,
    (x) => (x < 50 ? left : right),
  )
  expect(items!.map(({ text }) => text.trim())).toEqual(['95%', 'فتح'])
})

test('a word whose first letters reach into the table above it stays whole', () => {
  const line = drawn('جمس', 100) as { from: number[] }[]
  line[2]!.from[5] = 106
  const cell = {}
  const cellAt = (_: number, y: number) => (y > 105 ? cell : null)
  const items = linesOfSigns(line as SignOrMark[], [0, 0, 1000, 1000], (text) => text, cellAt)
  expect(items!.map(({ text }) => text)).toEqual(['سمج'])
})

test('a line that is drawn twice to look bold comes once', () => {
  expect(read([...drawn('יאנתה תא', 100), ...drawn('יאנתה תא', 100, 0.5)])).toEqual(['את התנאי'])
})

test('the lines of a table that go on behind the page’s header part none of its words', () => {
  const signs: SignOrMark[] = [
    { type: 'elements', owners: ['a'], elements: { a: { role: 'P', within: null } } },
    { type: 'beginMarkedContentProps', id: 'p1R_mc0', tag: 'P' },
    ...drawn('םולש', 100),
    { type: 'endMarkedContent', id: '' },
    { type: 'beginMarkedContent', id: '', tag: 'Artifact' },
    ...drawn('12/30/26', 800),
    { type: 'endMarkedContent', id: '' },
  ]
  // This edge is there at every height, so at 800 it cuts through the date, which goes from 0 to
  // 80.
  const [left, right] = [{}, {}]
  const lines = linesOfSigns(
    signs,
    [0, 0, 1000, 1000],
    (text) => text,
    (x) => (x < 50 ? left : right),
  )
  expect(lines!.map(({ text }) => text)).toEqual(['שלום', '12/30/26'])
})

test('letters that are slanted or turned are as large as others', () => {
  // The slanted letter's last two numbers have a length of about 12.4, and the turned one has
  // zeros first and last; neither may change the size.
  const sizes = [
    [12, 0, 0, 12],
    [12, 0, 3.2, 12],
    [0, 12, -12, 0],
  ].map(drawnSize)
  expect(sizes).toEqual([12, 12, 12])
})
