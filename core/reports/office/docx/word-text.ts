import {
  AlignmentType,
  BorderStyle,
  ExternalHyperlink,
  type IBorderOptions,
  ImageRun,
  InternalHyperlink,
  type IRunOptions,
  LineRuleType,
  PageNumber,
  Paragraph,
  type ParagraphChild,
  ShadingType,
  SimpleField,
  Tab,
  TabStopType,
  TextRun,
} from 'docx'
import type { InlineRun } from '../../../records/model/inline-runs'
import { sectionHref, sectionOfHref } from '../../model/headings'
import { MONO, MUTED } from '../office-look'
import { contain, type OfficeImage } from '../office-media'
import { clean, oneLine, webAddress } from '../office-text'
import { byDirection, runsToLeft } from '../text-direction'
import type { WordLook } from './word-look'
import { halfPoints, pixels, TEXT_W, twips } from './word-page'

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
}

export interface Words extends WordStyle {
  text: string
  /** Stands there instead of a text. */
  field?: 'tab' | 'page'
  /** A web address, or a section by its number. */
  link?: { url: string } | { section: number }
}

/** How lists count, and how deep they go. */
export const NUMBERS = 'numbers'
export const BULLETS = 'bullets'
export const LIST_LEVELS = 4

/** Goes to the next tab stop. */
export const TAB: Words = { text: '', field: 'tab' }

/** Room above and below and the height of lines are in twentieths of a point, 240 being a line. */
export interface ParagraphLayout {
  style?: 'Title' | 'Heading1' | 'Heading2' | 'Heading3'
  before?: number
  after?: number
  line?: number
  /** Lines are as high as `line` says, whatever stands in them. */
  exact?: boolean
  keepNext?: boolean
  align?: 'start' | 'center' | 'end'
  /** The side it stands on; otherwise its own words tell. */
  fromRight?: boolean
  /** In inches. */
  indent?: number
  /** What comes before the first tab hangs out of the indent. */
  hanging?: boolean
  /** A tab stop at the end of the line. */
  endTab?: boolean
  top?: IBorderOptions
  bottom?: IBorderOptions
  /** Between paragraphs with the same lines. */
  between?: IBorderOptions
  /** Where the words begin. */
  side?: IBorderOptions
  fill?: string
  /** An item of a list, `list` being the number it is counted in; without one it has a bullet. */
  item?: { level: number; list?: number }
}

/** `width` in eighths of a point, `space` to the text in points. */
export const line = (color: string, width: number, space = 1): IBorderOptions => ({
  style: BorderStyle.SINGLE,
  size: width,
  color,
  space,
})

export const shade = (fill: string) => ({ type: ShadingType.CLEAR, color: 'auto', fill })

/** Writes paragraphs in a report's look. */
export class WordWriter {
  private lists = 0

  constructor(readonly look: WordLook) {}

  paragraph(words: readonly Words[], layout: ParagraphLayout = {}): Paragraph {
    const { before, after, line: height, exact, top, bottom, between, side, fill, item } = layout
    const toLeft =
      runsToLeft(words.map(({ text }) => text).join('')) ?? layout.fromRight ?? this.look.mirrored
    return new Paragraph({
      children: words.flatMap((said) => wordRuns(said, toLeft)),
      bidirectional: toLeft || undefined,
      ...this.placed(layout, toLeft),
      style: layout.style,
      keepNext: layout.keepNext,
      spacing: {
        before,
        after,
        line: height,
        ...(height && { lineRule: exact ? LineRuleType.EXACT : LineRuleType.AUTO }),
      },
      ...(item && {
        numbering: {
          reference: item.list === undefined ? BULLETS : NUMBERS,
          level: Math.min(item.level, LIST_LEVELS - 1),
          instance: item.list,
        },
      }),
      border: { top, bottom, between, ...(toLeft ? { right: side } : { left: side }) },
      ...(fill && { shading: shade(fill) }),
    })
  }

