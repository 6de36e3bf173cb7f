/*
 * Runs tornWords on lines made by hand, to show which neighbours become one line and which stay
 * apart. The tests lead to different rules: blanks drawn at the ends of lines, LibreOffice as the
 * program, a part that goes on on the next page, and addresses.
 */
import { expect, test } from 'vitest'
import type { PrintedLine } from '../printed-lines'
import { tornWords } from './torn-words'

test("only a word that fills its cell goes on without a blank, and no address's name", () => {
  const row = { table: 't', cells: [] }
  // At six points a letter, "Weiterentw" is 60 wide and fills its column, while "ja" leaves 48
  // free, more than the size of 10.
  const line = (text: string, id: string, isCell = true): PrintedLine => ({
    ...{ text: text.trim(), x: 0, end: 6 * text.trim().length, edge: 60, y: 0, size: 10, page: 0 },
    endsInBlank: text.endsWith(' '),
    told: { id, level: 0, items: [], cell: isCell ? { id, row } : null },
  })
  // Of the 8 lines that go on within their part without a hyphen, 4 end in a blank: at least 3 and
  // just half, so blanks count as drawn. One more such line without a blank would turn that rule
  // off.
  const parts = [
    ['with ', 'blanks ', 'behind ', 'all ', 'words'].map((text) => line(text, 'a')),
    ['Weiterentw', 'icklung'].map((text) => line(text, 'b')),
    ['ja', 'nein'].map((text) => line(text, 'c')),
    ['Margaretha', 'Postbox 5'].map((text) => line(text, 'd', false)),
    // No word that is as wide as its own cell's text: those below have more room.
    ['Age', 'partly'].map((text) => ({ ...line(text, 'e'), edge: 36 })),
    ['Ver-', 'ein-', 'ba-', 'rung'].map((text) => line(text, 'f')),
  ]
  const whole = tornWords(parts.flat())
  expect(parts.slice(1).map((part) => whole(part).map(({ text }) => text))).toEqual([
    ['Weiterentwicklung'],
    ['ja', 'nein'],
    ['Margaretha', 'Postbox 5'],
    ['Age', 'partly'],
    ['Ver-', 'ein-', 'ba-', 'rung'],
  ])
})

test.each([
  ['详情见 www.port.exam', 'ple 网页。', '详情见 www.port.example 网页。'],
  ['방에서 Wi-Fi와 U', 'SB를 쓸 수 있었다.', '방에서 Wi-Fi와 USB를 쓸 수 있었다.'],
  ['nazory@studie.example', ', pokud ne.', 'nazory@studie.example, pokud ne.'],
  ['我们一直待到17:', '30。', '我们一直待到17:30。'],
  ['העלויות נעו בין 4.50 ל-1', '200, שקלים', 'העלויות נעו בין 4.50 ל-1,200 שקלים'],
  ['تراوحت التكاليف بين 4 و1', '200 درهم', 'تراوحت التكاليف بين 4 و1200 درهم'],
  ['Nadia Quist', 'Kanalgatan 4', null],
  ['coffee', 'tea', null],
  ['Write to feed-', 'back', null],
])('LibreOffice tears words where a line is full: %s %s', (above, line, whole) => {
  const told = { id: 'a', level: 0, items: [], cell: null }
  // The edge lies right at the upper line's end, so that line is full; behind "coffee" 400 - 60
  // leaves 340 free, far beyond the limit of 20.
  const lines = [above, line].map((text, at) => ({
    ...{
      text,
      // A paragraph's first line may stand further in.
      x: /^ت/.test(text) ? 17 : 0,
      left: 0,
      end: 10 * text.length,
      edge: text === 'coffee' ? 400 : 10 * above.length,
    },
    ...{ y: -12 * at, size: 10, page: 0, endsInBlank: false, told },
  }))
  const read = (program: string) => tornWords(lines, program)(lines).map(({ text }) => text)
  expect(read('LibreOffice 24.8')).toEqual(whole ? [whole] : [above, line])
  // Without LibreOffice, and with no blanks drawn, the same lines stay apart.
  expect(read('Word')).toEqual([above, line])
})

test.each([
  ['如有疑问，请写信至 opinion@port.exam', 'ple 联系我们。', true],
  ['참가자들은 Word와 Go', 'ogle를 썼다.', true],
  ['我们用了 Wi', 'Fi 和电话。', false],
  ['62,', '8 %', true],
  ['不明な点があれば、こちらの ik', 'en@port.example', true],
])('what a page’s end tears is whole, too: %s %s', (above, line, isWhole) => {
  // "62," and "8 %" stand in a cell, whose room is that of its column: 30 - 30 leaves none.
  const cell = /^\d/.test(line) ? { id: 'b', row: { table: 'c', cells: [] } } : null
  const told = { id: 'a', level: 0, items: [], cell }
  // Pages and heights aren't compared, only the id of the part, so a page's end doesn't prevent a
  // join.
  const lines = [above, line].map((text, page) => ({
    ...{ text, x: 0, left: 0, end: 10 * text.length, edge: 10 * above.length },
    ...{ y: 700 * page, size: 10, page, endsInBlank: false, told },
  }))
  const texts = tornWords(lines, 'LibreOffice 24.8')(lines).map(({ text }) => text)
  expect(texts).toEqual(isWhole ? [above + line] : [above, line])
})

test('an address that its line ends within is whole, whoever tears it', () => {
  const told = { id: 'a', level: 0, items: [], cell: null }
  // With neither a program nor endsInBlank, only the rules for addresses can join these lines.
  const read = (...texts: string[]) => {
    const lines = texts.map((text, at) => {
      return { ...{ text, x: 0, end: 200, y: -12 * at, size: 10, page: 0, told } }
    })
    return tornWords(lines)(lines).map(({ text }) => text)
  }
  expect(read('gorus@liman.e', 'xample adresine')).toEqual(['gorus@liman.example adresine'])
  // Two letters behind the point don't count as cut, but "liman.co" and "m" together end in
  // ".com".
  expect(read('gorus@liman.co', 'm adresine')).toEqual(['gorus@liman.com adresine'])
  expect(read('gorus@liman.example', 'adresine')).toHaveLength(2)
  expect(read('https://www. -', 'liman.example')).toEqual(['https://www.liman.example'])
  const elsewhere = 'www.liman.example/a'
  expect(read(elsewhere, 'gorus@liman.exam', 'ple adresine')).toHaveLength(2)
  // A hyphen was drawn there: the text's other words tell whether it is one.
  expect(read('velemeny@-', 'kikoto.example')).toHaveLength(2)
})
