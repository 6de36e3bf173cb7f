/*
 * Builds a PowerPoint file through pptxgenjs and gives its bytes. A deck is created with the
 * report's details, hands out a canvas for each new slide, and at the end writes the package and
 * passes it to mendPackage. The canvases write into the deck's shared notes, media and alternative
 * texts, which mending needs, so bytes comes after all drawing. Callers place boxes as if the
 * report were read from the left; the canvas mirrors them for a report read from the right.
 */
import type PptxGenJS from 'pptxgenjs'
import { isRightToLeft } from '../../model/languages'
import type { ReportModel } from '../../model/report-model'
import { BODY_W, SLIDE } from '../../model/slide-geometry'
import { lineHeight } from '../../model/text-estimates'
import { MediaFiles } from '../media-files'
import { MIME, type OfficeImage } from '../office-media'
import { clean, officeLine, spellingLanguage } from '../office-text'
import { runsToLeft } from '../text-direction'
import { mendPackage, TITLE } from './mend-package'
import type {
  Box,
  ClipTexts,
  Paragraph,
  SlideCanvas,
  TableCell,
  TableLayout,
  TextLayout,
  TextRun,
} from './slide-canvas'

/** A PowerPoint file in the making. */
export class PptxDeck {
  /**
   * One array for each slide, in slide order: mendPackage finds the notes of slide 3 at index 2.
   */
  private readonly notes: (readonly string[])[] = []
  private readonly media = new MediaFiles()
  private readonly alts = new Map<string, string>()

  /**
   * Loading the writer is asynchronous, which a constructor can't be, so decks are made through
   * create.
   */
  private constructor(
    private readonly file: PptxGenJS,
    private readonly report: ReportModel,
  ) {}

  static async create(
    report: ReportModel,
    fonts: { heading: string; body: string },
  ): Promise<PptxDeck> {
    // Loaded on demand, so that importing this module doesn't load the writer.
    const { default: Writer } = await import('pptxgenjs')
    const { title, subtitle, study } = report
    const file = new Writer()
    file.layout = 'LAYOUT_WIDE'
    file.title = clean(title)
    file.subject = clean(subtitle || study)
    file.author = 'Quillmoor'
    file.company = ''
    file.theme = { headFontFace: fonts.heading, bodyFontFace: fonts.body }
    return new PptxDeck(file, report)
  }

  slide(background: string): SlideCanvas {
    const slide = this.file.addSlide()
    slide.background = { color: background }
    const notes: string[] = []
    // Added even if the slide never gets notes, or the later slides' notes would move to the wrong
    // slides.
    this.notes.push(notes)
    return new PptxSlide(slide, this.report, { notes, media: this.media, alts: this.alts })
  }

  async bytes(): Promise<Uint8Array> {
    // Left uncompressed because mendPackage unpacks it at once and writes the zip anew.
    const data = await this.file.write({ outputType: 'uint8array', compression: false })
    return mendPackage(data as Uint8Array, {
      notes: this.notes,
      media: this.media,
      alts: this.alts,
    })
  }
}

/** A line's height, in points. */
const pointsOf = (runs: readonly TextRun[]): number =>
  lineHeight(Math.max(0, ...runs.map(({ pt }) => pt))) * 72

class PptxSlide implements SlideCanvas {
  readonly mirrored: boolean
  private readonly lang: string
  /**
   * The highest slide number that a link may name: three sections allow links up to slide 4.
   */
  private readonly slides: number
  /**
   * Whether some text already has the title's name, which a slide gives once.
   */
  private titled = false

  constructor(
    private readonly slide: PptxGenJS.Slide,
    { language, sections }: ReportModel,
    private readonly beside: { notes: string[]; media: MediaFiles; alts: Map<string, string> },
  ) {
    this.slides = sections.length + 1
    this.mirrored = isRightToLeft(language)
    this.lang = spellingLanguage(language)
  }

  text(
    box: Box,
    paragraphs: readonly Paragraph[],
    { align = 'start', valign = 'top', lineSpacing = 1, fromRight, title }: TextLayout = {},
  ): void {
    // The writer takes one flat list of runs, so paragraphs are joined into it and their style is
    // repeated on each run.
    const runs = paragraphs.flatMap(({ runs, before, bullet }) => {
      const shown = runs.filter(({ text }) => text)
      // Line spacing is fixed in points by the paragraph's largest run, so a small run beside a
      // big one doesn't change it.
      const style = {
        ...this.direction(shown, align, { fromRight }),
        lineSpacing: pointsOf(shown) * lineSpacing,
        ...(before && { paraSpaceBefore: before }),
        ...(bullet && {
          bullet: { indent: bullet.indent, ...(bullet.numbered && { type: 'number' as const }) },
          indentLevel: bullet.level,
        }),
      }
      // The break on the last run is what ends the paragraph.
      return shown.map((run, index) => ({
        text: officeLine(run.text),
        options: { ...this.run(run), ...style, breakLine: index === shown.length - 1 },
      }))
    })
    if (runs.length === 0) return
    // mendPackage turns the shape of this name into the slide's title placeholder. A second text
    // that asks for it stays an ordinary one.
    const objectName = title && !this.titled ? TITLE : undefined
    if (objectName) this.titled = true
    this.slide.addText(runs, { ...this.placed(box), margin: 0, valign, fit: 'shrink', objectName })
  }

  rectangle(
    box: Box,
    fill: string,
    { radius, border }: { radius?: number; border?: string } = {},
  ): void {
    this.slide.addShape(radius ? 'roundRect' : 'rect', {
      ...this.placed(box),
      fill: { color: fill },
      ...(radius && { rectRadius: radius }),
      ...(border && { line: { color: border, width: 0.75 } }),
    })
  }

