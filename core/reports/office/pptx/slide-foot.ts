/*
 * Draws the line at the bottom of a slide, with the text at the start and the number at the end.
 * Both take place and colours from the layout's look, so they follow a chapter's inset and dark
 * ground.
 */
import { SLIDE } from '../../model/slide-geometry'
import { lineHeight } from '../../model/text-estimates'
import type { SlideLayout } from './layout-slide'
import type { SlideCanvas } from './slide-canvas'

/** The report's name and the slide's number. */
export function drawFoot(
  slide: SlideCanvas,
  { look }: SlideLayout,
  { text, n }: { text: string; n: number },
): void {
  const { x, w, body, muted, primary } = look
  const h = lineHeight(10)
  // Measured from the slide's full height: the box ends 0.3 inches above the edge.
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
