import {
  ExternalHyperlink,
  InternalHyperlink,
  type IRunOptions,
  PageNumber,
  type ParagraphChild,
  ShadingType,
  SimpleField,
  Tab,
  TextRun,
  type UniversalMeasure,
} from 'docx'
import { sectionHref } from '../../model/headings'
import { MUTED } from '../office-look'
import { officeLine } from '../office-text'
import { byDirection } from '../text-direction'
import { wordFont } from './word-fonts'
import { halfPoints } from './word-page'

/** What a paragraph's style leaves open. Type and the room between letters are in points. */
export interface WordStyle {
  pt?: number
  font?: string
  color?: string
  bold?: boolean
  italic?: boolean
  capitals?: boolean
  spacing?: number
  /** Behind the letters. */
  fill?: string
  /** Below the line, in points. */
  lowered?: number
}

export interface StyledText extends WordStyle {
  text: string
  /** Stands there instead of a text. */
  field?: 'tab' | 'page'
  /** A web address, or a section by its number. */
  link?: { url: string } | { section: number }
}

/** `p. 4`, which leads to the section. */
export const pageOf = (section: number): StyledText => ({
  text: '  p.\u00a0',
  color: MUTED,
  pt: 8.5,
  bold: false,
  link: { section },
})

/** Goes to the next tab stop. */
export const TAB: StyledText = { text: '', field: 'tab' }

export const shade = (fill: string) => ({ type: ShadingType.CLEAR, color: 'auto', fill })

/** `toLeft`: their paragraph is read from the right. */
export function wordRuns(words: StyledText, toLeft: boolean): ParagraphChild[] {
  const { text, link, field } = words
  const options = runOptions(words)
  if (field)
    return [
      new TextRun({ ...options, children: [field === 'tab' ? new Tab() : PageNumber.CURRENT] }),
    ]
  if (link && 'section' in link) {
    const anchor = sectionHref(link.section).slice(1)
    const page = new PageOf(anchor, options)
    return [new InternalHyperlink({ anchor, children: [new TextRun({ ...options, text })] }), page]
  }
  const runs = byDirection(officeLine(text), toLeft).map(
    (piece) =>
      new TextRun({ ...options, text: piece.text, rightToLeft: piece.runsToLeft || undefined }),
  )
  return link ? [new ExternalHyperlink({ link: link.url, children: runs })] : runs
}

const runOptions = ({
  pt,
  font,
  color,
  spacing,
  fill,
  lowered,
  link,
  ...words
}: Omit<StyledText, 'text'>): IRunOptions => ({
  bold: words.bold,
  italics: words.italic,
  allCaps: words.capitals,
  font: font && wordFont(font),
  color,
  ...(pt && { size: halfPoints(pt) }),
  ...(spacing && { characterSpacing: spacing * 20 }),
  // A plain number of half points is what every Word reads.
  ...(lowered && { position: String(halfPoints(-lowered)) as UniversalMeasure }),
  ...(fill && { shading: shade(fill) }),
  ...(link && 'url' in link && { underline: {} }),
})

/** The page that a bookmark is on; Word fills it in when it opens the document. */
class PageOf extends SimpleField {
  constructor(bookmark: string, style: IRunOptions) {
    super(`PAGEREF ${bookmark}`)
    this.root.push(new TextRun({ ...style, text: '…' }))
  }
}
