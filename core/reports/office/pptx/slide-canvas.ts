import type { OfficeImage } from '../office-media'

/** What is drawn on a slide: lengths in inches, type in points, colours as six digits. */

export interface Box {
  x: number
  y: number
  w: number
  h: number
}

export interface TextStyle {
  pt: number
  font: string
  color: string
  bold?: boolean
  italic?: boolean
  /** Between letters, in points. */
  spacing?: number
}

export interface TextRun extends TextStyle {
  text: string
  /** A web address, or a slide by its number. */
  link?: { url: string } | { slide: number }
}

export interface Paragraph {
  runs: readonly TextRun[]
  /** Room above it, in points. */
  before?: number
  /** `indent` in points. */
  bullet?: { numbered: boolean; indent: number; level: number }
}

export interface TextLayout {
  /** `start` is the side on which the words begin to be read. */
  align?: 'start' | 'center' | 'end'
  valign?: 'top' | 'middle' | 'bottom'
  /** Whether all of it begins at the right; otherwise each paragraph's own words tell. */
  fromRight?: boolean
  /** Of `lineHeight`, whichever font stands in: fonts' own heights differ by half. */
  lineSpacing?: number
  /** Whether outlines and screen readers call the slide by it. A slide has one title, the first. */
  title?: boolean
}

export interface TableCell {
  runs: readonly TextRun[]
  align?: TextLayout['align']
  fill?: string
}

export interface TableLayout {
  x: number
  y: number
  widths: readonly number[]
  line: string
  /** Whether there are lines between columns too. */
  sides?: boolean
  /** Its type, which also gives an empty cell its height. */
  pt: number
  /** Inside a cell: above and below, left and right. */
  margin: [vertical: number, horizontal: number]
}

export interface ClipTexts {
  name: string
  alt: string
}

export interface SlideCanvas {
  /** Laid out from the right, as the report's language is read: boxes are turned round by themselves. */
  readonly mirrored: boolean
  text(box: Box, paragraphs: readonly Paragraph[], layout?: TextLayout): void
  /** `radius` of its corners, `border` its outline's colour. */
  rectangle(box: Box, fill: string, options?: { radius?: number; border?: string }): void
  ellipse(box: Box, fill: string): void
  /** A thin line downwards. */
  rule(x: number, y: number, height: number, color: string): void
  picture(box: Box, image: OfficeImage, alt: string): void
  table(layout: TableLayout, rows: readonly (readonly TableCell[])[]): void
  /** An MP4, with the picture that shows until it plays, and what stands for it where it can't be seen. */
  video(box: Box, data: Uint8Array, cover: OfficeImage | null, about: ClipTexts): void
  /** For a slide on which no title stands: it isn't seen. */
  hiddenTitle(run: TextRun): void
  notes(paragraphs: readonly string[]): void
}

export interface SlidePiece {
  /** Estimated: a deck is laid out without measuring text. */
  height(scale: number): number
  /** `below` is what stays empty under it: where a wider font stands in, its text may go on there. */
  draw(slide: SlideCanvas, y: number, scale: number, below?: number): void
}
