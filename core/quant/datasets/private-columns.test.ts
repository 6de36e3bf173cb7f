/*
 * Writes one small file per case into a temporary folder and compares the headers that
 * `privateColumnsOf` reports with those expected. Text, archives and workbooks are built in memory
 * by the helpers here; only the SPSS file is made by running R. The cases cover plain tables,
 * further sheets, nested archives and files that can't be read.
 */
import { execFileSync } from 'node:child_process'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { compound, numbers, record, short } from '../../../test/compound-file'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { xlsxOf } from '../../reading/tables/xlsx-writer'
import { writeZip } from '../../reading/zip'
import { findRscript } from '../r/rscript'
import { privateColumnsOf } from './private-columns'

/**
 * R writes to the path that follows the script on the command line, so the test must pass the file
 * last.
 */
const SPSS = `haven::write_sav(data.frame(Telefon = c("+49 30 1234567", "+49 40 7654321"), q1 = 1:2), commandArgs(TRUE)[1])`

const MAILS = 'Mail,Age\na@b.org,30\n'
const entry = (name: string, data: string | Uint8Array) => ({ name, data: Buffer.from(data) })
const ARCHIVE = writeZip([entry('mails.csv', MAILS)])
/** What a password protects unpacks to something else. */
const LOCKED = Buffer.from(ARCHIVE).map((byte, at) => (at === 40 ? byte ^ 255 : byte))

/** Sheets whose cells stand apart by `|`, and rows by a comma. */
function openDocument(...sheets: string[]): Uint8Array {
  const cell = (text: string) => `<table:table-cell><text:p>${text}</text:p></table:table-cell>`
  const rows = (sheet: string) =>
    sheet
      .split(',')
      .map((row) => `<table:table-row>${row.split('|').map(cell).join('')}</table:table-row>`)
  const content = sheets.map((sheet) => `<table:table>${rows(sheet).join('')}</table:table>`)
  // By the name `content.xml` the reader tells this from an xlsx workbook, which is a zip archive
  // too.
  return writeZip([entry('content.xml', content.join(''))])
}

/** Sheets of one column. */
function oldWorkbook(...sheets: string[][]): Uint8Array {
  const texts = sheets.flat()
  // The length counts characters but the text is written as UTF-8, so the two agree for ASCII
  // only.
  const shared = texts.flatMap((text) => [short(text.length), Buffer.from(`\0${text}`)])
  // A cell holds its row and the place of its text in the list shared by all sheets: `Mail`, first
  // on the second sheet, points to 2 after `Plan` and `Small`. Equal texts share the first place.
  const cells = (sheet: string[]) =>
    sheet.map((text, row) => record(0xfd, short(row, 0, 0), numbers(texts.indexOf(text))))
  const begin = record(0x809)
  const list = record(0xfc, numbers(texts.length, texts.length), ...shared)
  // `begin` stands once before the shared list and once more before the cells of each sheet.
  const Workbook = Buffer.concat([
    begin,
    list,
    ...sheets.flatMap((each) => [begin, ...cells(each)]),
  ])
  // The variable's name is the key that `compound` gets, so renaming it changes the file.
  return compound({ Workbook })
}

// Each case gives a title, the extension, the content and the private headers. Content of null
// asks for the SPSS file from R; headers of null mean that the file can't be read, while an empty
// list means it was read and nothing in it is private.
test.each([
  ['a list of features', 'csv', 'Feature,Effort\nDark mode,3\nExport,2\n', []],
  ['a schedule', 'csv', 'Day,Slot,Participant\nMonday,10:00,P01\nTuesday,11:00,P02\n', []],
  ['a form nobody has filled in', 'csv', 'Name,E-mail\n', []],
  ['who comes when', 'csv', 'Participant,Slot\nKim Lee,10:00\nMo Ray,11:00\n', ['Participant']],
  [
    'an Excel export',
    'xlsx',
    xlsxOf([
      ['Mail', 'Age'],
      ['a@b.org', '30'],
    ]),
    ['Mail'],
  ],
  ['an SPSS export', 'sav', null, ['Telefon']],
  ['a damaged one', 'sav', 'x', null],
  ['a list of competitors', 'csv', 'Name,Price\nAcme,3\nBolt,2\n', ['Name']],
  ['the pages of a site', 'csv', 'URL,Views\nhttps://a.org/pricing,3\nhttps://a.org/,2\n', []],
  ['what its pages hold', 'csv', 'URL,Website\n/pricing,/\n/a@b.org,/faq\n', ['URL']],
  ['an archive', 'zip', writeZip([entry('a/mails.csv', MAILS), entry('b.txt', MAILS)]), ['Mail']],
  ['an archive in another', 'zip', writeZip([entry('a.zip', ARCHIVE)]), ['Mail']],
  ['an archive without tables', 'zip', writeZip([entry('a.md', MAILS)]), []],
  ['a locked archive', 'zip', LOCKED, null],
  ['a second sheet', 'ods', openDocument('Plan|Price,Small|10', 'Mail|Age,a@b.org|30'), ['Mail']],
  [
    'a workbook from before 2007',
    'xls',
    oldWorkbook(['Plan', 'Small'], ['Mail', 'a@b.org']),
    ['Mail'],
  ],
  ['a spreadsheet of Numbers', 'numbers', writeZip([entry('Index/Tables.iwa', MAILS)]), null],
  ['a workbook with a password', 'xls', compound({ EncryptedPackage: Buffer.alloc(9) }), null],
] as const)('what is private in %s', async (_, extension, content, headers) => {
  const file = join(await temporaryFolder(), `x.${extension}`)
  // Without R on the machine this case fails rather than being skipped.
  if (content === null) execFileSync(findRscript()!, ['-e', SPSS, file])
  else await writeFile(file, content)
  const columns = await privateColumnsOf(file)
  // For an unreadable file the optional call gives undefined, which `toEqual` doesn't take for
  // null.
  expect(columns?.map(({ header }) => header) ?? null).toEqual(headers)
})
