/*
 * Builds whole Word files from small report models and checks the XML inside them. unpacked fills
 * in a model around the given sections, writes the document and returns each archive entry as text
 * by its name; values then picks out what a pattern captures. The sample parts hold awkward input
 * on purpose, such as characters that XML forbids, too many columns and text from right to left.
 * Most checks read word/document.xml, and some compare it with the settings, the footer or the
 * relationships.
 */
import { expect, test } from 'vitest'
import { readZipEntry, zipEntries } from '../../../reading/zip'
import { BUILT_IN_BRAND } from '../../model/default-brand'
import type { QuotePart, ReportModel, ReportPart } from '../../model/report-model'
import { reportDocx } from './report-docx'

const text = (markdown: string): ReportPart => ({ kind: 'text', markdown })
const quote: QuotePart = {
  kind: 'quote',
  quote: 'לא הבנתי SSO.\u000b',
  text: '',
  who: 'S01',
  at: '3:05',
  note: 'note-a',
}
/**
 * With repeats set and no severity, neither headline nor badge is written, which tests a box with
 * little in it.
 */
const finding: ReportPart = {
  kind: 'finding',
  headline: 'Fees & more',
  count: '6/9 sessions',
  n: 6,
  of: 9,
  who: [],
  exceptions: [],
  support: [],
  severity: null,
  repeats: true,
}
/**
 * More than the 63 columns that a table may have in Word, so the cut is put to the test.
 */
const cells = Array.from({ length: 70 }, (_, column) => `Column ${column}`)
const table: ReportPart = {
  kind: 'output',
  id: 'qr-a',
  output: 'table',
  title: 'Tasks',
  caption: null,
  n: null,
  base: null,
  note: null,
  table: { columns: cells, rows: [cells], more: 0, formats: {} },
}

async function unpacked(...sections: ReportPart[][]): Promise<Map<string, string>> {
  const model: ReportModel = {
    title: 'Fees & <more>\ud800',
    subtitle: '',
    form: 'document',
    date: null,
    brand: null,
    language: 'en',
    study: 'Fees',
    sessions: 3,
    sections,
    leftOut: new Map([[0, [{ ...quote, quote: 'No room on its slide' }]]]),
    problems: [],
    warnings: [],
    questionsLeftOut: [],
    look: { ...BUILT_IN_BRAND, footer: 'Internal' },
    logo: null,
  }
  // clips is declared further down, which works because this line runs only when a test calls it.
  const file = await reportDocx(model, null, { clips, visuals: new Map() })
  return new Map(
    zipEntries(file).map((name) => [name, Buffer.from(readZipEntry(file, name)!).toString()]),
  )
}
const upright = { type: 'png', data: Buffer.from('frame'), width: 9, height: 16 } as const
/**
 * The key must equal the n of a quote's clip. The data is null, as it is for any Word file.
 */
const clips = new Map([[1, { data: null, picture: upright }]])
const values = (xml: string, form: RegExp) => [...xml.matchAll(form)].map(([, value]) => value!)

test('a phone’s picture stands beside the words', async () => {
  const clip = {
    note: 'note-a',
    media: '',
    kind: 'video',
    start: 1,
    end: 2,
    at: 1.5,
    n: 1,
  } as const
  const document = (await unpacked([{ ...quote, clip }])).get('word/document.xml')!
  // The first table row is the quote's box, so finding both the picture and the speaker in it
  // proves that they share a row.
  const [row] = values(document, /<w:tr>(.*?)<\/w:tr>/g)
  expect(row).toContain('<pic:pic')
  expect(row).toContain('S01')
})