  ellipse(box: Box, fill: string): void {
    this.slide.addShape('ellipse', { ...this.placed(box), fill: { color: fill } })
  }

  rule(x: number, y: number, height: number, color: string): void {
    const line = { color, width: 0.75 }
    this.slide.addShape('line', { ...this.placed({ x, y, w: 0, h: height }), line })
  }

  picture(box: Box, image: OfficeImage, alt: string): void {
    this.slide.addImage({
      ...this.placed(box),
      data: this.standIn(MIME[image.type], image),
      altText: clean(alt),
    })
  }

  table(
    { x, y, widths, line, sides = true, pt, margin: [vertical, horizontal] }: TableLayout,
    rows: readonly (readonly TableCell[])[],
  ): void {
    // Cells and column widths must both go through this, or the widths would fit the wrong columns
    // on a mirrored slide.
    const ordered = <T>(cells: readonly T[]): T[] =>
      this.mirrored ? [...cells].reverse() : [...cells]
    const w = widths.reduce((sum, width) => sum + width, 0)
    const border = { type: 'solid' as const, pt: 0.75, color: line }
    const side = sides ? border : { type: 'none' as const }
    const cells = rows.map((row) =>
      ordered(row).map(({ runs: said, align = 'start', fill }) => {
        // An empty cell would be as high as PowerPoint's own type.
        const runs = said.length > 0 ? said : [{ text: '', pt, font: '', color: line }]
        const style = {
          ...this.direction(runs, align, { inCell: true }),
          lineSpacing: pointsOf(runs),
        }
        return {
          text: runs.map((run) => ({
            text: officeLine(run.text),
            options: { ...this.run(run), ...style },
          })),
          options: { ...style, fontSize: pt, ...(fill && { fill: { color: fill } }) },
        }
      }),
    )
    // Mirroring needs the table's whole width, hence the sum above. The borders go top, right,
    // bottom, left, so sides governs the second and fourth.
    this.slide.addTable(cells, {
      x: this.placed({ x, y, w, h: 0 }).x,
      y,
      w,
      colW: ordered(widths),
      border: [border, side, border, side],
      margin: [vertical, horizontal, vertical, horizontal],
      valign: 'top',
    })
  }

  hiddenTitle(run: TextRun): void {
    // Call this after the slide's own texts: called earlier, it would take the title's name from a
    // visible one.
    if (this.titled) return
    // Above the slide, where PowerPoint's own "Add Hidden Slide Title" puts it.
    const box = { x: SLIDE.padX, y: -0.6, w: BODY_W, h: 0.4 }
    this.text(box, [{ runs: [run] }], { title: true })
  }

  video(box: Box, data: Uint8Array, cover: OfficeImage | null, { name, alt }: ClipTexts): void {
    // Keyed by the same name as the object below, by which mendPackage looks the text up. A name
    // used again replaces the earlier text.
    this.beside.alts.set(name, clean(alt))
    this.slide.addMedia({
      ...this.placed(box),
      type: 'video',
      data: this.standIn('video/mp4', { data }).slice('data:'.length),
      ...(cover && { cover: this.standIn(MIME[cover.type], cover) }),
      objectName: name,
    })
  }

  notes(paragraphs: readonly string[]): void {
    // Adds to the array in place, as the deck holds the same one.
    this.beside.notes.push(...paragraphs.map(clean))
  }

  private standIn(mime: string, file: Parameters<MediaFiles['standIn']>[0]): string {
    return `data:${mime};base64,${this.beside.media.standIn(file).toString('base64')}`
  }

  private placed(box: Box): Box {
    // On a slide 13 wide, a box at 1 that is 4 wide moves to 8, as far from the right edge as it
    // was from the left.
    return this.mirrored ? { ...box, x: SLIDE.w - box.x - box.w } : box
  }

  /** Each text runs the way its own words are written. In a cell it stands on its column's side. */
  private direction(
    runs: readonly TextRun[],
    align: NonNullable<TextLayout['align']>,
    { fromRight, inCell = false }: { fromRight?: boolean; inCell?: boolean } = {},
  ) {
    // An explicit fromRight comes first, then the direction of the words, then the report's where
    // the words don't tell.
    const rtlMode = fromRight ?? runsToLeft(runs.map(({ text }) => text).join('')) ?? this.mirrored
    if (align === 'center') return { align, rtlMode }
    // In a report read from the left, a Hebrew quote still begins at its own side.
    const begins = inCell ? this.mirrored : (fromRight ?? (rtlMode || this.mirrored))
    // In a report read from the left, a Hebrew text aligned to the start begins at the right,
    // while in a cell it stays left with its column. An end follows the report alone: right here,
    // left on a mirrored slide.
    const fromLeft = align === 'start' ? !begins : this.mirrored
    return { align: fromLeft ? ('left' as const) : ('right' as const), rtlMode }
  }

  private run({ pt, font, color, bold, italic, spacing, link: written }: TextRun) {
    // A link to a slide that isn't there would make the file one to repair.
    const link = written && 'slide' in written && written.slide > this.slides ? null : written
    // A link to a slide isn't underlined; one to a web address keeps the writer's own look.
    return {
      fontSize: pt,
      fontFace: font,
      color,
      bold: bold ?? false,
      italic: italic ?? false,
      lang: this.lang,
      ...(spacing && { charSpacing: spacing }),
      ...(link && { hyperlink: link }),
      ...(link && 'slide' in link && { underline: { style: 'none' as const } }),
    }
  }
}
