/*
 * Checks tables on their way in and out: CSV text to rows, rows to Markdown, and workbooks to rows
 * and back. Workbook cases pack a few XML parts into an archive in memory, often without the parts
 * that a full workbook has, so the reader's fallbacks are exercised as well. Most expectations are
 * spelled out; others come from splitting the input plainly or from writing a table and reading it
 * back. The tests share constants and builders but no changing state.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import { shortTexts } from '../../../test/short-texts'
import { readZipEntry, writeZip } from '../zip'
import { parseCsv } from './csv'
import { tableMarkdown } from './markdown-table'
import { tableOf } from './table-file'
import { xlsxRows } from './xlsx-reader'
import { xlsxOf } from './xlsx-writer'

// A blank line between others is a row with one empty cell, while a lone `""` at the end adds no
// row. A quote opens a cell only as its very first character: with a blank before it, the quotes
// of `"a"` stay in the text.
test.each([
  [
    'a;b;c\n1,5;2;3',
    [
      ['a', 'b', 'c'],
      ['1,5', '2', '3'],
    ],
  ],
  [
    'a,b;c\n1,2',
    [
      ['a', 'b;c'],
      ['1', '2'],
    ],
  ],
  [
    'a\tb\r\n1\t2\r\n',
    [
      ['a', 'b'],
      ['1', '2'],
    ],
  ],
  [
    '\ufeffa,b\r1,2\r',
    [
      ['a', 'b'],
      ['1', '2'],
    ],
  ],
  ['a\n\nb\n""', [['a'], [''], ['b']]],
  [
    'a,b\n1,',
    [
      ['a', 'b'],
      ['1', ''],
    ],
  ],
  ['"a, ""b"" c" d,"e\nf",5" pipe', [['a, "b" c d', 'e\nf', '5" pipe']]],
  [' "a" ,"  b  "', [['"a"', 'b']]],
  [
    'a,"never closed\n1,2\n',
    [
      ['a', '"never closed'],
      ['1', '2'],
    ],
  ],
  ['', []],
])('the CSV %j', (text, rows) => {
  expect(parseCsv(text)).toEqual(rows)
})

test('a quote that nobody closes takes in no other respondent', async () => {
  const rows = [
    'ID\tWhy?',
    '1\t"Too slow, he said',
    '2\tIt is "fine"',
    '3\t"Bad',
    '4\t5" wide',
    '5\t',
  ]
  // Plain splitting by line and tab is the expected result here, so an unclosed quote has to stay
  // an ordinary character of its own cell instead of running on into the rows below.
  expect(parseCsv(rows.join('\n'))).toEqual(rows.map((row) => row.split('\t')))
  // Each text repeats a piece full of quotes 300,000 times. Looking for a closing quote through
  // the rest of the text from each one would take quadratic time and exceed the limit.
  for (const text of ['"a\n', '"""a\n', '"a\t""\n', '"a\r', '"a" b\n', '"" '])
    expect(await cpuTime(() => parseCsv(text.repeat(300_000)))).toBeLessThan(LONG_MS)
})

test('whatever is quoted as it should be comes back', () => {
  for (const cell of shortTexts(['"', 'a', ',', '\n', ' '], 6)) {
    const text = `"${cell.replaceAll('"', '""')}"`
    // The cell stands once at the end of a line and once at the start of one, there with a blank
    // after its closing quote. Naming the comma keeps the guessing of delimiters out of this test.
    const rows = parseCsv(`x,${text}\n${text} ,y`, ',')
    if (rows.join('|') !== `x,${cell.trim()}|${cell.trim()},y`) expect.fail(JSON.stringify(text))
  }
})

/**
 * More commas than semicolons, but all of the commas are inside quotes.
 */
const CHANNELS = '"ID";"How often, if ever, do you use chat, mail or phone?";"Why?"'

test.each([
  [CHANNELS, 3],
  [`${CHANNELS}\n"1";"never\n, or; rarely";"a ""b"", c"\n`, 3],
  ['ID;How often, if ever, do you call?;Why?\n1;daily;it is quick\n', 3],
  ['ID\tYes; or, no\r\n\r\n1\tno\r\n', 2],
  ['5" pipe,a;b;c\n6" pipe,d\n', 2],
  ['a;b;c\n1\n', 3],
  ['sep=;\r\na,b,c;d\r\n1,2,3;4\r\n', 2],
  ['"sep=|"\na|b|c,d', 3],
  ['ID|Price|Why?\n1|3,50|near, cheap\n2|4|\n', 3],
  ['Which?;Why?\nchat|mail;quick\nmail|chat;sure\n', 2],
  ['Which?\nchat|mail\nmail|chat|phone\n', 1],
  ['Which?\nchat|mail\nmail|chat\n', 1],
])('the delimiter of %j', (text, width) => {
  // A `sep=` line is taken off first, so the row measured is the one below it: `a,b,c;d` has 2
  // cells by semicolon, where a comma would give 3.
  expect(parseCsv(text)[0]).toHaveLength(width)
})

