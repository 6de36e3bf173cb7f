/*
 * Builds small documents in memory, writes each to a temporary file and checks which texts
 * allTexts finds and which place it gives for them. The helpers below make the least of a Word,
 * OpenDocument, Excel or PowerPoint package that a case needs. The table of cases asks only that
 * one line is among those found, whereas the tests for PDF and for fonts and styles compare the
 * whole list, so there a surplus line fails too. The last test covers damaged and deeply nested
 * archives.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { PDFDocument, PDFName, PDFString } from 'pdf-lib'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { packed, wordFile } from '../../../test/word-file'
import { allTexts } from './all-texts'

async function textsIn(bytes: Uint8Array): Promise<string[]> {
  // The name has no extension, so the kind of document has to be told from its bytes.
  const file = join(await temporaryFolder(), 'document')
  await writeFile(file, bytes)
  return (await allTexts(file)).flatMap(({ place, lines }) =>
    lines.map((line) => `${place}: ${line}`),
  )
}

/**
 * The empty main part is there in each Word case. When the part under test is word/document.xml
 * itself, the later key replaces the empty one, which is what body relies on.
 */
const word = (name: string, xml: string) => packed({ 'word/document.xml': '', [name]: xml })
const body = (xml: string) => word('word/document.xml', `<w:document>${xml}</w:document>`)
const open = (name: string, xml: string) =>
  packed({ mimetype: 'application/vnd.oasis', [name]: xml })
/**
 * One link in a package: the main part names the id, and the target says which file that is.
 */
const to = (id: string, type: string, target: string) =>
  `<Relationship Id="${id}" Type="x/${type}" Target="${target}"/>`
/**
 * The ids cross over on purpose: “Plan” is r1 and lies in sheet2.xml, the hidden “Rosa” is r2 and
 * lies in sheet1.xml. Going by the number in the file name would give a text to the wrong sheet.
 * The parts of a case come last, so they can also replace xl/workbook.xml.
 */
const workbook = (parts: Record<string, string>) =>
  packed({
    '[Content_Types].xml': '',
    '_rels/.rels': to('r1', 'officeDocument', 'xl/workbook.xml'),
    'xl/_rels/workbook.xml.rels':
      to('r1', 'worksheet', 'worksheets/sheet2.xml') +
      to('r2', 'worksheet', 'worksheets/sheet1.xml'),
    'xl/workbook.xml':
      '<sheets><sheet name="Plan" r:id="r1"/><sheet name="Rosa" state="hidden" r:id="r2"/></sheets>',
    ...parts,
  })
/**
 * Crossed over in the same way: slide1.xml belongs to r2, which is second in the presentation, so
 * its text is expected on slide 2.
 */
const slides = {
  '[Content_Types].xml': '',
  '_rels/.rels': to('r1', 'officeDocument', 'ppt/presentation.xml'),
  'ppt/_rels/presentation.xml.rels':
    to('r1', 'slide', 'slides/slide2.xml') + to('r2', 'slide', 'slides/slide1.xml'),
  'ppt/presentation.xml': '<p:sldId id="256" r:id="r1"/><p:sldId id="257" r:id="r2"/>',
}

