/*
 * Gathers the texts of a PDF into one FoundTexts, each under the place where it stood. The printed
 * lines come first, page by page; then the same bytes are opened through withPdf for the
 * properties, the outline, the notes and forms, the descriptions of pictures and the attachments.
 * The helpers return nothing and only add to the shared `found`. What is inside an attachment is
 * left to the caller's `addFile`.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { withPdf } from '../convert/pdf/drawn/open-pdf'
import { pdfText } from '../convert/pdf/drawn/pdf-extractor'
import type { PdfItem } from '../convert/pdf/drawn/pdf-item'
import { checkPdfSize } from '../convert/pdf/pdf-size'
import { pageLines } from '../convert/pdf/printed-lines'
import { DESCRIPTIONS } from './attribute-texts'
import type { AddFile, FoundTexts } from './found-texts'

const PROPERTIES = 'in the properties'

/** What people write into a PDF's properties; the others name programs. */
const WRITTEN = ['Title', 'Subject', 'Keywords']
/** The same in the properties' newer form. */
const WRITTEN_ANEW = ['dc:title', 'dc:description', 'dc:subject', 'dc:rights', 'pdf:keywords']

/** The pages of a PDF, and what doesn't show on them. */
export async function addPdfTexts(
  found: FoundTexts,
  bytes: Uint8Array,
  addFile: AddFile,
): Promise<void> {
  checkPdfSize(bytes)
  // Sizes are compared before the items become lines: a `1` of size 6 after an item of size 10 is
  // below 0.8 × 10 = 8 and gets a space before it. The first item has none before it and stays as
  // it is.
  for (const [at, items] of (await pdfText(bytes)).pages.entries())
    for (const { text } of pageLines(withNotesApart(items), at))
      found.add(`on page ${at + 1}`, text)
  await withPdf(bytes, async (document) => {
    await addProperties(found, document)
    for (const entry of (await document.getOutline()) ?? []) addOutline(found, entry)
    // pdf.js counts pages from 1, while `at` above counts from 0.
    for (let page = 1; page <= document.numPages; page++) await addNotes(found, document, page)
    const attached = (await document.getAttachments()) as Record<string, Attachment> | null
    for (const { filename, content } of Object.values(attached ?? {})) {
      found.add('in the file names', filename)
      // An attachment without content still gives its name.
      if (content) await addFile(filename, content)
    }
  })
}

/** The small 1 of a footnote isn't part of the name before it. */
const withNotesApart = (items: PdfItem[]): PdfItem[] =>
  items.map((item, at) =>
    /^\d/.test(item.text) && item.size < 0.8 * (items[at - 1]?.size ?? 0)
      ? { ...item, text: ` ${item.text}` }
      : item,
  )

interface Attachment {
  filename: string
  content?: Uint8Array
}

async function addProperties(found: FoundTexts, document: PDFDocumentProxy): Promise<void> {
  const { info, metadata } = await document.getMetadata()
  const { Author, Custom, ...more } = info as Record<string, unknown>
  // A property may be missing, one value or a list: null becomes [], `a` becomes [`a`], and a list
  // stays one.
  const newer = (name: string) => [metadata?.get(name) ?? []].flat().map(String)
  // Object(undefined) is an empty object, so a PDF without properties of its own adds nothing
  // here.
  const texts = [...WRITTEN.map((name) => more[name]), ...Object.values(Object(Custom))]
  for (const text of [...texts, ...WRITTEN_ANEW.flatMap(newer)])
    if (typeof text === 'string') found.add(PROPERTIES, text)
  for (const name of [Author, ...newer('dc:creator')])
    if (typeof name === 'string') found.addAuthor(PROPERTIES, name)
}

type Outline = Awaited<ReturnType<PDFDocumentProxy['getOutline']>>[number]

function addOutline(found: FoundTexts, { title, url, items }: Outline): void {
  found.add('in the table of contents', title)
  if (url) found.add('in the links', url)
  // An entry comes before those below it, so the order is that of the printed table.
  for (const item of items) addOutline(found, item)
}

interface Described {
  alt?: string
  children?: Described[]
}

/** What is said of pictures to those who can't see them. */
function addDescriptions(found: FoundTexts, { alt = '', children = [] }: Described): void {
  found.add(DESCRIPTIONS, alt)
  for (const child of children) addDescriptions(found, child)
}

/** Comments, links and what was filled into a form. */
async function addNotes(
  found: FoundTexts,
  document: PDFDocumentProxy,
  number: number,
): Promise<void> {
  const page = await document.getPage(number)
  for (const note of await page.getAnnotations()) {
    const { titleObj, contentsObj, url, fieldValue, fieldName, alternativeText } = note
    // In pdf.js the title of a note is the name of whoever wrote it.
    if (titleObj?.str) found.addAuthor('in the comments', titleObj.str)
    found.add('in the comments', contentsObj?.str ?? '')
    found.add('in the links', url ?? '')
    // A list with several choices has an array as its value, which flat() opens; values that
    // aren't strings drop out.
    for (const text of [fieldName, alternativeText, fieldValue].flat())
      if (typeof text === 'string') found.add('in the form', text)
  }
  // A page without tags has no tree; the empty object then takes the defaults of Described.
  addDescriptions(found, ((await page.getStructTree()) ?? {}) as Described)
  page.cleanup()
}
