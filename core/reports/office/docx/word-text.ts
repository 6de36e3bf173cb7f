import {
  AlignmentType,
  BorderStyle,
  type IBorderOptions,
  ImageRun,
  LineRuleType,
  Paragraph,
  TabStopType,
} from 'docx'
import type { InlineRun } from '../../../records/model/inline-runs'
import { sectionOfHref } from '../../model/headings'
import { MediaFiles } from '../media-files'
import { MONO } from '../office-look'
import { contain, type OfficeImage } from '../office-media'
import { clean, webAddress } from '../office-text'
import { runsToLeft } from '../text-direction'
import type { WordLook } from './word-look'
import { pixels, TEXT_W, twips } from './word-page'
import { pageOf, type StyledText, shade, type WordStyle, wordRuns } from './word-runs'

/** How lists count, and how deep they go. */
export const NUMBERS = 'numbers'
export const BULLET_LIST = 'bullets'
export const LIST_LEVELS = 4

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

/** Writes paragraphs in a report's look. */
export class WordWriter {
  readonly media = new MediaFiles()
  /** Some words name another section's page. */
  namesPages = false
  private lists = 0

  constructor(
    readonly look: WordLook,
    /** What Word can't show is told here. */
    readonly problems: string[],
  ) {}

  paragraph(words: readonly StyledText[], layout: ParagraphLayout = {}): Paragraph {
    const { before, after, line: height, exact, top, bottom, between, side, fill, item } = layout
    const toLeft =
      runsToLeft(words.map(({ text }) => text).join('')) ?? layout.fromRight ?? this.look.mirrored
    this.namesPages ||= words.some(({ link }) => link && 'section' in link)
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
          reference: item.list === undefined ? BULLET_LIST : NUMBERS,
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
    const data = this.media.standIn({ data: image.data })
    const run =
      image.type === 'svg'
        ? new ImageRun({
            ...drawn,
            type: image.type,
            data,
            fallback: { ...drawn, type: 'png', data: this.media.standIn({ data: image.png }) },
          })
        : new ImageRun({ ...drawn, type: image.type, data })
    return new Paragraph({
      children: [run],
      keepNext: layout.keepNext,
      spacing: { before: layout.before, after: layout.after },
      ...(this.look.mirrored && { bidirectional: true }),
    })
  }

  /** Markdown in a paragraph; what it says of its own letters goes before `style`. */
  markdown(runs: readonly InlineRun[], style: WordStyle = {}): StyledText[] {
    return runs.map(({ text, strong, em, code, href }) => {
      const section = href ? sectionOfHref(href) : null
      if (section !== null) return pageOf(section)
      const url = href ? webAddress(href) : null
      return {
        ...style,
        text,
        ...(strong && { bold: true }),
        ...(em && { italic: true }),
        ...(code && { font: MONO }),
        ...(url && { color: this.look.tones.accentInk, link: { url } }),
      }
    })
  }

  /** Each list is counted from 1. */
  nextList(): number {
    return this.lists++
  }
}
