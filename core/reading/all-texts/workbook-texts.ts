import { decode, escapeHtml } from '../../base/character-references'
import { DATASET_LIMITS } from '../limits'
import { allSheets, asExcelShows, type Worksheet } from '../tables/xlsx-reader'
import { FoundTexts } from './found-texts'
import { addXmlTexts } from './xml-texts'

export const onSheet = ({ name, isHidden }: Pick<Worksheet, 'name' | 'isHidden'>): string =>
  `on the ${isHidden ? 'hidden ' : ''}sheet “${name}”`

/** The rows of all sheets, with numbers and days as people read them. Gives the cells' lines. */
export function addCells(found: FoundTexts, zip: Uint8Array): Set<string> {
  const lines = new Set<string>()
  for (const sheet of allSheets(zip, DATASET_LIMITS))
    for (const row of sheet.rows) {
      const cells = row.filter((cell) => cell !== '')
      for (const cell of cells) for (const line of cell.split(/[\r\n]+/)) lines.add(line.trim())
      found.add(onSheet(sheet), cells.join(' | '))
    }
  return lines
}

/** The workbook's list of texts, for what no cell shows: somebody has emptied it. */
export function addUnusedStrings(found: FoundTexts, xml: string, cells: ReadonlySet<string>): void {
  const strings = new FoundTexts()
  addXmlTexts(strings, xml, '')
  for (const { lines } of strings.list())
    for (const line of lines)
      if (!cells.has(asExcelShows(line).trim())) found.add('in the cells', line)
}

/** A formula that compares with a text. */
const FORMULA = /<(?:\w+:)?f\b[^>]*>([^<]*(?:"|&quot;)[^<]*)</g

const HEADER = /(?<=<(?:\w+:)?(?:odd|even|first)(?:Header|Footer)\b[^>]*>)[^<]+/g

/** A header has its font, size and colour right before its words: `&"Georgia,Bold"&12Rose`. */
export const headerWords = (header: string): string =>
  header.replace(/&(?:"[^"]*"|K[\dA-F]{6}|\d+|[A-Z])/g, ' ')

/** What a sheet holds beside its cells' values: its header, hints, links, and texts in formulas. */
export function addAroundCells(found: FoundTexts, xml: string, place: string): void {
  const begin = xml.search(/<(?:\w+:)?sheetData\b/)
  const end = xml.lastIndexOf('</', xml.lastIndexOf('sheetData>'))
  const cells = begin < 0 || end < begin ? '' : xml.slice(begin, end)
  const formulas = [...cells.matchAll(FORMULA)].map(([, formula]) => `<f>${formula}</f>`)
  const around = xml
    .replace(cells, () => formulas.join(''))
    .replace(HEADER, (header) => escapeHtml(headerWords(decode(header))))
  addXmlTexts(found, around, place)
}
