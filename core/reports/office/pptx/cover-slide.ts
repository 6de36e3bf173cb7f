/*
 * Draws the cover: a field in the accent colour that holds kicker, title and subtitle, and below
 * it the logo and the closing lines. The text is laid out from the bottom of its area upwards: the
 * subtitle's height places the title, and the kicker gets what remains above. So the title has to
 * be measured before the kicker can be placed.
 */
import { COVER_TEXT, coverScale, KICKER_PT, SUBTITLE_PT, titlePt } from '../../model/cover-type'
import { coverDate, coverKicker } from '../../model/part-texts'
import type { ReportModel } from '../../model/report-model'
import { COVER_FIELD, SLIDE } from '../../model/slide-geometry'
import { lineHeight } from '../../model/text-estimates'
import { MUTED } from '../office-look'
import { contain, type OfficeImage } from '../office-media'
import type { SlideCanvas } from './slide-canvas'
import type { DeckStyles } from './slide-look'
import { textHeight, titleBetween } from './text-pieces'

const FIELD = SLIDE.h * COVER_FIELD
const COVER_GAP = 10 / 72

export function drawCover(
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
  // Includes the gap above it, and is 0 without a subtitle, so that the title then stands at the
  // very bottom.
  const subtitleH = subtitle
    ? textHeight(subtitle, subtitlePt, w) * layout.lineSpacing + COVER_GAP
    : 0
  const large = { pt: titlePt(model) * scale, font: heading, color: tones.onAccent, bold: true }
  const titled = titleBetween({ ...large, text: title }, { x, w, ...layout })
  // With 4 of room, a subtitle of 0.6 and a title of 1.5, the title starts 1.9 below `y`.
  const titleY = y + room - subtitleH - titled.height
  const kicker = { ...muted, text: coverKicker(model).toUpperCase(), pt: KICKER_PT, bold: true }
  // All the room above the title, but at least one line, even if a tall title leaves less. As the
  // text sits at the bottom of this box, it stays close to the title.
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

  // Halfway down the strip below the field; the logo and the lines are both centred on it.
  const middle = (FIELD + SLIDE.h) / 2
  if (logo) {
    // A logo of 400 × 100 pixels becomes 2.4 × 0.6, as its height is the limit here.
    const { width, height: h } = contain(logo, 3.5, 0.6)
    slide.picture({ x: COVER_TEXT.x, y: middle - h / 2, w: width, h }, logo, 'Logo')
  }
  // Empty lines are dropped first, as the box's height is counted from those that remain.
  const lines = [look.cover, coverDate(model)].filter(Boolean)
  const h = lines.length * lineHeight(13)
  slide.text(
    { x: SLIDE.w - COVER_TEXT.x - 5, y: middle - h / 2, w: 5, h },
    lines.map((text) => ({ runs: [{ text, pt: 13, font: body, color: MUTED }] })),
    { align: 'end', valign: 'middle' },
  )
}
