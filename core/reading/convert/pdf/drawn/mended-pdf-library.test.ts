/*
 * Checks the changes to the PDF library by what comes out at the end: most tests build a small
 * document in memory, have it read as Markdown and compare the text. The first test instead asks
 * whether the passages to be replaced still stand in the installed worker. Where a test needs a
 * font that tells only some of its letters, a helper writes that font and the page's text
 * operators by hand, so the test decides which codes are drawn and where.
 */
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { clip, endPath, lineTo, moveTo, PDFDocument, PDFName, StandardFonts } from 'pdf-lib'
import { expect, test } from 'vitest'
import { pdfMarkdown } from '../pdf'
import { mended } from './mended-pdf-library'

test('each place that is put right in the library is found in it', async () => {
  const path = createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.worker.mjs')
  // One passage that isn't found makes the whole result null, so anything else means that each was
  // there when its turn came.
  expect(mended(await readFile(path, 'utf8'))).not.toBeNull()
  expect(mended('a later version, written anew')).toBeNull()
})

test('a line that the edge of two pages cuts comes once, though both draw it', async () => {
  const pages: [text: string, y: number][][] = [
    [
      ['They came.', 80],
      ['They saw.', 49],
    ],
    [
      ['They saw.', 749],
      ['They left.', 720],
    ],
  ]
  const pdf = await PDFDocument.create()
  for (const texts of pages) {
    const page = pdf.addPage([400, 800])
    // The path spans the heights 50 to 750, and a sign counts as shown by the height a fifth of
    // its size above its baseline: 49 + 2 = 51 is inside on the first page, 749 + 2 = 751 outside
    // on the second.
    const corners = [lineTo(350, 50), lineTo(350, 750), lineTo(50, 750)]
    page.pushOperators(moveTo(50, 50), ...corners, clip(), endPath())
    for (const [text, y] of texts) page.drawText(text, { x: 50, y, size: 10 })
  }
  const markdown = await pdfMarkdown(await pdf.save())
  expect(markdown.split(/\s*\n/)).toEqual(['They came.', 'They saw.', 'They left.'])
})

/** A page in a font whose letters have the numbers from 1 on, each as wide as high; G is a plain one. */
async function pdfInFont(letters: string, drawn: string): Promise<Uint8Array> {
  const pdf = await PDFDocument.create()
  const { context } = pdf
  const page = pdf.addPage([400, 800])
  const hex = (code: number) => code.toString(16).padStart(4, '0')
  // Codes start at 1 and take four hex digits, as Identity-H reads two bytes for each: "ผ" as the
  // first letter gives <0001> <0e1c>. Each letter must fit in one UTF-16 unit.
  const names = Array.from(
    letters,
    (letter, at) => `<${hex(at + 1)}> <${hex(letter.charCodeAt(0))}>`,
  )
  const table = context.stream(
    `begincmap 1 begincodespacerange <0000> <FFFF> endcodespacerange ${names.length} beginbfchar ${names.join(' ')} endbfchar endcmap`,
  )
  const FontDescriptor = { Type: 'FontDescriptor', FontName: 'Other', Flags: 4 }
  // Without widths the default of 1000 holds, so a letter at size 12 moves the place on by 12.
  const plain = { Type: 'Font', Subtype: 'CIDFontType2', BaseFont: 'Other', FontDescriptor }
  const font = context.register(
    context.obj({
      Type: 'Font',
      Subtype: 'Type0',
      BaseFont: 'Other',
      Encoding: 'Identity-H',
      DescendantFonts: [plain],
      ToUnicode: context.register(table),
    }),
  )
  page.node.setFontDictionary(PDFName.of('F'), font)
  const { ref } = await pdf.embedFont(StandardFonts.Helvetica)
  page.node.setFontDictionary(PDFName.of('G'), ref)
  page.node.set(PDFName.of('Contents'), context.register(context.stream(`BT /F 12 Tf ${drawn} ET`)))
  return pdf.save()
}

test('a letter that its font doesn’t tell is none of those that have its number', async () => {
  // Code 0032 is missing from the table, and as a character's number it would be "2".
  const bytes = await pdfInFont('ผว', `50 700 Td <0001${'0002'.repeat(10)}0032> Tj`)
  expect(await pdfMarkdown(bytes)).toMatch(/^ผว{10}\ufffd\n\n_Page 1 has letters that can't/)
})

test('a blank that is drawn before the words stands where it has its place', async () => {
  const at = (x: number, letters: string) => `1 0 0 1 ${x} 700 Tm <${letters}> Tj`
  // The digits fill 50 to 74 and "분" 76 to 88, so the blank at 88 belongs before "앱" at 100, not
  // in the gap of 2.
  const drawn = [at(88, '0001'), at(50, '00020003'), at(76, '0004'), at(100, '0005')]
  expect(await pdfMarkdown(await pdfInFont(' 30분앱', drawn.join(' ')))).toBe('30분 앱')
})

test('a blank of a second font stays where the size of all is told apart', async () => {
  const drawn = '/F 1 Tf 12 0 0 12 50 700 Tm <00010002> Tj /G 1 Tf ( ) Tj /F 1 Tf <00030004> Tj'
  expect(await pdfMarkdown(await pdfInFont('надо', drawn))).toBe('на до')
})

test('letters that a browser only numbered are told as such', async () => {
  const pdf = await PDFDocument.create()
  const { context } = pdf
  const page = pdf.addPage([400, 800])
  // Both names share this square, so the shapes tell nothing either.
  const drawn = context.register(context.stream('1000 0 d0 0 0 900 900 re f'))
  const names = ['g5B66', 'g751F']
  const font = context.obj({
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 1000, 1000],
    FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
    FirstChar: 1,
    LastChar: 2,
    Widths: [1000, 1000],
    Encoding: { Type: 'Encoding', Differences: [1, ...names.map((name) => PDFName.of(name))] },
    CharProcs: Object.fromEntries(names.map((name) => [name, drawn])),
    Resources: {},
  })
  page.node.setFontDictionary(PDFName.of('F'), context.register(font))
  const text = context.stream('BT /F 12 Tf 50 700 Td <01020102> Tj ET')
  page.node.set(PDFName.of('Contents'), context.register(text))
  await expect(pdfMarkdown(await pdf.save())).rejects.toThrow("don't say which letters they draw")
})