test('answers below a single header stay whole', () => {
  const text = 'Why?\nClean, quiet\nLate, dear, loud\nIt is near\n'
  // The answers hold one, two and no commas, and the header none, so a comma doesn't divide them.
  expect(parseCsv(text)).toEqual(
    text
      .trim()
      .split('\n')
      .map((line) => [line]),
  )
})

test('a title above a table doesn’t tell what stands between its cells', () => {
  const rows = parseCsv('Visitors, spring 2026\nAge;Price;Why?\n30;3,50;near\n41;4;cheap, good\n')
  // By comma this row would be `30;3` and `50;near`.
  expect(rows[2]).toEqual(['30', '3,50', 'near'])
})

test('a caller who knows the delimiter gets every line', () => {
  // With a delimiter given, a `sep=` line isn't looked for and stays as a row.
  expect(parseCsv('sep=;\na;b,c', ',')).toEqual([['sep=;'], ['a;b', 'c']])
})

test('tables in older encodings keep their letters', () => {
  expect(tableOf('a.csv', Buffer.from('Größe;Straße', 'latin1'))).toEqual([['Größe', 'Straße']])
  expect(tableOf('a.txt', Buffer.from('\ufeffGröße\t1', 'utf16le'))).toEqual([['Größe', '1']])
  // Without a byte order mark, the encoding has to be told from the bytes alone.
  expect(tableOf('a.txt', Buffer.from('Größe\t1', 'utf16le'))).toEqual([['Größe', '1']])
})

test('a table in Markdown', () => {
  // The longest row, here the last, sets the width, so even the header is padded. Blanks around a
  // line break shrink to one with it.
  expect(tableMarkdown([['a', 'b|c'], ['1'], ['2 \n 3', '4', '5']])).toBe(
    '| a | b\\|c |  |\n| --- | --- | --- |\n| 1 |  |  |\n| 2 3 | 4 | 5 |\n',
  )
  expect(tableMarkdown([])).toBe('')
})

const workbook = (parts: Record<string, string>) =>
  writeZip(Object.entries(parts).map(([name, xml]) => ({ name, data: Buffer.from(xml) })))

/**
 * Has no workbook part that lists tabs, so the reader falls back to the sheet files by name.
 */
const sheet = (rows: string) =>
  workbook({ 'xl/worksheets/sheet1.xml': `<worksheet><sheetData>${rows}</sheetData></worksheet>` })

test('cells stand in their columns, whatever their kind', () => {
  const xml = `
    <row r="1"><c r="A1"><v>45000.5</v></c><c r='D1' t='b'><v>1</v></c></row>
    <row r="5"/>
    <row><c t="inlineStr"><is><r><t>a &amp; </t></r><r><t xml:space="preserve"> b</t></r></is></c>
      <c r="C6" t="str"><f>IF(A1>2,"x","y")</f><v> x&#10;</v></c><c><v></v></c></row>`
  // The row number 5 is not used: that row simply comes second. A cell without a reference follows
  // the one before it, so the last cell lands in column D, behind C6.
  expect(xlsxRows(sheet(xml))).toEqual([['45000.5', '', '', '1'], [], ['a &  b', '', 'x', '']])
})

test('characters that XML can’t hold are read as people see them, once', () => {
  const parts = {
    'xl/sharedStrings.xml':
      '<sst><si><t>a_x000D_\nb</t></si><si><r><t>_x005F_x000D_</t></r></si></sst>',
    'xl/worksheets/sheet1.xml':
      '<worksheet><row><c t="s"><v>0</v></c><c t="s"><v>1</v></c><c t="str"><v>c_x0009_d</v></c><c t="inlineStr"><is><t>_x00e9_x0_x0000_</t></is></c></row></worksheet>',
  }
  // `_x005F_` gives an underscore, and the search goes on behind it, so the `_x000D_` that results
  // is not read a second time. `_x0000_` vanishes.
  expect(xlsxRows(workbook(parts))).toEqual([['a\r\nb', '_x000D_', 'c\td', 'éx0']])
  const texts = shortTexts(['_', 'x0041', 'x005F', '_x000d_'], 5)
  expect(xlsxRows(xlsxOf([texts]))).toEqual([texts])
})

