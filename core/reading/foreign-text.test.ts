import { expect, test } from 'vitest'
import { pageOfBytes, textOfBytes, xmlOfBytes } from './foreign-text'

const latin1 = (text: string) => Buffer.from(text, 'latin1')
const utf8 = (text: string) => Buffer.from(text)

test('a text too long to read is refused', () => {
  expect(() => textOfBytes(new Uint8Array(100_000_001))).toThrow(RangeError)
})

test.each([
  ['one bad byte', Buffer.concat([utf8('schön, 東京 '), latin1('\xff!')]), 'schön, 東京 \ufffd!'],
  ['cut within a letter', utf8('schön für 東').subarray(0, -1), 'schön für \ufffd'],
  ['Windows', latin1('\x93sch\xf6n\x94 \x96 \x80 5\x85'), '“schön” – € 5…'],
  ['a mark', utf8('\ufeffschön'), 'schön'],
])('%s keeps the letters', (_, bytes, text) => {
  expect(textOfBytes(bytes)).toBe(text)
})

test('XML in an archive is UTF-8, however few of its letters are', () => {
  expect(xmlOfBytes(latin1('<t>\xfcber</t>'))).toBe('<t>\ufffdber</t>')
  expect(xmlOfBytes(Buffer.from('\ufeff<t>ü</t>', 'utf16le'))).toBe('<t>ü</t>')
})

test.each([
  ['<meta charset="windows-1251">', [0xcf, 0xf0, 0xe8], 'При'],
  ['<META http-equiv=x content="text/html; charset=Shift_JIS">', [0x93, 0x8c], '東'],
  ['<meta charset=iso-2022-jp>', [...utf8('\x1b$BEl\x1b(B')], '東'],
  ['<meta charset=iso-8859-1>', [0x80], '€'],
  ['<meta charset=utf-8>', [0xfc], 'ü'],
  ['<meta charset=windows-1251>', [...utf8('При')], 'При'],
  ['<meta charset=nonsense>', [...utf8('ü')], 'ü'],
])('a page that says %s', (head, bytes, text) => {
  expect(pageOfBytes(Buffer.concat([utf8(head), Buffer.from(bytes)]))).toBe(head + text)
})
