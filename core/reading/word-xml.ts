import { decode } from '../base/character-references'
import { type XmlPiece, xmlAttribute } from '../base/xml'
import { xmlOfBytes } from './foreign-text'
import { DOCUMENT_LIMITS } from './limits'
import { mainPart } from './office-package'
import { fontSign, withFontSigns } from './symbol-font'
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

/** Places where a word may be parted: it would be found by nobody. */
const INVISIBLE = /[\u00ad\u200b]/g

/** Text as it stands between tags, in a font if that is known. */
export const wordText = (written: string, font = ''): string =>
  withFontSigns(decode(written), font).replace(INVISIBLE, '')

export type WordTag = Exclude<XmlPiece, { kind: 'text' }>

/** What most properties say in their one attribute. */
export const propertyValue = ({ attributes }: WordTag, name = 'val'): string =>
  xmlAttribute(attributes, name) ?? ''

/** Whether a property that is there is meant: it may say that something is not so. */
export const isOn = (value: string): boolean => !['0', 'false', 'none'].includes(value)

/** The text of an element that stands for a sign of its own; empty for all others. */
export function signOf({ kind, name, attributes }: WordTag): string {
  if (kind === 'close') return ''
  if (name === 'tab' || name === 'ptab') return '\t'
  if (name === 'br' || name === 'cr') return '\n'
  if (name === 'noBreakHyphen') return '-'
  return name === 'sym'
    ? fontSign(xmlAttribute(attributes, 'font'), xmlAttribute(attributes, 'char'))
    : ''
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

/** Tells of each piece in turn whether it belongs to something skipped, or to a text that doesn't show. */
export function wordSkipper(styles: WordStyles): (piece: XmlPiece) => boolean {
  let skipped = 0
  let isHidden = false
  /** Whether the open paragraphs and runs are hidden, each within the one before. */
  const around: boolean[] = []
  let inRun = false
  return (piece) => {
    if (piece.kind === 'text') return skipped > 0 || isHidden
    const { name, kind } = piece
    if (SKIPPED.has(name)) {
      if (kind === 'open') skipped++
      else if (kind === 'close' && skipped > 0) skipped--
      return true
    }
    if (skipped > 0) return true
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