/**
 * A cell's `s` counts the entries of `cellXfs` from 0. Counting the one in `cellStyleXfs` as well
 * would shift every style by one. The quoted "days" must not make format 165 a date because of its
 * letters.
 */
const STYLES = `<styleSheet>
  <numFmts><numFmt numFmtId="164" formatCode="[$-409]dd/mm/yyyy\\ h:mm;@"/><numFmt numFmtId="165" formatCode='0.0" days"'/><numFmt numFmtId="166" formatCode="00000"/></numFmts>
  <cellStyleXfs><xf numFmtId="14"/></cellStyleXfs>
  <cellXfs><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="164"/><xf numFmtId="165"><alignment/></xf><xf numFmtId="20"/><xf numFmtId="46"/><xf numFmtId="9"/><xf numFmtId="166"/></cellXfs>
</styleSheet>`

// 45296 less the 25,569 days up to 1970 leaves 19,727, which is 2024-01-05. The fraction .52 is
// 44,928 seconds, or 12:28:48. 1E+300 lies beyond the last day and falls back to a plain number;
// the whole number of 16 digits is not rounded to 15.
test.each([
  ['<c s="0"><v>45296</v></c>', '45296'],
  ['<c s="1"><v>45296</v></c>', '2024-01-05'],
  ['<c s="2"><v>45296.520000000004</v></c>', '2024-01-05 12:28:48'],
  ['<c s="3"><v>2</v></c>', '2'],
  ['<c s="4" t="n"><v>0.75</v></c>', '18:00:00'],
  ['<c s="5"><v>1.5</v></c>', '36:00:00'],
  ['<c s="6"><v>7.0000000000000007E-2</v></c>', '7%'],
  ['<c s="6" t="str"><v>half</v></c>', 'half'],
  ['<c s="7"><v>1067</v></c>', '01067'],
  ['<c s="1"/>', ''],
  ['<c s="1"><v>1E+300</v></c>', '1e+300'],
  ['<c s="1" t="str"><v>soon</v></c>', 'soon'],
  ['<c><v>4.2000000000000002</v></c>', '4.2'],
  ['<c><v>1234567.8999999999</v></c>', '1234567.9'],
  ['<c><v>1.5E-3</v></c>', '0.0015'],
  ['<c><v>1234567890123456</v></c>', '1234567890123456'],
])('a workbook shows the cell %s', (cell, text) => {
  const parts = {
    'xl/styles.xml': STYLES,
    'xl/worksheets/sheet1.xml': `<worksheet><row>${cell}</row></worksheet>`,
  }
  expect(xlsxRows(workbook(parts))).toEqual([[text]])
})

test('some workbooks count their days from 1904', () => {
  const parts = {
    'xl/workbook.xml': '<workbook><workbookPr date1904="1"/></workbook>',
    'xl/styles.xml': STYLES,
    'xl/worksheets/sheet1.xml': '<worksheet><row><c s="1"><v>41331</v></c></row></worksheet>',
  }
  // 41331 - 24,107 is 17,224 days after the start of 1970. Counted from 1900, the date would be
  // four years and a day earlier.
  expect(xlsxRows(workbook(parts))).toEqual([['2017-02-27']])
})

test('made-up cells far to the right are refused before they fill the memory', () => {
  // XFD is index 16,383, the last column allowed.
  expect(xlsxRows(sheet('<row><c r="XFD1"><v>1</v></c></row>'))[0]).toHaveLength(16_384)
  expect(() => xlsxRows(sheet('<row><c r="ZZZZZZ1"><v>1</v></c></row>'))).toThrow(
    'It is not a readable Excel workbook: a row has more than 16,384 columns.',
  )
  // J is the tenth column, so each row counts as 10 cells although it holds one: 100 rows make
  // exactly 1000, which passes, while a limit of 999 fails.
  const wide = sheet('<row><c r="J1"/></row>'.repeat(100))
  expect(xlsxRows(wide, { bytes: 10_000, cells: 1000 })).toHaveLength(100)
  expect(() => xlsxRows(wide, { bytes: 10_000, cells: 999 })).toThrow(RangeError)
  expect(() => xlsxRows(wide, { bytes: 1000, cells: 1000 })).toThrow(RangeError)
})

