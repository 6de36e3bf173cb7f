import { decode } from '../../base/character-references'
import { ReadableError } from '../../base/errors'
import { xmlAttribute, xmlPieces } from '../../base/xml'
import { xmlOfBytes } from '../foreign-text'
import { checkLimit, DATASET_LIMITS, type Limits } from '../limits'
import { mainPart, relationsOf } from '../office-package'
import { readZipEntry, ZipError, zipEntries } from '../zip'
import type { Rows } from './csv'
import {
  type CellStyles,
  cellStylesOf,
  codeText,
  dayText,
  percentText,
  plainNumber,
} from './excel-numbers'

/** A workbook that can't be read; the message is a sentence that callers build on. */
export class TableFormatError extends ReadableError {}

/** The format's own limit. A made-up reference beyond it would fill the memory with empty cells. */
const MOST_COLUMNS = 16_384

/** From 0: `A` is 0, `AA` is 26. */
function columnIndex(letters: string): number {
  let number = 0
  for (let at = 0; at < letters.length; at++) number = number * 26 + letters.charCodeAt(at) - 64
  return number - 1
}

const entryText = (zip: Uint8Array, name: string, most?: number): string | null => {
  const bytes = readZipEntry(zip, name, most)
  return bytes && xmlOfBytes(bytes)
}

const USUAL_WORKBOOK = 'xl/workbook.xml'
const USUAL_STRINGS = 'xl/sharedStrings.xml'
const USUAL_STYLES = 'xl/styles.xml'

export interface Worksheet {
  name: string
  isHidden: boolean
  /** The part that holds it. */
  part: string | undefined
}

/** The workbook's tabs in their order, hidden ones too. */
export function tabsOf(zip: Uint8Array): Worksheet[] {
  const workbook = mainPart(zip) ?? USUAL_WORKBOOK
  const parts = new Map(relationsOf(zip, workbook).map(({ id, part }) => [id, part]))
  return [...xmlPieces(entryText(zip, workbook) ?? '')].flatMap((piece) => {
    if (piece.kind === 'text' || piece.kind === 'close' || piece.name !== 'sheet') return []
    const value = (name: string) => xmlAttribute(piece.attributes, name) ?? ''
    const isHidden = /hidden/i.test(value('state'))
    return [{ name: textOf(value('name')), isHidden, part: parts.get(value('id')) }]
  })
}

/** What a workbook's cells refer to. */
interface Workbook {
  strings: readonly string[]
  styles: CellStyles
  /** Where its dates begin. */
  firstYear: 1900 | 1904
}