// Each case holds a label, the document's bytes and one line that must be found. Some names exist
// only once pieces are joined: in the case deleted in part, “Ro” stays, “se” is deleted and “ger”
// is inserted, so the deleted text has to be completed to “Rose” from the letters before it. In
// the sheet's header, the codes for position, font and size go and only “Rose” is left. For the
// folder it lay in, the expected path begins after the user's own folder.
test.each([
  ['in two pieces', body('<w:p><w:t>Ro</w:t><w:b/><w:t>se</w:t></w:p>'), 'in the text: Rose'],
  ['a header', word('word/header2.xml', '<w:p><w:t>Rose</w:t></w:p>'), 'in the header: Rose'],
  ['a footer', word('word/footer1.xml', '<w:t>Rose</w:t>'), 'in the footer: Rose'],
  ['a footnote', word('word/footnotes.xml', '<w:t>Rose</w:t>'), 'in the footnotes: Rose'],
  ['a comment', word('word/comments.xml', '<w:t>Rose</w:t>'), 'in the comments: Rose'],
  [
    'its author',
    word('word/comments.xml', '<w:comment w:author="Rose"/>'),
    'in the comments: author: Rose',
  ],
  ['a title', word('docProps/core.xml', '<dc:title>Rose</dc:title>'), 'in the properties: Rose'],
  [
    'a link',
    word(
      'word/_rels/document.xml.rels',
      '<Relationship Target="mailto:rose@a.b" TargetMode="External"/>',
    ),
    'in the links: mailto:rose@a.b',
  ],
  [
    'a field',
    body('<w:p><w:instrText> HYPERLINK "Rose"</w:instrText><w:t>x</w:t></w:p>'),
    'in the links: "Rose"',
  ],
  [
    'a picture’s description',
    body('<wp:docPr name="Picture 1" descr="Rose"/>'),
    'in the descriptions of pictures: Rose',
  ],
  [
    'deleted in part',
    body(
      '<w:p><w:t>Met Ro</w:t><w:del><w:delText>se</w:delText></w:del><w:ins><w:t>ger</w:t></w:ins><w:t> and</w:t></w:p>',
    ),
    'in the deleted text: Rose',
  ],
  [
    'a letter in a letter',
    packed({ 'word/document.xml': '', 'word/embeddings/a.docx': wordFile('Rose') }),
    'in the text of a.docx: Rose',
  ],
  ['a packed folder', packed({ 'notes/a.md': 'Rose' }), 'in the text of a.md: Rose'],
  ['a file in it', packed({ 'notes/rose.png': '' }), 'in the file names: rose.png'],
  [
    'a hidden sheet',
    workbook({
      'xl/worksheets/sheet1.xml':
        '<worksheet><sheetData><row><c t="inlineStr"><is><t>Rose</t></is></c></row></sheetData></worksheet>',
    }),
    'on the hidden sheet “Rosa”: Rose',
  ],
  ['a sheet’s name', workbook({}), 'in the names of its sheets: Rosa'],
  [
    'a sheet’s header',
    workbook({
      'xl/worksheets/sheet2.xml':
        '<worksheet><sheetData/><oddHeader>&amp;L&amp;"Georgia"&amp;12Rose</oddHeader></worksheet>',
    }),
    'in the header: Rose',
  ],
  [
    'an emptied cell',
    workbook({ 'xl/sharedStrings.xml': '<si><t>Rose</t></si>' }),
    'in the cells: Rose',
  ],
  [
    'a pivot table',
    workbook({ 'xl/pivotCache/a1.xml': '<s v="Rose"/>' }),
    'in the pivot tables: Rose',
  ],
  [
    'a filter that was left on',
    workbook({ 'xl/worksheets/sheet2.xml': '<autoFilter><filter val="Rose"/></autoFilter>' }),
    'on the sheet “Plan”: Rose',
  ],
  [
    'the folder it lay in',
    workbook({ 'xl/workbook.xml': '<absPath url="C:\\Users\\Ann\\Calls\\Rose\\"/>' }),
    'in the links: \\Calls\\Rose\\',
  ],
  ['a chart', workbook({ 'xl/charts/chart1.xml': '<c:v>Rose</c:v>' }), 'in the charts: Rose'],
  [
    'a slide',
    packed({ ...slides, 'ppt/slides/slide1.xml': '<a:t>Rose</a:t>' }),
    'on slide 2: Rose',
  ],
  [
    'its notes',
    packed({ ...slides, 'ppt/notesSlides/a.xml': '<a:t>Rose</a:t>' }),
    'in the speaker notes: Rose',
  ],
  [
    'an OpenDocument header',
    open('styles.xml', '<style:header><text:p>Rose</text:p></style:header>'),
    'in the header: Rose',
  ],
  [
    'an OpenDocument comment',
    open(
      'content.xml',
      '<text:p>a<office:annotation><text:p>Rose</text:p></office:annotation>b</text:p>',
    ),
    'in the comments: Rose',
  ],
  [
    'an OpenDocument sheet',
    open(
      'content.xml',
      '<office:spreadsheet><table:table table:name="A"><text:p>Rose</text:p></table:table></office:spreadsheet>',
    ),
    'on the sheet “A”: Rose',
  ],
  [
    'RTF',
    Buffer.from("{\\rtf1{\\fonttbl{\\f0 Georgia;}}{\\header J\\'e1n}Ro{\\b se}\\par}"),
    'in the text: Rose',
  ],
  [
    'a web page in a message',
    Buffer.from('MIME-Version: 1.0\nContent-Type: text/html\n\n<p>Jos&eacute;</p>'),
    'in the text: José',
  ],
  [
    'a message',
    Buffer.from('Subject: =?utf-8?B?Sm9zw6k=?=\nMIME-Version: 1.0\n\nx'),
    'in the subject: José',
  ],
  [
    'what is attached to it',
    Buffer.from(
      `MIME-Version: 1.0\nContent-Type: multipart/mixed; boundary="b"\n\n--b\nContent-Type: x/y; name=a.docx\nContent-Transfer-Encoding: base64\n\n${Buffer.from(wordFile('Rose')).toString('base64')}\n--b--`,
    ),
    'in the text of a.docx: Rose',
  ],
])('%s is found', async (_, bytes, text) => expect(await textsIn(bytes)).toContain(text))

