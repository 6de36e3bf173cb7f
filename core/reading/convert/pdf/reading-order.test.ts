/*
 * Checks how lineText orders the pieces of a line and sets blanks between them, in some cases
 * after withComposedLetters has joined accents to their letters. A piece is ten units wide for
 * each sign, so one whose x lies inside another fills a place left free there.
 */
import { expect, test } from 'vitest'
import { withComposedLetters } from './drawn/composed-letters'
import { lineText } from './reading-order'

/** As `text@x`, ten units a sign. */
const items = (...written: string[]) =>
  written.map((each) => {
    const [, text = '', x] = /(.*)@(.*)/.exec(each)!
    return {
      text,
      x: Number(x),
      y: 0,
      width: text.length * 10,
      size: 10,
      endsLine: false,
    }
  })

test.each([
  [['Hello@0', ' @50', 'there@60'], 'Hello there'],
  [['not@20', ' @50', 'done@80', '☐@0', '☑@60'], '☐ not ☑ done'],
  [['54 162@0', '/@21'], '54/162'],
  [['Wi Fi@0', '-@21'], 'Wi-Fi'],
  [['end so@0', '.@31'], 'end. so'],
  [['ได้ ชื@0', '่@60', 'อ@70'], 'ได้ ชื่อ'],
  [['“@0', 'ทั@10', '้@30.5', 'ง@30.2', '☐@-10'], '☐“ทั้ง'],
  [['anna@x.org@0', 'ทุกวัน@20'], 'anna@x.org ทุกวัน'],
  [['ได้ กลับท@0', '\u0e33@75', '\u0e32@90'], 'ได้ กลับท\u0e33\u0e32'],
  [['anna meier@x org@0', '.@40', '.@121'], 'anna.meier@x.org'],
])('%j reads as %s', (written, text) => {
  expect(lineText(items(...written))).toBe(text)
})

test.each([
  [['gr¨@0', 'oßer@20'], 'größer'],
  [['ca naˆ@0', 'ıt@50'], 'ca naît'],
  [['port@0', '¸@32', ' @30', 'i@40'], 'porţi'],
  [['l´@0', ' @20', 'a@30'], 'l´ a'],
  [['zgod@0', ' @40', '˛@43', 'a@40'], 'zgodą'],
  [['za@0', ' @20', '˙@33', 'ze@30'], 'za że'],
])('accents that TeX draws beside their letters join them: %j', (written, text) => {
  expect(lineText(withComposedLetters(items(...written)))).toBe(text)
})

test('a line of TeX ends behind its last word, and a lowered ” opens a quote', () => {
  const [quote, start, rest] = items('”@0', 'Rec@10', '¸u@32')
  // The piece "¸u" is split: its accent joins the c before it, and the end of the line stays with
  // the u.
  const read = withComposedLetters([{ ...quote!, y: -5 }, start!, { ...rest!, endsLine: true }])
  expect(read.map(({ text, endsLine }) => text + (endsLine ? '|' : ''))).toEqual([
    ...['„', 'Reç', 'u|'],
  ])
  const beforeMark = withComposedLetters([quote!, { ...start!, text: '1', y: 4, size: 7 }])
  expect(beforeMark[0]!.text).toBe('”')
})

test('behind the colon of a label stands a blank, however narrow, and none in a time', () => {
  const told = { id: 'a', level: 0, items: [], cell: null }
  const read = (...written: string[]) =>
    lineText(items(...written).map((item) => ({ ...item, told })))
  // Both gaps are 0.1: behind a label more than 0.02 makes a blank, but within a time it takes
  // more than 0.2.
  expect([read('Alter:@0', '30@60.1'), read('17@0', ':@20', '30@30.1')]).toEqual([
    'Alter: 30',
    '17:30',
  ])
})

test('two lines that weren’t told apart keep a blank between them', () => {
  const [end, next] = items('end@90', 'next@0')
  // Lying 12 apart, more than a quarter of the size, they aren't sorted by x, and the step back
  // from 90 to 0 sets the blank.
  expect(lineText([end!, { ...next!, y: -12 }])).toBe('end next')
})
