/*
 * Builds the boxed pieces of a slide: a panel around other pieces, a box with advice, and a row of
 * cards. Each function returns a `height` and a `draw` that both take the scale, so a layout can
 * measure at several scales before anything is drawn. `draw` asks the same `height` again, which
 * keeps the rectangle as tall as the room reserved for it. Lengths are in inches, type sizes in
 * points.
 */
import type { ActionPart, SamplePart } from '../../model/report-model'
import { lineHeight } from '../../model/text-estimates'
import { markdownLines, plainLines, styledRuns } from './markdown-text'
import type { SlidePiece, TextStyle } from './slide-canvas'
import { lightGround, type SlideLook } from './slide-look'
import { drawStack, stackHeight } from './stack'
import { textHeight } from './text-pieces'

/** Inside a panel. */
export const PANEL_PAD = 0.3
/** Inside a box. */
const BOX_PAD = 0.2

/** Behind what reads an evidence slide's picture; at least as tall as that. */
export function panelPiece(
  inner: readonly SlidePiece[],
  { look, gap, least }: { look: SlideLook; gap: number; least: (scale: number) => number },
): SlidePiece {
  const content = (scale: number) => stackHeight(inner, gap * scale, scale)
  // The padding isn't scaled, unlike the gap and the pieces. With content 3 high and a `least` of
  // 4 the panel is max(4, 3 + 0.6) = 4 high; the pieces still start at its top padding.
  const height = (scale: number) => Math.max(least(scale), content(scale) + 2 * PANEL_PAD)
  return {
    height,
    draw(slide, y, scale) {
      const h = height(scale)
      slide.rectangle({ x: look.x, y, w: look.w, h }, look.tones.panel, { radius: 0.08 })
      drawStack(slide, inner, { y: y + PANEL_PAD, gap: gap * scale, scale })
    },
  }
}

const labelStyle = ({ body, accentInk }: SlideLook, scale: number): TextStyle => ({
  pt: 10.5 * scale,
  font: body,
  color: accentInk,
  bold: true,
  spacing: 1.5,
})

export function actionPiece({ markdown }: ActionPart, slideLook: SlideLook): SlidePiece {
  // The box paints its own light tint, so its text can't take the colours meant for the slide's
  // ground.
  const look = lightGround(slideLook)
  const lines = markdownLines(markdown)
  const bar = 0.06
  // Used for measuring and for drawing alike; if the two differed, the text would wrap into
  // another number of lines than `height` counted.
  const w = look.w - 2 * BOX_PAD - bar
  const pt = 0.9 * look.size
  const textH = (s: number) => textHeight(plainLines(lines), pt * s, w)
  const labelH = (s: number) => lineHeight(10.5 * s)
  // The 0.05 between label and text isn't scaled, and `draw` adds the same. A change to one of
  // these terms has to be made in both places.
  const height = (s: number) => 2 * BOX_PAD * s + labelH(s) + 0.05 + textH(s)
  return {
    height,
    draw(slide, y, s) {
      const h = height(s)
      slide.rectangle({ x: look.x, y, w: look.w, h }, look.tones.accentTint)
      // After the tint, as it lies on top of the tint's left edge.
      slide.rectangle({ x: look.x, y, w: bar, h }, look.accent)
      const x = look.x + bar + BOX_PAD
      const top = y + BOX_PAD * s
      slide.text({ x, y: top, w, h: labelH(s) }, [
        { runs: [{ ...labelStyle(look, s), text: 'WHAT TO DO' }] },
      ])
      const style = { pt: pt * s, font: look.body, color: look.ink }
      slide.text(
        { x, y: top + labelH(s) + 0.05, w, h: textH(s) },
        lines.map((runs) => ({ runs: styledRuns(runs, style, look, s) })),
      )
    },
  }
}

/** Who took part, as cards side by side, all as tall as the tallest. */
export function samplePiece({ cards }: SamplePart, slideLook: SlideLook): SlidePiece {
  const look = lightGround(slideLook)
  const gap = 0.3
  const bar = 0.05
  // Needs at least one card. Three cards on a width of 12 are (12 - 0.6) / 3 = 3.8 wide each,
  // which leaves 3.4 for their text.
  const cardW = (look.w - gap * (cards.length - 1)) / cards.length
  const w = cardW - 2 * BOX_PAD
  const pt = 0.8 * look.size
  const texts = cards.map(({ label, facts, markdown }) => {
    const lines = markdownLines(markdown)
    return { label, facts: facts.join(' · '), lines, plain: plainLines(lines) }
  })
  const labelH = (s: number) => lineHeight(10.5 * s)
  // Includes the 0.06 above the facts, which `draw` takes off again for the text box; without
  // facts there is no such gap.
  const factsH = (facts: string, s: number) =>
    textHeight(facts, 17 * s, w, { bold: true }) + (facts ? 0.06 : 0)
  const textH = (plain: string, s: number) => textHeight(plain, pt * s, w)
  const height = (s: number) =>
    Math.max(
      ...texts.map(
        ({ facts, plain }) =>
          bar + 2 * BOX_PAD * s + labelH(s) + factsH(facts, s) + 0.08 + textH(plain, s),
      ),
    )
  return {
    height,
    draw(slide, y, s) {
      const h = height(s)
      texts.forEach(({ label, facts, lines, plain }, index) => {
        const left = look.x + index * (cardW + gap)
        slide.rectangle({ x: left, y, w: cardW, h }, look.tones.panel)
        slide.rectangle({ x: left, y, w: cardW, h: bar }, look.accent)
        const x = left + BOX_PAD
        // Walks down by the same steps that `height` adds up, so that the text ends inside the
        // card.
        let top = y + bar + BOX_PAD * s
        slide.text({ x, y: top, w, h: labelH(s) }, [
          { runs: [{ ...labelStyle(look, s), text: label.toUpperCase() }] },
        ])
        top += labelH(s)
        if (facts) {
          const style = { pt: 17 * s, font: look.heading, color: look.primary, bold: true }
          const box = { x, y: top + 0.06, w, h: factsH(facts, s) - 0.06 }
          slide.text(box, [{ runs: [{ ...style, text: facts }] }])
        }
        top += factsH(facts, s) + 0.08
        const style = { pt: pt * s, font: look.body, color: look.ink }
        slide.text(
          { x, y: top, w, h: textH(plain, s) },
          lines.map((runs) => ({ runs: styledRuns(runs, style, look, s) })),
        )
      })
    },
  }
}
