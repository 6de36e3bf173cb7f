/*
 * Turns a report model into the bytes of a PowerPoint file. The cover is drawn first, then each
 * section is laid out, drawn, named, given its foot and, where quotes were left out, its notes.
 * Nothing is measured: layouts rest on estimated heights, and a document's slide that doesn't fit
 * adds a warning to the `problems` of the model passed in.
 */
import { footLine, quoteWho, quoteWords, untranslated } from '../../model/part-texts'
import type { QuotePart, ReportModel } from '../../model/report-model'
import { SLIDE } from '../../model/slide-geometry'
import { cutOffWarning } from '../../slides/slide-warnings'
import { INK, PAPER, WHITE_HEX } from '../office-look'
import type { OfficeImage } from '../office-media'
import { drawCover } from './cover-slide'
import { layoutSlide, type SlideLayout } from './layout-slide'
import { PptxDeck } from './pptx-deck'
import type { SlideCanvas } from './slide-canvas'
import { drawFoot } from './slide-foot'
import { deckStyles } from './slide-look'
import { slideName } from './slide-name'
import type { SlideMedia } from './slide-pieces'
import { drawStack, stackHeight } from './stack'

/** The report as a PowerPoint file: a cover, then a slide for each section. */
export async function reportPptx(
  model: ReportModel,
  logo: OfficeImage | null,
  media: SlideMedia,
): Promise<Uint8Array> {
  const styles = deckStyles(model)
  const deck = await PptxDeck.create(model, styles)
  drawCover(deck.slide(PAPER), model, { logo, styles })
  model.sections.forEach((parts, index) => {
    // Laid out before the slide is made, because only the layout tells whether it is a chapter and
    // needs the accent colour as its ground.
    const layout = layoutSlide(parts, styles, media)
    // A deck's researcher was told before.
    if (!layout.fits && model.form === 'document') model.problems.push(cutOffWarning(parts, index))
    const slide = deck.slide(layout.chapter ? styles.accent : WHITE_HEX)
    drawContent(slide, layout)
    // Has to follow the content: a slide's title is the first one given, so a heading drawn above
    // takes precedence over this name.
    slide.hiddenTitle({ text: slideName(parts, index + 2), pt: 12, font: styles.body, color: INK })
    drawFoot(slide, layout, { text: footLine(model), n: index + 2 })
    const leftOut = model.leftOut.get(index)
    if (leftOut) slide.notes(leftOutNotes(leftOut))
  })
  return deck.bytes()
}

function drawContent(slide: SlideCanvas, layout: SlideLayout): void {
  const { headPiece, columns, columnTop, scale } = layout
  headPiece?.draw(slide, SLIDE.top, scale)
  const gap = layout.gap * scale
  for (const column of columns) {
    const y = columnTop(column)
    // An estimate that runs past the bottom would make this negative, hence the floor of 0. With 5
    // inches of room, a stack of 4.2 leaves 0.8.
    const below = Math.max(0, SLIDE.bottom - y - stackHeight(column, gap, scale))
    drawStack(slide, column, { y, gap, scale, below })
  }
}

/** A paragraph each, an empty one between them. */
const leftOutNotes = (quotes: readonly QuotePart[]): string[] => [
  "Quotes that didn't fit this slide:",
  ...quotes.flatMap((quote) => {
    // Empty where there is nothing to add, and then the brackets are left out too.
    const said = untranslated(quote)
    return ['', `“${quoteWords(quote)}”${said ? ` (${said})` : ''} ${quoteWho(quote)}`]
  }),
]
