import { decode } from '../base/character-references'
import { type XmlPiece, xmlAttribute } from '../base/xml'
import { withoutWordBreaks, xmlOfBytes } from './foreign-text'
import { DOCUMENT_LIMITS } from './limits'
import { mainPart } from './office-package'
import { fontSign, inSignFont, withFontSigns } from './symbol-font'
import type { WordStyles } from './word-styles'
import { readZipEntry, ZipError } from './zip'

const USUAL_PART = 'word/document.xml'

/**
 * The XML of a Word file's text. `fail` makes the caller's own error from a
 * sentence for the researcher.
 */
export function wordXml(bytes: Uint8Array, fail: (message: string) => Error): string {
  const refuse = (reason: string) =>
    fail(`It is not a Word document (.docx): ${reason} Save it again as .docx.`)
  try {
    const { bytes: most } = DOCUMENT_LIMITS
    const part =
      readZipEntry(bytes, mainPart(bytes) ?? USUAL_PART, most) ??
      readZipEntry(bytes, USUAL_PART, most)
    const xml = part && xmlOfBytes(part)
    if (xml && /<(?:[\w.-]+:)?document[\s>]/.test(xml)) return xml
  } catch (problem) {
    throw problem instanceof ZipError ? refuse(problem.message) : problem
  }
  throw refuse('it has no document text.')
}

/** Text as it stands between tags, in a font of signs if its run has one. */
export const wordText = (written: string, signFont = ''): string => {
  const text = decode(written)
  return withoutWordBreaks(signFont ? inSignFont(text, signFont) : withFontSigns(text))
}

export type WordTag = Exclude<XmlPiece, { kind: 'text' }>

/** What most properties say in their one attribute. */
export const propertyValue = ({ attributes }: WordTag, name = 'val'): string =>
  xmlAttribute(attributes, name) ?? ''

/** Whether a property that is there is meant: it may say that something is not so. */
export const isOn = (value: string): boolean => !['0', 'false', 'off', 'none'].includes(value)

/** The text of an element that stands for a sign of its own; empty for all others. */
export function signOf({ kind, name, attributes }: WordTag): string {
  if (kind === 'close') return ''
  if (name === 'tab' || name === 'ptab') return '\t'
  if (name === 'br' || name === 'cr') return '\n'
  if (name === 'noBreakHyphen') return '-'
  // An emoji; how it looks in older programs stands in the part that is left out.
  if (name === 'symEx') return codePoint(xmlAttribute(attributes, 'char'))
  return name === 'sym'
    ? namedSign(xmlAttribute(attributes, 'font'), xmlAttribute(attributes, 'char'))
    : ''
}

function codePoint(place = ''): string {
  const code = Number.parseInt(place, 16)
  return code <= 0x10ffff ? String.fromCodePoint(code) : ''
}

/** Fonts that draw letters as letters have their signs at the usual places. */
function namedSign(font = '', place = ''): string {
  const code = Number.parseInt(place, 16)
  return fontSign(font, place) || (code < 0xe000 ? String.fromCharCode(code) : '')
}

/**
 * What would come out twice (the second form of a text box for older programs,
 * text moved elsewhere while changes were tracked, earlier formatting), and tab
 * stops, which have the name of the tab itself.
 */
const SKIPPED = new Set([
  'Fallback',
  'moveFrom',
  'pPrChange',
  'rPrChange',
  'tcPrChange',
  'trPrChange',
  'tabs',
])

/**
 * Tells of each piece in turn whether it belongs to something skipped, or to a text that doesn't show. What was
 * deleted while changes were tracked has more than its text: tabs, breaks, and whole rows.
 */
export function wordSkipper(styles: WordStyles): (piece: XmlPiece) => boolean {
  const isInCode = fieldCodes()
  const isInDeletedRow = deletedRows()
  let skipped = 0
  let isHidden = false
  /** Whether the open paragraphs and runs are hidden, each within the one before. */
  const around: boolean[] = []
  let inRun = false
  return (piece) => {
    if (isInDeletedRow(piece)) return true
    if (piece.kind === 'text') return skipped > 0 || isHidden || isInCode(piece)
    const { name, kind } = piece
    if (SKIPPED.has(name) || (name === 'del' && kind !== 'empty')) {
      if (kind === 'open') skipped++
      else if (kind === 'close' && skipped > 0) skipped--
      return true
    }
    if (skipped > 0) return true
    if (isInCode(piece) && signOf(piece)) return true
    if (name === 'p' || name === 'r') {
      if (kind === 'open') around.push(isHidden)
      else if (kind === 'close') isHidden = around.pop() ?? false
      inRun = name === 'r' && kind === 'open'
    } else if (name === 'pStyle' || name === 'rStyle')
      isHidden ||= styles.get(propertyValue(piece))?.isHidden ?? false
    // What a paragraph says of that is said of its mark alone.
    else if (name === 'vanish' && inRun) isHidden = isOn(propertyValue(piece))
    else return isHidden && signOf(piece) !== ''
    return false
  }
}

/**
 * A letter's `{ IF { MERGEFIELD Sex } = "f" "Ms" "Mr" }` shows what comes of it, and not the "f" that it was
 * made from. No code goes on behind its paragraph: a damaged one would hide the rest.
 */
function fieldCodes(): (piece: XmlPiece) => boolean {
  /** Of each field that is open in the paragraph, whether its code is still being read. */
  let open: boolean[] = []
  let codes = 0
  return (piece) => {
    if (piece.kind === 'text') return codes > 0
    if (piece.name === 'fldChar' && piece.kind !== 'close') {
      const type = propertyValue(piece, 'fldCharType')
      if (type !== 'begin' && open.pop()) codes--
      if (type === 'begin') codes++
      if (type !== 'end') open.push(type === 'begin')
    } else if (open.length > 0 && piece.name === 'p' && piece.kind === 'close') {
      open = []
      codes = 0
    }
    return codes > 0
  }
}

/** Tells of each piece whether it stands in a table's row that was deleted; the row's end doesn't. */
function deletedRows(): (piece: XmlPiece) => boolean {
  let isInProperties = false
  /** Open rows from the deleted one on. */
  let rows = 0
  return (piece) => {
    if (piece.kind === 'text') return rows > 0
    const { name, kind } = piece
    if (name === 'trPr') isInProperties = kind === 'open'
    else if (name === 'del' && isInProperties) rows ||= 1
    else if (name === 'tr' && rows > 0 && kind !== 'empty') rows += kind === 'open' ? 1 : -1
    return rows > 0
  }
}