test('a document holds nothing that Word would repair', async () => {
  // Each part brings a risk: a table row with a cell too few, a headline with an ampersand, an
  // action without text, an address that can't be parsed and an unclosed code fence.
  const files = await unpacked(
    [text('## A\n\n| a | b |\n|---|---|\n| 1 |'), finding, quote, table],
    [{ kind: 'action', markdown: '' }, text('[x](https://a.b/?c=1&d=2) [y](https://[) ```'), table],
  )
  const document = files.get('word/document.xml')!
  expect(document).toContain('No room on its slide')
  expect(files.get('word/settings.xml')).not.toMatch(/updateFields(?! w:val="false")/)
  // Finds control characters, the replacement character, and an ampersand that doesn't begin an
  // entity.
  expect(document).not.toMatch(/[\u0000-\u0008\u000b\ufffd]|&(?!\w+;|#)/)
  // Every cell ends with a paragraph, and all of a row's cells fill its table.
  expect(document).not.toMatch(/<w:tc>(?:<w:tcPr>(?:(?!<\/w:tcPr>).)*<\/w:tcPr>)?<\/w:tc>/)
  for (const rows of values(document, /<w:tbl>(.*?)<\/w:tbl>/g)) {
    // The grid says how many columns a table has, and each row must have as many cells, including
    // the short row of the Markdown table.
    const columns = values(rows, /<w:gridCol w:w="(\d+)"/g).length
    expect(columns).toBeLessThan(64)
    for (const row of values(rows, /<w:tr>(.*?)<\/w:tr>/g))
      expect(row.match(/<w:tc>/g)).toHaveLength(columns)
  }
  const marks = values(document, /<w:bookmarkStart[^>]* w:id="(\d+)"/g)
  // Two sections give two bookmarks, and their ids must differ.
  expect(new Set(marks).size).toBe(2)
  const links = values(document, /<w:hyperlink[^>]* r:id="([^"]+)"/g)
  // Only the address that parses becomes a link; the relationships must then hold its id, or Word
  // couldn't follow it.
  expect(links).toHaveLength(1)
  expect(files.get('word/_rels/document.xml.rels')).toContain(`Id="${links[0]}"`)
})

test('links name their section’s page, and each list counts from 1', async () => {
  const files = await unpacked(
    [text('- **Fees** [A title](#section-2)\n\n1. One\n2. Two\n\nAnd:\n\n1. One\n\n- Point')],
    [quote],
  )
  const document = files.get('word/document.xml')!
  // The link to a section becomes a field for its page, and the bookmark that it names must exist.
  // Its own text, “A title”, is not written.
  expect(document).toContain('w:instr="PAGEREF section-2"')
  expect(document).toContain('w:name="section-2"')
  expect(files.get('word/settings.xml')).toContain('<w:updateFields/>')
  expect(document).not.toContain('A title')
  const lists = values(document, /<w:numId w:val="(\d+)"/g)
  // Four items in the order One, Two, One, Point: the first two share a numbering, the second list
  // has a new one so that it starts again at 1, and the bullets have a third.
  expect(lists).toHaveLength(4)
  expect(lists[0]).toBe(lists[1])
  expect(new Set(lists).size).toBe(3)
  expect(files.get('word/footer1.xml')).toContain('Internal')
  // Hebrew begins at the right, with the English in it turned round.
  expect(document).toMatch(
    /<w:bidi\/>.*<w:rtl\/>.*לא הבנתי .*(?<!<w:rtl\/><\/w:rPr>)<w:t[^>]*>SSO</,
  )
  // In a table it stands below its column's name, which Word calls its right.
  const cells = (await unpacked([text('| Country |\n|---|\n| ישראל |')])).get('word/document.xml')!
  expect(cells).toMatch(/<w:bidi\/>(?:(?!<w:p>).)*<w:jc w:val="right"\/>(?:(?!<w:p>).)*ישראל/)
})

test('a table that a deck goes on with from slide to slide is one, under one heading', async () => {
  // Makes one slide of a longer table, where first is the number of its first row out of 9.
  const slide = (first: number, ...rows: string[][]): ReportPart[] => [
    text(`## Appendix: Tasks (from ${first})`),
    {
      ...table,
      table: {
        columns: ['Task'],
        rows,
        more: 0,
        formats: {},
        goesOn: { first, all: 9, title: 'Tasks' },
      },
    } as ReportPart,
  ]
  // The slides hold rows 3 to 4 and row 5, so the joined table should say 3–5.
  const files = await unpacked(slide(3, ['Pay'], ['Find']), slide(5, ['Return']), [text('End')])
  const document = files.get('word/document.xml')!
  expect(document.match(/Appendix: Tasks[^<]*/g)).toEqual(['Appendix: Tasks'])
  expect(document.match(/<w:tbl>/g)).toHaveLength(1)
  expect(document).toContain('Rows 3–5 of 9')
  // Joining the tables must not remove a section: the closing text is the third, and links to it
  // count on that number.
  expect(document).toContain('w:name="section-3"')
})
