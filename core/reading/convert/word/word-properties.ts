import { signFontOf } from '../../symbol-font'
import { NO_OUTLINE, type WordStyles } from '../../word-styles'
import { isOn, propertyValue, type WordTag } from '../../word-xml'

export interface WordRun {
  text: string
  bold: boolean
  italic: boolean
  /** In half points; 0 when the run doesn't say. */
  size: number
}

interface Format extends Omit<WordRun, 'text'> {
  isRaised: boolean
  /** How far it stands above the line, in half points: some programs raise text so. */
  above: number
  /** Empty for a font that draws what its letters say. */
  signFont: string
}

export interface WordParagraph {
  /** Its id and its name: either may tell what it is. */
  style: string[]
  /** Of a list item, from 0; null outside lists. */
  level: number | null
  /** Its list's signs were taken from it. */
  isUnlisted?: boolean
  /** Its place in the outline, from 0, as a heading has it whatever its style is called. */
  outline: number
  /** Of runs that say none. */
  size: number
  runs: WordRun[]
  /** In the next one: a large first letter stands in a frame, and a deleted break in the file. */
  goesOn?: 'letter' | 'text'
}

export const PLAIN_FORMAT: Format = {
  bold: false,
  italic: false,
  size: 0,
  isRaised: false,
  above: 0,
  signFont: '',
}

/** What a run looks like with one more of its properties; null for a property that changes nothing here. */
export function formatWith(format: Format, property: WordTag, styles: WordStyles): Format | null {
  const { name } = property
  const value = propertyValue(property)
  if (name === 'b') return { ...format, bold: isOn(value) }
  if (name === 'i') return { ...format, italic: isOn(value) }
  if (name === 'sz') return { ...format, size: Number(value) || 0 }
  if (name === 'position') return { ...format, above: Number(value) || 0 }
  if (name === 'vertAlign') return { ...format, isRaised: value === 'superscript' }
  if (name === 'rStyle') return { ...format, isRaised: styles.get(value)?.isRaised ?? false }
  return name === 'rFonts'
    ? { ...format, signFont: signFontOf(propertyValue(property, 'ascii')) }
    : null
}

/** Adds what one of its properties says of a paragraph. */
export function readParagraphProperty(
  paragraph: WordParagraph,
  property: WordTag,
  styles: WordStyles,
): void {
  const { name } = property
  const value = propertyValue(property)
  if (name === 'pStyle') {
    const style = styles.get(value)
    paragraph.style = [value, style?.name ?? '']
    paragraph.outline = style?.outline ?? NO_OUTLINE
    paragraph.size = style?.size ?? paragraph.size
    // Some programs write the list before the style.
    paragraph.level ??= style?.level ?? null
  } else if (name === 'framePr') {
    if (propertyValue(property, 'dropCap')) paragraph.goesOn = 'letter'
  } else if (name === 'numPr') paragraph.level ??= 0
  else if (name === 'ilvl') paragraph.level = Number(value) || 0
  else if (name === 'numId') paragraph.isUnlisted = value === '0'
  else if (name === 'outlineLvl') paragraph.outline = Number(value)
}