test('a PDF says more than its pages', async () => {
  const pdf = await PDFDocument.create()
  pdf.setTitle('Rose, 3 May')
  pdf.setAuthor('Ann Lee')
  // The producer is the program that wrote the file, so it is missing from the list expected
  // below.
  pdf.setProducer('Georgia')
  const note = {
    Type: 'Annot',
    Subtype: 'Text',
    Rect: [0, 0, 9, 9],
    Contents: PDFString.of('Will'),
  }
  const page = pdf.addPage()
  page.node.addAnnot(pdf.context.register(pdf.context.obj(note)))
  // A figure in the structure tree, whose Alt text describes it. K is the number of the marked
  // content on the page that Pg points to.
  const picture = { S: 'Figure', Alt: PDFString.of('Joy'), Pg: page.ref, K: 0 }
  const figure = pdf.context.register(pdf.context.obj(picture))
  // The way back from the page to the figure: the page's StructParents, 0, is the key here, and
  // the array after it is indexed by the number of the marked content.
  const parents = { Nums: [0, [figure]] }
  const tree = { Type: 'StructTreeRoot', K: figure, ParentTree: parents }
  pdf.catalog.set(PDFName.of('StructTreeRoot'), pdf.context.obj(tree))
  page.node.set(PDFName.of('StructParents'), pdf.context.obj(0))
  await pdf.attach(wordFile('Grace'), 'a.docx')
  const texts = await textsIn(await pdf.save())
  // The page itself has no text, so all of this comes from around it. The attachment counts twice,
  // by its name and by what it holds.
  expect(texts).toEqual([
    'in the properties: Rose, 3 May',
    'in the properties: author: Ann Lee',
    'in the comments: Will',
    'in the descriptions of pictures: Joy',
    'in the file names: a.docx',
    'in the text of a.docx: Grace',
  ])
})

test('nobody is called as a font or style is, nor as a program', async () => {
  // Georgia is a font and could be a person. Here it stands only for fonts, styles, a theme, an
  // alignment and a program, so nothing at all may be found.
  const styled = packed({
    'word/document.xml':
      '<w:p><w:pStyle w:val="Georgia"/><w:rFonts w:ascii="Georgia"/><wp:align>Georgia</wp:align></w:p>',
    'word/styles.xml': '<w:style><w:name w:val="Georgia"/></w:style>',
    'word/theme/theme1.xml': '<a:theme name="Georgia"><a:latin typeface="Georgia"/></a:theme>',
    'docProps/app.xml':
      '<Application>Georgia</Application><TitlesOfParts><vt:lpstr>Georgia</vt:lpstr></TitlesOfParts>',
  })
  expect(await textsIn(styled)).toEqual([])
  // The field's instruction, PAGE, is left out, but its result is text that a reader sees and
  // stays.
  const numbered = '{\\rtf1{\\field{\\*\\fldinst PAGE }{\\fldrslt 2}}}'
  expect(await textsIn(Buffer.from(numbered))).toEqual(['in the text: 2'])
  // Hides the helper of the same name within this test, so the package is put together with
  // packed.
  const open = '<style:style style:name="Georgia"/><style:font-face style:name="Georgia"/>'
  expect(await textsIn(packed({ mimetype: '', 'styles.xml': open }))).toEqual([])
})

test('what can be read of a damaged file is, and an archive may hold itself', async () => {
  const files = { 'a.docx': 'PK', 'b.txt': 'Grace '.repeat(99), 'c.txt': 'Rose' }
  const damaged = Buffer.from(packed(files))
  // The first “b.txt” in the bytes stands in that entry's own header, ahead of its content.
  // Turning over a byte three places after the name harms this entry alone, and c.txt behind it
  // must still be read.
  damaged[damaged.indexOf('b.txt') + 8]! ^= 255
  expect(await textsIn(damaged)).toContain('in the text of c.txt: Rose')
  let deep = packed({ 'a.txt': 'Rose' })
  // Ends with nine archives called a.zip, one within the other, inside the outermost one.
  for (let n = 0; n < 9; n++) deep = packed({ 'a.zip': deep })
  // Reading goes five archives down and still names the sixth, but doesn't open it: the last line
  // found is that name, so the depth is bounded.
  const within = ' of a.zip'.repeat(5)
  expect((await textsIn(deep)).at(-1)).toBe(`in the file names${within}: a.zip`)
})