function workbookOf(zip: Uint8Array, { bytes }: Limits): Workbook {
  const workbook = mainPart(zip) ?? USUAL_WORKBOOK
  const relations = relationsOf(zip, workbook)
  const textOf = (kind: string, usual: string) =>
    entryText(zip, relations.find(({ type }) => type === kind)?.part ?? usual, bytes) ?? ''
  const isFrom1904 = /\bdate1904\s*=\s*["'](?:1|true)["']/.test(entryText(zip, workbook) ?? '')
  return {
    strings: sharedStrings(textOf('sharedStrings', USUAL_STRINGS)),
    styles: cellStylesOf(textOf('styles', USUAL_STYLES)),
    firstYear: isFrom1904 ? 1904 : 1900,
  }
}

/** How both a workbook with a password and one from before 2007 begin. */
const LOCKED_OR_OLD = [0xd0, 0xcf, 0x11, 0xe0]

interface Sheet {
  /** Every cell as text. */
  rows: Rows
  /** Columns with decimals that the workbook holds as numbers: nobody typed those dots. */
  decimals: ReadonlySet<number>
}

/** What one sees on opening the workbook: a hidden sheet may hold names and numbers of its own. */
const firstShown = (tabs: readonly Worksheet[]): Worksheet | undefined =>
  tabs.find(({ isHidden }) => !isHidden) ?? tabs[0]

/** The rows of the workbook's first worksheet. */
export const xlsxRows = (bytes: Uint8Array, limits?: Limits): Rows => openSheet(bytes, limits).rows

/** The workbook's first worksheet. */
export function openSheet(bytes: Uint8Array, limits: Limits = DATASET_LIMITS): Sheet {
  if (LOCKED_OR_OLD.every((byte, at) => bytes[at] === byte))
    throw new TableFormatError(
      'It is protected by a password, or of an older kind: save it as .xlsx without a password.',
    )
  let sheet: string | null
  let workbook: Workbook
  try {
    const name = firstShown(tabsOf(bytes))?.part ?? lowestSheet(bytes)
    sheet = name ? entryText(bytes, name, limits.bytes) : null
    workbook = workbookOf(bytes, limits)
  } catch (problem) {
    if (!(problem instanceof ZipError)) throw problem
    throw new TableFormatError(`It is not a readable Excel workbook: ${problem.message}`)
  }
  if (sheet === null)
    throw new TableFormatError('It is not an Excel workbook: it has no worksheet.')
  return sheetRows(sheet, workbook, limits.cells)
}

/** The rows of every worksheet, in the order of their tabs. */
export function* allSheets(
  bytes: Uint8Array,
  limits: Limits,
): Generator<Worksheet & { rows: Rows }> {
  const workbook = workbookOf(bytes, limits)
  for (const tab of tabsOf(bytes)) {
    const sheet = tab.part && entryText(bytes, tab.part, limits.bytes)
    if (sheet) yield { ...tab, rows: sheetRows(sheet, workbook, limits.cells).rows }
  }
}

/** The beginning of a cell's value. */
const VALUE = /<(?:[\w.-]+:)?[vt](?:\s[^>]*)?>[^<]/

export type FurtherSheets = 'shown' | 'hidden'

/** Whether worksheets but the one that is read hold something; what can't be read may. */
export function furtherSheets(
  zip: Uint8Array,
  { bytes }: Limits = DATASET_LIMITS,
): FurtherSheets | undefined {
  try {
    const tabs = tabsOf(zip)
    const read = firstShown(tabs)
    const others = tabs.filter(
      (tab) => tab !== read && tab.part && VALUE.test(entryText(zip, tab.part, bytes) ?? ''),
    )
    if (others.length === 0) return undefined
    return others.every(({ isHidden }) => isHidden) ? 'hidden' : 'shown'
  } catch {
    return 'shown'
  }
}

const lowestSheet = (bytes: Uint8Array): string | undefined =>
  zipEntries(bytes)
    .filter((name) => /^xl\/worksheets\/sheet\d+\.xml$/.test(name))
    .sort()[0]

/** What XML can't hold as it is, and an underscore where a text has such a form of its own. */
const ESCAPED = /_x([\da-f]{4})_/gi

/** A cell's text as people see it: a line break of Excel's is `_x000D_` and a line feed. */
export const asExcelShows = (text: string): string =>
  text.replace(ESCAPED, (_, code) =>
    code === '0000' ? '' : String.fromCharCode(Number.parseInt(code, 16)),
  )

const textOf = (xml: string): string => asExcelShows(decode(xml))

/** The text of every `t` element, without the reading aids that stand above Japanese text. */
const textRuns = (xml: string): string => textsOf(xml, 't', '')[0]!

const sharedStrings = (xml: string): string[] => textsOf(xml, 't', 'si').slice(0, -1)

/** The joined texts of `element`: one for each `group`, and one for what follows the last. */
function textsOf(xml: string, element: string, group: string): string[] {
  const texts: string[] = []
  let text = ''
  let inText = false
  let inReading = false
  for (const piece of xmlPieces(xml)) {
    if (piece.kind === 'text') {
      if (inText && !inReading) text += piece.text
    } else if (piece.name === element) inText = piece.kind === 'open'
    else if (piece.name === 'rPh') inReading = piece.kind === 'open'
    else if (piece.name === group && piece.kind !== 'open') {
      texts.push(textOf(text))
      text = ''
    }
  }
  texts.push(textOf(text))
  return texts
}

/**
 * A sheet can hold millions of cells. Only its rows and cells are looked for,
 * and each cell is cut out whole: an object or a text for every tag would take
 * longer than everything else together.
 */
function sheetRows(xml: string, workbook: Workbook, mostCells: number): Sheet {
  const prefix = /<([\w.-]+:)?worksheet[\s>]/.exec(xml)?.[1] ?? ''
  const rowTag = `<${prefix}row`
  const cellTag = `<${prefix}c`
  const cellEnd = `</${prefix}c>`
  const isTag = (tag: string, at: number) =>
    xml.startsWith(tag, at) && ' />\t\r\n'.includes(xml[at + tag.length]!)
  const rows: Rows = []
  const decimals = new Set<number>()
  let row: string[] = []
  let cells = 0
  for (let at = xml.indexOf('<'); at >= 0; at = xml.indexOf('<', at + 1)) {
    if (isTag(rowTag, at)) {
      row = []
      rows.push(row)
    } else if (isTag(cellTag, at)) {
      const tagEnd = endOf(xml, '>', at)
      const attributes = usualForm(xml.slice(at + cellTag.length, tagEnd))
      const isEmpty = attributes.endsWith('/')
      at = isEmpty ? tagEnd : endOf(xml, cellEnd, tagEnd)
      const value = isEmpty ? '' : cellText(attributes, xml.slice(tagEnd + 1, at), workbook)
      const column = columnOf(attributes) ?? row.length
      if (column >= MOST_COLUMNS)
        throw new TableFormatError(
          'It is not a readable Excel workbook: a row has more than 16,384 columns.',
        )
      cells += Math.max(1, column + 1 - row.length)
      // A file of a few KB can have a cell in the last column of every row.
      checkLimit(cells, mostCells)
      while (row.length < column) row.push('')
      row[column] = value.trim()
      if (isNumber(attributes) && value.includes('.')) decimals.add(column)
    }
  }
  return { rows, decimals }
}

function endOf(text: string, mark: string, from: number): number {
  const at = text.indexOf(mark, from)
  return at < 0 ? text.length : at
}

function cellText(attributes: string, inside: string, workbook: Workbook): string {
  const type = attributeStart(attributes, 't')
  if (attributes.startsWith('inlineStr', type))
    return plainText(inside, '<is><t', '</t></is>') ?? textRuns(inside)
  const written = plainText(inside, '<v', '</v>') ?? textsOf(inside, 'v', '')[0]!
  if (attributes.startsWith('s"', type)) return workbook.strings[Number(written)] ?? ''
  return isNumber(attributes) ? numberText(written, attributes, workbook) : written
}

function isNumber(attributes: string): boolean {
  const type = attributeStart(attributes, 't')
  return type < 0 || attributes.startsWith('n"', type)
}

function numberText(written: string, attributes: string, workbook: Workbook): string {
  const style = attributeStart(attributes, 's')
  const format = style < 0 ? null : workbook.styles[Number.parseInt(attributes.slice(style), 10)]
  if (!format || !written.trim()) return plainNumber(written)
  if (format === 'percent') return percentText(written)
  if (typeof format === 'object') return codeText(written, format.digits)
  return dayText(Number(written), format, workbook.firstYear) ?? plainNumber(written)
}

/** The text between two marks, or null when there is anything else. */
function plainText(inside: string, open: string, close: string): string | null {
  if (!inside.startsWith(open)) return null
  const start = endOf(inside, '>', open.length) + 1
  const end = inside.length - close.length
  return endOf(inside, '<', start) === end && inside.endsWith(close)
    ? textOf(inside.slice(start, end))
    : null
}

function columnOf(attributes: string): number | null {
  const start = attributeStart(attributes, 'r')
  let end = start
  while (start >= 0 && attributes.charCodeAt(end) >= 65 && attributes.charCodeAt(end) <= 90) end++
  return end > start ? columnIndex(attributes.slice(start, end)) : null
}

/** Where the value of a one-letter attribute begins, or -1. */
function attributeStart(attributes: string, name: 'r' | 's' | 't'): number {
  const at = attributes.indexOf(` ${name}="`)
  return at < 0 ? -1 : at + 4
}

/** Attributes with one blank before each, no blank around "=" and double quotes. */
const usualForm = (attributes: string): string =>
  /['\t\r\n]| =|= /.test(attributes)
    ? attributes.replace(/\s+/g, ' ').replace(/ ?= ?/g, '=').replaceAll("'", '"')
    : attributes
