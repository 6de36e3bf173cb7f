import { COVER_TEXT, coverScale, KICKER_PT, SUBTITLE_PT, titlePt } from '../../model/cover-type'
import {
  coverDate,
  coverKicker,
  footLine,
  quoteWho,
  quoteWords,
  untranslated,
} from '../../model/part-texts'
import type { QuotePart, ReportModel } from '../../model/report-model'
import { COVER_FIELD, SLIDE } from '../../model/slide-geometry'
import { lineHeight } from '../../model/text-estimates'
import { INK, MUTED, PAPER, WHITE_HEX } from '../office-look'
import { contain, type OfficeImage } from '../office-media'
import { layoutSlide, type SlideLayout } from './layout-slide'
import { PptxDeck } from './pptx-deck'
import type { SlideCanvas } from './slide-canvas'
import { type DeckStyles, deckStyles } from './slide-look'
import { slideName } from './slide-name'
import type { SlideMedia } from './slide-pieces'
import { drawStack, stackHeight } from './stack'
import { textHeight, titleBetween } from './text-pieces'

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
    const layout = layoutSlide(parts, styles, media)
    const slide = deck.slide(layout.chapter ? styles.accent : WHITE_HEX)
    drawContent(slide, layout)
    slide.hiddenTitle({ text: slideName(parts, index + 2), pt: 12, font: styles.body, color: INK })
    drawFoot(slide, layout, { text: footLine(model), n: index + 2 })
    const leftOut = model.leftOut.get(index)
    if (leftOut) slide.notes(leftOutNotes(leftOut))
  })
  return deck.bytes()
}

const FIELD = SLIDE.h * COVER_FIELD
const COVER_GAP = 10 / 72

function drawCover(
  slide: SlideCanvas,
  model: ReportModel,
  { logo, styles }: { logo: OfficeImage | null; styles: DeckStyles },
): void {
  const { title, subtitle, look } = model
  const { heading, body, accent, tones } = styles
  slide.rectangle({ x: 0, y: 0, w: SLIDE.w, h: FIELD }, accent)

  const scale = coverScale(model)
  const muted = { font: body, color: tones.onAccentMuted }
  const { x, y, w, h: room } = COVER_TEXT
  const layout = { lineSpacing: 0.85, valign: 'bottom' } as const
  const subtitlePt = SUBTITLE_PT * scale
  const subtitleH = subtitle
    ? textHeight(subtitle, subtitlePt, w) * layout.lineSpacing + COVER_GAP
    : 0
  const large = { pt: titlePt(model) * scale, font: heading, color: tones.onAccent, bold: true }
  const titled = titleBetween({ ...large, text: title }, { x, w, ...layout })
  const titleY = y + room - subtitleH - titled.height
  const kicker = { ...muted, text: coverKicker(model).toUpperCase(), pt: KICKER_PT, bold: true }
  const kickerH = Math.max(lineHeight(KICKER_PT), titleY - COVER_GAP - y)
  slide.text(
    { x, y: titleY - COVER_GAP - kickerH, w, h: kickerH },
    [{ runs: [{ ...kicker, spacing: 1.5 }] }],
    layout,
  )
  titled.draw(slide, titleY)
  slide.text(
    { x, y: y + room - subtitleH + COVER_GAP, w, h: subtitleH },
    [{ runs: [{ ...muted, text: subtitle, pt: subtitlePt }] }],
    { ...layout, valign: 'top' },
  )

  const middle = (FIELD + SLIDE.h) / 2
  if (logo) {
    const { width, height: h } = contain(logo, 3.5, 0.6)
    slide.picture({ x: COVER_TEXT.x, y: middle - h / 2, w: width, h }, logo, 'Logo')
  }
  const lines = [look.cover, coverDate(model)].filter(Boolean)
  const h = lines.length * lineHeight(13)
  slide.text(
    { x: SLIDE.w - COVER_TEXT.x - 5, y: middle - h / 2, w: 5, h },
    lines.map((text) => ({ runs: [{ text, pt: 13, font: body, color: MUTED }] })),
    { align: 'end', valign: 'middle' },
  )
}

function drawContent(slide: SlideCanvas, layout: SlideLayout): void {
  const { headPiece, columns, columnTop, scale } = layout
  headPiece?.draw(slide, SLIDE.top, scale)
  const gap = layout.gap * scale
  for (const column of columns) {
    const y = columnTop(column)
    const below = Math.max(0, SLIDE.bottom - y - stackHeight(column, gap, scale))
    drawStack(slide, column, { y, gap, scale, below })
  }
}

function drawFoot(
  slide: SlideCanvas,
  { look }: SlideLayout,
  { text, n }: { text: string; n: number },
): void {
  const { x, w, body, muted, primary } = look
  const h = lineHeight(10)
  const y = SLIDE.h - 0.3 - h
  slide.text(
    { x, y, w: w - 1, h },
    [{ runs: [{ text, pt: 10, font: body, color: muted, spacing: 0.2 }] }],
    { valign: 'bottom' },
  )
  slide.text(
    { x: x + w - 1, y, w: 1, h },
    [{ runs: [{ text: String(n), pt: 10, font: body, color: primary, bold: true }] }],
    { align: 'end', valign: 'bottom' },
  )
}

/** A paragraph each, an empty one between them. */
const leftOutNotes = (quotes: readonly QuotePart[]): string[] => [
  "Quotes that didn't fit this slide:",
  ...quotes.flatMap((quote) => {
    const said = untranslated(quote)
    return ['', `“${quoteWords(quote)}”${said ? ` (${said})` : ''} ${quoteWho(quote)}`]
  }),
]