  /** Words that run the other way than what is around them still stand on its side. */
  private placed(
    { align = 'start', fromRight, indent = 0, hanging, endTab }: ParagraphLayout,
    toLeft: boolean,
  ) {
    const standsRight = this.look.mirrored || (fromRight ?? toLeft)
    const room = twips(indent)
    const tabStops = [
      ...(hanging ? [{ type: TabStopType.LEFT, position: room }] : []),
      ...(endTab ? [{ type: TabStopType.RIGHT, position: twips(TEXT_W) }] : []),
    ]
    const side = (right: boolean) => (right ? AlignmentType.RIGHT : AlignmentType.LEFT)
    return {
      ...(align === 'center' && { alignment: AlignmentType.CENTER }),
      ...(align === 'end' && { alignment: side(!this.look.mirrored) }),
      ...(align === 'start' && standsRight !== toLeft && { alignment: side(standsRight) }),
      ...(indent && {
        indent:
          standsRight === toLeft ? { left: room, hanging: hanging ? room : 0 } : { right: room },
      }),
      ...(tabStops.length > 0 && { tabStops }),
    }
  }

  /** Between a box or table and what follows. */
  gap(): Paragraph {
    return this.paragraph([], { before: 0, after: 0, line: 160, exact: true })
  }

  /** `width` in eighths of a point. */
  rule(color: string, width: number, room: { before: number; after: number }): Paragraph {
    const top = line(color, width)
    return this.paragraph([], { ...room, top, line: 20, exact: true, keepNext: true })
  }

  /** As large as fits into the box, in inches. */
  picture(
    image: OfficeImage,
    box: { width: number; height: number },
    {
      name,
      description,
      title = description,
    }: { name: string; description: string; title?: string },
    layout: ParagraphLayout,
  ): Paragraph {
    const { width, height } = contain(image, box.width, box.height)
    const drawn = {
      transformation: { width: pixels(width), height: pixels(height) },
      altText: { name: clean(name), description: clean(description), title: clean(title) },
    }
    const { type, data } = image
    const run =
      type === 'svg'
        ? new ImageRun({ ...drawn, type, data, fallback: { ...drawn, type: 'png', data: BLANK } })
        : new ImageRun({ ...drawn, type, data })
    return new Paragraph({
      children: [run],
      keepNext: layout.keepNext,
      spacing: { before: layout.before, after: layout.after },
      ...(this.look.mirrored && { bidirectional: true }),
    })
  }

  /** Markdown in a paragraph; what it says of its own letters goes before `style`. */
  markdown(runs: readonly InlineRun[], style: WordStyle = {}): Words[] {
    return runs.map(({ text, strong, em, code, href }) => {
      const section = href ? sectionOfHref(href) : null
      if (section !== null)
        return { text: '  p. ', color: MUTED, pt: 8.5, bold: false, link: { section } }
      const url = href ? webAddress(href) : null
      return {
        ...style,
        text,
        ...(strong && { bold: true }),
        ...(em && { italic: true }),
        ...(code && { font: MONO }),
        ...(url && { color: this.look.accentInk, link: { url } }),
      }
    })
  }

  /** Each list is counted from 1. */
  nextList(): number {
    return this.lists++
  }
}

/** One clear pixel, for programs that can't show SVG. */
const BLANK = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR42mNgAAIAAAUAAen63NgAAAAASUVORK5CYII=',
  'base64',
)

function wordRuns(words: Words, toLeft: boolean): ParagraphChild[] {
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
  const runs = byDirection(oneLine(text), toLeft).map(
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
  link,
  ...words
}: Omit<Words, 'text'>): IRunOptions => ({
  bold: words.bold,
  italics: words.italic,
  allCaps: words.capitals,
  font,
  color,
  ...(pt && { size: halfPoints(pt) }),
  ...(spacing && { characterSpacing: spacing * 20 }),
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