test('the first tab that shows is found through the workbook, with or without prefixes', () => {
  const parts = {
    'xl/workbook.xml':
      '<x:workbook><x:sheets><x:sheet name="Names" state="veryHidden" r:id="rId1"/><x:sheet name="First" sheetId="7" r:id="rId2"/><x:sheet name="Second" r:id="rId1"/></x:sheets></x:workbook>',
    'xl/_rels/workbook.xml.rels':
      '<Relationships><Relationship Id="rId1" Target="worksheets/sheet1.xml"/><Relationship Target="/xl/other/first.xml" Id="rId2"/></Relationships>',
    'xl/sharedStrings.xml':
      '<x:sst><x:si/><x:si><x:r><x:t>東</x:t></x:r><x:r><x:t>京</x:t></x:r><x:rPh><x:t>トウキョウ</x:t></x:rPh></x:si></x:sst>',
    'xl/worksheets/sheet1.xml': '<worksheet><row><c><v>wrong</v></c></row></worksheet>',
    'xl/other/first.xml':
      '<x:worksheet><x:row><x:c t="s"><x:v>1</x:v></x:c><x:c r="B1" t="s"><x:v>9</x:v></x:c></x:row></x:worksheet>',
  }
  // The empty `si` still takes index 0, so index 1 is the second text, without its reading aid.
  // Index 9 doesn't exist and gives an empty cell. The hidden tab is passed over although it comes
  // first.
  expect(xlsxRows(workbook(parts))).toEqual([['東京', '']])
})

test('a workbook may lie at the top of its archive', () => {
  const parts = {
    '_rels/.rels':
      '<Relationships><Relationship Id="a" Type="x/officeDocument" Target="workbook.xml"/></Relationships>',
    'workbook.xml': '<workbook><sheets><sheet name="Tab" r:id="b"/></sheets></workbook>',
    '_rels/workbook.xml.rels':
      '<Relationships><Relationship Id="b" Type="x/worksheet" Target="tabs/1.xml"/><Relationship Id="c" Type="x/sharedStrings" Target="./strings.xml"/></Relationships>',
    'strings.xml': '<sst><si><t>Hello</t></si></sst>',
    'tabs/1.xml': '<worksheet><row><c t="s"><v>0</v></c></row></worksheet>',
  }
  // Nothing lies under `xl/`, so each part has to be found through the relationships.
  expect(xlsxRows(workbook(parts))).toEqual([['Hello']])
})

test('what is no workbook is refused with its reason', () => {
  // The extension alone makes this a workbook; in the last case below, the ZIP bytes do so despite
  // `.csv`.
  expect(() => tableOf('a.xlsx', Buffer.from('a,b'))).toThrow(
    'It is not a readable Excel workbook: This is not a ZIP archive.',
  )
  expect(() => tableOf('a.xlsx', Buffer.from('d0cf11e0a1b11ae1', 'hex'))).toThrow(
    'It is protected by a password, or of an older kind: save it as .xlsx without a password.',
  )
  expect(() => tableOf('a.csv', workbook({ 'word/document.xml': '' }))).toThrow(
    'It is not an Excel workbook: it has no worksheet.',
  )
})

test('a written workbook reads back; only exact numbers below the header become numbers', () => {
  const rows = [
    ['2024', 'Answer'],
    ['12', '007'],
    ['-0.50', '1234567890123456'],
    ['1e-7', '1,5'],
    ['NA', '<b> & "q"\u0001'],
  ]
  const zip = xlsxOf(rows)
  const xml = Buffer.from(readZipEntry(zip, 'xl/worksheets/sheet1.xml')!).toString()
  // Only these three become numbers: 2024 stands in the header, 007 would lose its zeros, 16
  // digits are more than a workbook keeps exactly, and `1,5` has a comma.
  expect(xml.match(/<c r="\w+"><v>[^<]*/g)).toEqual([
    '<c r="A2"><v>12',
    '<c r="A3"><v>-0.5',
    '<c r="A4"><v>1e-7',
  ])
  expect(xml).toContain(
    '<c r="A1" s="1" t="inlineStr"><is><t xml:space="preserve">2024</t></is></c>',
  )
  // The way back is not exact: `-0.50` loses its last zero, `NA` comes back empty and the control
  // character is gone.
  expect(xlsxRows(zip)).toEqual([
    ['2024', 'Answer'],
    ['12', '007'],
    ['-0.5', '1234567890123456'],
    ['1e-7', '1,5'],
    ['', '<b> & "q"'],
  ])
})

// The third name is made of the title's first 31 characters, with a blank for the slash and
// without the leading apostrophe, which leaves 30.
test.each([
  ['History', 'Sheet1'],
  ['[*]', 'Sheet1'],
  ["'Q1/Q2' results of the whole long year", "Q1 Q2' results of the whole lo"],
])('the sheet name for %s', (title, name) => {
  const xml = Buffer.from(readZipEntry(xlsxOf([['a']], title), 'xl/workbook.xml')!).toString()
  expect(xml).toContain(`<sheet name="${name}"`)
})
