import { xmlPieces } from '../base/xml'
import { xmlOfBytes } from './foreign-text'
import { mainPart, relationsOf } from './office-package'
import { isOn, propertyValue } from './word-xml'
import { readZipEntry, ZipError } from './zip'

interface WordStyle {
  /** As the file names it: `heading 1` in Word of every language, whose ids differ. */
  name: string
  /** Its text doesn't show, as that around a form copied from a web page. */
  isHidden: boolean
  /** As that of a footnote's mark, which may stand in the text as an ordinary figure. */
  isRaised: boolean
  /** Where its text stands in the outline, from 0; 9 for text that has no place there. */
  outline: number
  /** Of its lists, from 0; null where it makes none. */
  level: number | null
  /** Of its font, in half points; 0 where the file doesn't say. */
  size: number
}

export const NO_OUTLINE = 9

/** Names in each language, and ids of English, German, French, Italian, Dutch, Spanish and Swedish Word. */
export const HEADING_STYLE = /^(?:heading|berschrift|titre|titolo|kop|encabezado|rubrik)\s*(\d)$/i

/** By their ids. The empty one is that of paragraphs which name none. */
export type WordStyles = ReadonlyMap<string, WordStyle>

/** A Word file's styles. One whose styles can't be read has none. */
export function wordStyles(bytes: Uint8Array): WordStyles {
  const written = new Map<string, { name: string; basedOn: string } & Partial<WordStyle>>()
  // What holds for all stands before them.
  written.set('', { name: '', basedOn: '' })
  let id = ''
  let usual = ''
  for (const piece of xmlPieces(stylesXml(bytes))) {
    if (piece.kind === 'text' || piece.kind === 'close') continue
    const value = propertyValue(piece)
    if (piece.name === 'style') {
      id = propertyValue(piece, 'styleId')
      written.set(id, { name: '', basedOn: '' })
      const isUsual = isOn(propertyValue(piece, 'default') || '0')
      if (isUsual && propertyValue(piece, 'type') === 'paragraph') usual = id
    }
    const style = written.get(id)
    if (!style) continue
    if (piece.name === 'name') style.name = value
    else if (piece.name === 'basedOn') style.basedOn = value
    else if (piece.name === 'vanish') style.isHidden = isOn(value)
    else if (piece.name === 'vertAlign') style.isRaised = value === 'superscript'
    else if (piece.name === 'sz') style.size = Number(value) || 0
    else if (piece.name === 'outlineLvl') style.outline = Number(value)
    else if (piece.name === 'ilvl') style.level = Number(value) || 0
    else if (piece.name === 'numId') style.level = value === '0' ? null : (style.level ?? 0)
  }
  /** A damaged file's styles may build on each other. */
  const said = <Value>(
    id: string,
    of: (style: Partial<WordStyle>) => Value | undefined,
    left = written.size,
  ): Value | undefined => {
    const style = written.get(id)
    if (!style) return undefined
    const own = of(style)
    return own === undefined && id && left > 0 ? said(style.basedOn, of, left - 1) : own
  }
  const styles = new Map(
    [...written].map(([id, { name }]): [string, WordStyle] => [
      id,
      {
        name,
        isHidden: said(id, ({ isHidden }) => isHidden) ?? false,
        isRaised: said(id, ({ isRaised }) => isRaised) ?? false,
        outline: said(id, ({ outline }) => outline) ?? NO_OUTLINE,
        level: said(id, ({ level }) => level) ?? null,
        size: said(id, ({ size }) => size) ?? 0,
      },
    ]),
  )
  return styles.set('', styles.get(usual)!)
}

function stylesXml(bytes: Uint8Array): string {
  try {
    const part = relationsOf(bytes, mainPart(bytes)).find(({ type }) => type === 'styles')?.part
    const xml = readZipEntry(bytes, part ?? 'word/styles.xml')
    return xml ? xmlOfBytes(xml) : ''
  } catch (problem) {
    if (problem instanceof ZipError) return ''
    throw problem
  }
}
