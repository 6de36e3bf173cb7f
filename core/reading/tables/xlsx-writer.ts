/*
 * Turns rows of text into the bytes of an xlsx workbook, which is a zip of small XML parts. Each
 * row goes through `rowXml` to `cellXml`, which leaves a cell out or writes it as text or as a
 * number. `xlsxOf` sets the sheet beside the parts that describe it and hands them all to
 * `writeZip`. The parts refer to each other by path, relation id and style index, so a change to
 * one of these has to be made on both sides.
 */
import { escapeHtml } from '../../base/character-references'
import { writeZip } from '../zip'
import type { Rows } from './csv'

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
const SPREADSHEET = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'
const RELATIONS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const CONTENT = 'application/vnd.openxmlformats'

/** Excel refuses a file that holds a character XML doesn't allow, and reads `_x0041_` as an A. */
const escapeXml = (text: string): string =>
  escapeHtml(
    text
      .replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '')
      .replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_'),
  )

/**
 * Counts from 0 and has no digit for zero, hence the `rest - 1`: 25 is Z, 26 has a rest of 1 and
 * becomes AA, 701 becomes ZZ.
 */
function columnLetters(column: number): string {
  const rest = Math.floor(column / 26)
  return (rest > 0 ? columnLetters(rest - 1) : '') + String.fromCharCode(65 + (column % 26))
}

/** The number a text stands for, or null when Excel would show it as another text. */
function exactNumber(text: string): number | null {
  // Leading zeros and a plus sign don't match, so a code such as 007 stays text.
  const [, mantissa] = /^-?((?:0|[1-9]\d*)(?:\.\d+)?)(?:[eE][+-]?\d+)?$/.exec(text) ?? []
  // Excel keeps 15 significant digits, so a longer number stays text. Zeros in front don't count:
  // 0.00123 has three digits.
  if (!mantissa || mantissa.replace('.', '').replace(/^0+/, '').length > 15) return null
  const value = Number(text)
  // 1e999 matches the pattern but overflows to Infinity, which no cell can hold.
  return Number.isFinite(value) ? value : null
}

/**
 * An index into `cellXfs` of `STYLES`, counted from 0: the second entry there takes the bold font.
 */
const HEADER_STYLE = ' s="1"'

function cellXml(text: string, row: number, column: number): string {
  // A cell left out moves no other, as each carries its own reference. In the first row, NA stays
  // as a title.
  if (text === '' || (row > 0 && text === 'NA')) return ''
  const reference = `${columnLetters(column)}${row + 1}`
  const number = row > 0 ? exactNumber(text) : null
  return number === null
    ? `<c r="${reference}"${row === 0 ? HEADER_STYLE : ''} t="inlineStr"><is><t xml:space="preserve">${escapeXml(text)}</t></is></c>`
    : `<c r="${reference}"><v>${number}</v></c>`
}

const rowXml = (cells: string[], row: number): string =>
  `<row r="${row + 1}">${cells.map((text, column) => cellXml(text, row, column)).join('')}</row>`

/** A name that Excel accepts for a sheet. */
function sheetName(title: string): string {
  // Quotes go after the cut, since cutting at 31 characters can leave one at the end, where Excel
  // refuses it.
  const name = title
    .replace(/[\\/?*[\]:]/g, ' ')
    .trim()
    .slice(0, 31)
    .replace(/^'+|'+$/g, '')
    .trim()
  // Excel keeps the name History for itself, in any case of letters.
  return name && name.toLowerCase() !== 'history' ? name : 'Sheet1'
}

const STYLES = [
  '<fonts count="2"><font><sz val="11"/><name val="Calibri"/></font>',
  '<font><b/><sz val="11"/><name val="Calibri"/></font></fonts>',
  '<fills count="2"><fill><patternFill patternType="none"/></fill>',
  '<fill><patternFill patternType="gray125"/></fill></fills>',
  '<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>',
  '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>',
  '<cellXfs count="2"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>',
  '<xf numFmtId="0" fontId="1" fillId="0" borderId="0" xfId="0" applyFont="1"/></cellXfs>',
].join('')

/**
 * Ids follow the order of the arguments: the worksheet has to come first to be the `rId1` that the
 * workbook names.
 */
const relations = (...targets: [type: string, target: string][]): string =>
  `<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(
      ([type, target], index) =>
        `<Relationship Id="rId${index + 1}" Type="${RELATIONS}/${type}" Target="${target}"/>`,
    )
    .join('')}</Relationships>`

const contentType = (part: string, type: string): string =>
  `<Override PartName="/xl/${part}.xml" ContentType="${CONTENT}-officedocument.spreadsheetml.${type}+xml"/>`

/** A workbook of one sheet with a bold first row; numbers become numbers. */
export function xlsxOf(rows: Rows, sheet = 'Sheet1'): Uint8Array {
  const parts: [name: string, xml: string][] = [
    [
      '[Content_Types].xml',
      `<Types xmlns="${PACKAGE}/content-types">` +
        `<Default Extension="rels" ContentType="${CONTENT}-package.relationships+xml"/>` +
        '<Default Extension="xml" ContentType="application/xml"/>' +
        contentType('workbook', 'sheet.main') +
        contentType('worksheets/sheet1', 'worksheet') +
        contentType('styles', 'styles') +
        '</Types>',
    ],
    ['_rels/.rels', relations(['officeDocument', 'xl/workbook.xml'])],
    [
      'xl/workbook.xml',
      `<workbook xmlns="${SPREADSHEET}" xmlns:r="${RELATIONS}"><sheets>` +
        `<sheet name="${escapeXml(sheetName(sheet))}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    ],
    [
      'xl/_rels/workbook.xml.rels',
      relations(['worksheet', 'worksheets/sheet1.xml'], ['styles', 'styles.xml']),
    ],
    ['xl/styles.xml', `<styleSheet xmlns="${SPREADSHEET}">${STYLES}</styleSheet>`],
    [
      'xl/worksheets/sheet1.xml',
      `<worksheet xmlns="${SPREADSHEET}"><sheetData>${rows.map(rowXml).join('')}</sheetData></worksheet>`,
    ],
  ]
  // `Buffer.from` writes UTF-8, as the declaration says.
  return writeZip(parts.map(([name, xml]) => ({ name, data: Buffer.from(DECLARATION + xml) })))
}
