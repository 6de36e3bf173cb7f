import { basename } from 'node:path/posix'
import { decode } from '../../base/character-references'
import { ReadableError } from '../../base/errors'
import { xmlAttribute, xmlAttributes, xmlPieces } from '../../base/xml'
import { xmlOfBytes } from '../foreign-text'
import { mainPart, relationsOf } from '../office-package'
import { tabsOf } from '../tables/xlsx-reader'
import { eachZipEntry, readZipEntry, zipEntries } from '../zip'
import type { Tag } from './attribute-texts'
import type { AddFile, FoundTexts } from './found-texts'
import { addAroundCells, addCells, addUnusedStrings, onSheet } from './workbook-texts'
import { addXmlTexts } from './xml-texts'

/** Where the texts of an Office file's part stand, by the part's name; null where nobody wrote any. */
const PARTS: [RegExp, string | null][] = [
  [/^(?:META-INF\/|Configurations2\/|mimetype$|manifest\.rdf$|\[Content_Types\]\.xml$)/, null],
  [/\/(?:theme|tableStyles|fontTable|webSettings|calcChain|stylesWithEffects)\d*\.xml$/i, null],
  [/\/theme\/|^(?:word|xl)\/styles\.xml$|\.(?:css|js)$/, null],
  [/\.rels$/, 'in the links'],
  [/^docProps\/|^meta\.xml$|\.opf$/, 'in the properties'],
  [/\/header\d*\.xml$/, 'in the header'],
  [/\/footer\d*\.xml$/, 'in the footer'],
  [/\/(?:foot|end)notes\d*\.xml$/, 'in the footnotes'],
  [/comment|\/persons?\/|\/(?:people|authors)\.xml$/i, 'in the comments'],
  [/\/notesSlides\//, 'in the speaker notes'],
  [/\/(?:slideMasters|slideLayouts|notesMasters|handoutMasters)\//, 'on the slide master'],
  [/\/charts?\/|^Object /, 'in the charts'],
  [/\/diagrams\//, 'in the diagrams'],
  [/\/pivot/, 'in the pivot tables'],
  [/\/drawings\//, 'in the text boxes'],
  [/\/externalLinks\//, 'in the links'],
  [/^xl\/tables\//, 'in the headings of tables'],
  [/^xl\/workbook/, 'in the names of its parts'],
]

/** Pictures, fonts, sound and film: packed as they are, and without a text that can be read. */
const NO_TEXT =
  /\.(?:png|jpe?g|gif|tiff?|bmp|webp|emf|wmf|svm|wdp|heic|ttf|otf|odttf|fntdata|woff2?|mp[34]|m4[av]|mov|avi|wmv|wma|wav|webm)$/i

/** Whether an archive is one document, and not a folder of files that somebody packed. */
const isDocument = (names: readonly string[]): boolean =>
  names.some((name) => /^(?:\[Content_Types\]\.xml|mimetype|word\/document\.xml)$/.test(name))

const placeOfPart = (name: string): string | null =>
  (PARTS.find(([part]) => part.test(name)) ?? [null, 'in the text'])[1]

/**
 * What an Office file, an e-book or any other archive holds. `addFile` reads the files in it, such
 * as a workbook within a letter.
 */
export async function addArchiveTexts(
  found: FoundTexts,
  zip: Uint8Array,
  addFile: AddFile,
): Promise<void> {
  const names = zipEntries(zip)
  const isOne = isDocument(names)
  const places = (isOne && orNothing(() => numberedPlaces(zip))) || new Map<string, string>()
  const isWorkbook = isOne && names.some((name) => name.startsWith('xl/'))
  const cells = (isWorkbook && orNothing(() => addCells(found, zip))) || new Set<string>()
  for (const entry of eachZipEntry(zip)) {
    const { name } = entry
    if (!isOne) found.add('in the file names', basename(name))
    const place = places.get(name) ?? placeOfPart(name)
    if ((isOne && place === null) || name.endsWith('/') || NO_TEXT.test(name)) continue
    const bytes = orNothing(() => found.unpack(entry))
    if (!bytes) continue
    if (!isOne || !XML.test(name) || place === null) await addFile(basename(name), bytes)
    else if (/^xl\/sharedStrings/i.test(name)) addUnusedStrings(found, xmlOfBytes(bytes), cells)
    else if (name.startsWith('xl/worksheets/')) addAroundCells(found, xmlOfBytes(bytes), place)
    else addXmlTexts(found, xmlOfBytes(bytes), place, openDocumentPlaces())
  }
}

const XML = /\.(?:xml|rels|vml|opf|ncx|x?html?)$/i

/** A part that is damaged or too large keeps nobody from reading the others. */
function orNothing<T>(read: () => T): T | null {
  try {
    return read()
  } catch (problem) {
    if (problem instanceof ReadableError || problem instanceof RangeError) return null
    throw problem
  }
}

/** Of worksheets and slides, by their parts, whose own numbers tell nothing. */
function numberedPlaces(zip: Uint8Array): Map<string, string> {
  const main = mainPart(zip) ?? ''
  const parts = new Map(relationsOf(zip, main).map(({ id, part }) => [id, part]))
  if (main.startsWith('xl/'))
    return new Map(tabsOf(zip).flatMap((tab) => (tab.part ? [[tab.part, onSheet(tab)]] : [])))
  const bytes = main.startsWith('ppt/') && readZipEntry(zip, main)
  const slides = [...xmlPieces(bytes ? xmlOfBytes(bytes) : '')].flatMap((piece) => {
    if (piece.kind === 'text' || piece.name !== 'sldId') return []
    // It has an `id` and an `r:id`: the latter names a part.
    return [...xmlAttributes(piece.attributes)].flatMap(({ value }) => parts.get(value) ?? [])
  })
  return new Map(slides.map((part, at) => [part, `on slide ${at + 1}`]))
}

/** An OpenDocument file has all its sheets or slides in one part. */
function openDocumentPlaces(): (tag: Tag) => string | undefined {
  let isWorkbook = false
  let slides = 0
  return ({ name, attributes }) => {
    isWorkbook ||= name === 'spreadsheet'
    if (name === 'page') return `on slide ${++slides}`
    if (name !== 'table' || !isWorkbook) return undefined
    return onSheet({ name: decode(xmlAttribute(attributes, 'name') ?? ''), isHidden: false })
  }
}
