/*
 * Checks how bytes of unknown encoding become text. Plain text has to be guessed from its bytes
 * and the computer's languages, a page may also name its charset, and XML from an archive is taken
 * as UTF-8 unless a mark says otherwise.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { pageOfBytes, textOfBytes, xmlOfBytes } from './foreign-text'

/**
 * Each character up to `\xff` becomes the byte of that number, so cases can spell out bytes of any
 * encoding.
 */
const latin1 = (text: string) => Buffer.from(text, 'latin1')
const utf8 = (text: string) => Buffer.from(text)

afterEach(() => void vi.unstubAllEnvs())

test('a text too long to read is refused', () => {
  expect(() => textOfBytes(new Uint8Array(100_000_001))).toThrow(RangeError)
})

test.each([
  ['one bad byte', Buffer.concat([utf8('schön, 東京 '), latin1('\xff!')]), 'schön, 東京 \ufffd!'],
  ['cut within a letter', utf8('schön für 東').subarray(0, -1), 'schön für \ufffd'],
  ['Windows', latin1('\x93sch\xf6n\x94 \x96 \x80 5\x85'), '“schön” – € 5…'],
  ['a mark', utf8('\ufeffschön'), 'schön'],
  ['a Mac', latin1('f\x9fr Gr\x9a\xa7e, tr\x8fs'), 'für Größe, très'],
  ['a Mac in English', latin1('I don\xd5t \xd0 5\xdb'), 'I don’t – 5€'],
  ['Windows beside a Czech name', latin1('f\xfcr Frau Bo\x9aek'), 'für Frau Bošek'],
])('%s keeps the letters', (_, bytes, text) => {
  expect(textOfBytes(bytes)).toBe(text)
})

// A lone `\xfc` must not be guessed to be `ü` here, but a mark at the start still leads to UTF-16.
test('XML in an archive is UTF-8, however few of its letters are', () => {
  expect(xmlOfBytes(latin1('<t>\xfcber</t>'))).toBe('<t>\ufffdber</t>')
  expect(xmlOfBytes(Buffer.from('\ufeff<t>ü</t>', 'utf16le'))).toBe('<t>ü</t>')
})

// The bytes can overrule the label: `\xfc` is no UTF-8 and is read as `ü`, while valid UTF-8
// labelled windows-1251 stays UTF-8. As browsers do, iso-8859-1 is read as Windows, where `0x80`
// is `€`.
test.each([
  ['<meta charset="windows-1251">', [0xcf, 0xf0, 0xe8], 'При'],
  ['<META http-equiv=x content="text/html; charset=Shift_JIS">', [0x93, 0x8c], '東'],
  ['<meta charset=iso-2022-jp>', [...utf8('\x1b$BEl\x1b(B')], '東'],
  ['<meta charset=euc-kr>', [0x94, 0xee], '뷁'],
  ['<meta charset=iso-8859-1>', [0x80], '€'],
  ['<meta charset=utf-8>', [0xfc], 'ü'],
  ['<meta charset=windows-1251>', [...utf8('При')], 'При'],
  ['<meta charset=nonsense>', [...utf8('ü')], 'ü'],
])('a page that says %s', (head, bytes, text) => {
  expect(pageOfBytes(Buffer.concat([utf8(head), Buffer.from(bytes)]))).toBe(head + text)
})

// The same bytes can differ by language: `\xa3\xf3` begins `Łódź` in Polish and `£ó5` in English.
test.each([
  // "Łódź, u Müllera" and "Да" as spreadsheets write them there, then what others sent.
  ['pl_PL', '\xa3\xf3d\x9f, u M\xfcllera', 'Łódź, u Müllera'],
  ['en_GB:pl_PL', '\xa3\xf3d\x9f', 'Łódź'],
  ['ru_RU', '\xc4\xe0, Excel', 'Да, Excel'],
  ['en_GB', '\xa3\xf35', '£ó5'],
  ['pl_PL', 'Gr\xf6\xdfe, \xe0 la carte', 'Größe, à la carte'],
  ['pl_PL', 'A\xf1o, m\xe1s tel\xe9fonos', 'Año, más teléfonos'],
  // Few letters, all of which the computer's language has, too.
  ['pl_PL', 'Mu\xf1oz', 'Muñoz'],
  ['pl_PL', 'las, example.com; \xbfle', 'las, example.com; żle'],
  ['cs_CZ', 'S\xec, pi\xf9 o meno', 'Sì, più o meno'],
  ['cs_CZ', 'p\xf8es t\xfdden', 'přes týden'],
  ['sk_SK', 'tv\xe5 \xe5r', 'två år'],
  ['pl_PL:ru_RU', '\xa35 or \xa310', '£5 or £10'],
  ['el_GR', 'Qual \xe9 a sua idade', 'Qual é a sua idade'],
  ['ru_RU', 'Ei enemp\xe4\xe4', 'Ei enempää'],
  ['ru_RU', 'Caf\xe9 f\xfcr Gr\xf6\xdfe \xe0 Paris', 'Café für Größe à Paris'],
  ['ja_JP', 'Gr\xf6\xdfe f\xfcr Caf\xe9s', 'Größe für Cafés'],
  ['hr_HR', 'Ne \x9eelim, Te\x9eina', 'Ne želim, Težina'],
  // A syllable that is rare, and two that are frequent.
  ['ko_KR', '\x8c\x63\xbe\xe7\xb2\xe1, \x94\xee', '똠양꿍, 뷁'],
  ['zh_CN', 'Gr\xf6\xdfe f\xfcr Caf\xe9s', 'Größe für Cafés'],
])('on a computer in %s, %j is %s', (languages, text, expected) => {
  // Emptied so that the settings of the machine running the tests don't take part; `afterEach`
  // brings them back.
  for (const name of ['LC_ALL', 'LC_CTYPE', 'LANG']) vi.stubEnv(name, '')
  vi.stubEnv('LANGUAGE', languages)
  expect(textOfBytes(latin1(text))).toBe(expected)
})
