/*
 * Holds the helpers for names, sizes, times, character references and XML to fixed results, mostly
 * at their edges: input that is empty, malformed or just beside a limit.
 */
import { expect, test } from 'vitest'
import { decode } from './character-references'
import { commandLabel, extensionOf, formatBytes, freeName, searchKey, slugify } from './text'
import { clock, isDay, parseTime } from './time'
import { xmlAttribute, xmlPieces } from './xml'

test.each([
  ['Café Déjà-vu', 'cafe-deja-vu'],
  ['日本語', ''],
  ['--a  b--', 'a-b'],
])('the slug of %s is "%s"', (name, slug) => {
  expect(slugify(name)).toBe(slug)
})

test.each([
  ['İptal düğmesi', 'iptal düğme'],
  ['Ein Cafe\u0301', 'Café'],
  ['ISINMA', 'ısınma'],
])('“%s” is found by “%s”', (text, typed) => {
  // Both sides go through `searchKey`: `ISINMA` and `ısınma` both become `isinma`.
  expect(searchKey(text)).toContain(searchKey(typed))
})

test('a taken name gets the next free number, whatever its letter case', () => {
  expect(freeName('talk', ['Talk', 'talk-2'])).toBe('talk-3')
  // The extension counts in the comparison, and the number goes before it.
  expect(freeName('talk', ['talk.md'], '.md')).toBe('talk-2.md')
})

test('sizes, labels, extensions, times and days', () => {
  // 9960 is 9.96 KB, still below 10, so it keeps a decimal and rounds to `10.0`; 10,000 has none.
  expect([999, 1000, 9960, 10_000, 1_234_567_890].map(formatBytes)).toEqual([
    '999 B',
    '1.0 KB',
    '10.0 KB',
    '10 KB',
    '1.2 GB',
  ])
  expect(commandLabel('rSessionRun')).toBe('R session run')
  expect(['a/b.MP4', '.hidden', 'a.b/c', 'Frau K..docx'].map(extensionOf)).toEqual([
    '.mp4',
    '',
    '',
    '.docx',
  ])
  expect(
    ['12:34.5', '1:2:3', '90:00', '１：０５．５', '1.5:2', '', '1:2:3:4'].map(parseTime),
  ).toEqual([754.5, 3723, 5400, 65.5, null, null, null])
  // Parts of a second are cut off, not rounded: 59.9 doesn't become `1:00`.
  expect([59.9, 3723].map(clock)).toEqual(['0:59', '1:02:03'])
  expect(['2026-02-28', '2026-02-30', '2026-2-3', 20260228].map(isDay)).toEqual([
    true,
    false,
    false,
    false,
  ])
})

test('character references are replaced once, unknown ones stay', () => {
  // `&amp;lt;` stops at `&lt;`, as a result isn't read again. The last number is one past the end
  // of Unicode.
  expect(decode('&amp;lt; &#xe9;&#233; &NBSP;&bogus; &#x110000;')).toBe(
    '&lt; éé  &bogus; &#x110000;',
  )
})

test('XML is read in order, without prefixes, whatever stands in it', () => {
  const xml = '<?xml?><w:p a:id="1>2"><!-- <w:t>no</w:t> --><w:t/>a&amp;b<![CDATA[<c>]]></w:p><'
  const pieces = [...xmlPieces(xml)]
  // The declaration and the comment give no piece, text keeps its references undecoded, and the
  // lone `<` at the end opens a tag without a name.
  expect(
    pieces.map((piece) => (piece.kind === 'text' ? piece.text : `${piece.kind} ${piece.name}`)),
  ).toEqual(['open p', 'empty t', 'a&amp;b', '<c>', 'close p', 'open '])
  expect(pieces[0]?.kind === 'open' && xmlAttribute(pieces[0].attributes, 'id')).toBe('1>2')
})
