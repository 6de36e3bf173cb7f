/*
 * Makes a slide piece of one finding: its figure with a caption, and its badge, headline and
 * notes. On a wide slide the figure stands to the left of the text with a rule between them; in a
 * narrow column it stands above. `measure` works out every height for a given scale, and the
 * piece's `height` and both drawing functions rely on it, so a new element must be added there as
 * well as where it is drawn.
 */
import { findingBadge, findingFigure, findingNotes, findingSeen } from '../../model/part-texts'
import type { FindingPart } from '../../model/report-model'
import { lineHeight, textLength, textWidth } from '../../model/text-estimates'
import { badgeColours, LINE } from '../office-look'
import { withoutLoneWord } from '../office-text'
import type { SlideCanvas, SlidePiece } from './slide-canvas'
import type { SlideLook } from './slide-look'
import { textHeight } from './text-pieces'

const FIGURE_W = 1.9
/** On either side of the rule between figure and text. */
const RULE_GAP = 0.35

/** Null when it has nothing to say beside the slide's heading. */
export function findingPiece(finding: FindingPart, look: SlideLook): SlidePiece | null {
  const figure = findingFigure(finding)
  const badge = findingBadge(finding)
  // Where the finding only repeats, its headline is left out, and the text may then be just a
  // badge or notes.
  const headline = finding.repeats ? '' : finding.headline
  const notes = [findingSeen(finding), ...findingNotes(finding)].filter(Boolean).join(' · ')
  if (!figure && !badge && !headline && !notes) return null

  const { x, w, size, heading, body, primary, muted, tones, narrow: stacked } = look
  const isBeside = figure !== null && !stacked
  // Beside a figure, the text gives up 1.9 + 2 × 0.35 = 2.6: of a width of 12 it keeps 9.4.
  // Stacked or without a figure it has the full width.
  const textX = isBeside ? x + FIGURE_W + 2 * RULE_GAP : x
  const textW = w - (textX - x)
  const numberPt = stacked ? 50 : 58

  const measure = (s: number) => {
    // The 0.9 matches the line spacing the number is drawn with.
    const number = lineHeight(numberPt * s) * 0.9
    const caption = lineHeight(11 * s)
    const figureH = figure ? number + 0.04 + caption : 0
    const pill = lineHeight(11 * s) + 0.1 * s
    const headlineH = textHeight(headline, 1.3 * size * s, textW, { bold: true })
    const notesH = textHeight(notes, 12 * s, textW)
    const notesGap = headline && notes ? 0.08 : 0
    const text = (badge ? pill + 0.12 * s : 0) + headlineH + notesGap + notesH
    // Side by side the taller one counts; stacked they add up, with a gap only if both are there.
    const height = isBeside
      ? Math.max(figureH, text)
      : figureH + (figure && text ? 0.18 * s : 0) + text
    return { number, caption, figureH, pill, headlineH, notesGap, notesH, text, height }
  }

  const drawFigure = (slide: SlideCanvas, y: number, s: number) => {
    if (!figure) return
    const { number, caption } = measure(s)
    const style = { pt: numberPt * s, font: heading, color: look.accentInk, bold: true }
    slide.text(
      { x, y, w: FIGURE_W, h: number },
      [{ runs: [{ ...style, text: String(figure.n) }] }],
      { valign: 'bottom', lineSpacing: 0.9 },
    )
    slide.text({ x, y: y + number + 0.04, w: stacked ? textW : FIGURE_W, h: caption }, [
      { runs: [{ pt: 11 * s, font: body, color: muted, text: figure.of }] },
    ])
  }

  const drawText = (slide: SlideCanvas, top: number, s: number) => {
    const { pill, headlineH, notesGap, notesH } = measure(s)
    let y = top
    if (badge && finding.severity) {
      const { fill, text: color } = badgeColours(tones, finding.severity)
      // A suggestion's fill is white, so it gets a visible outline; the others have a border in
      // their own fill colour.
      const border = finding.severity === 'suggestion' ? LINE : fill
      // The width is estimated from the badge's text, plus 0.16 on either side at full scale for
      // the round ends.
      const box = { x: textX, y, w: textWidth(textLength(badge), 11 * s) + 0.32 * s, h: pill }
      slide.rectangle(box, fill, { radius: pill / 2, border })
      const style = { pt: 11 * s, font: body, color, bold: true }
      slide.text(box, [{ runs: [{ ...style, text: badge }] }], {
        align: 'center',
        valign: 'middle',
      })
      y += pill + 0.12 * s
    }
    // In one box: a headline that needs another line than estimated pushes the notes down.
    const h = headlineH + notesGap + notesH
    const said = { pt: 1.3 * size * s, font: heading, color: primary, bold: true }
    const noted = { pt: 12 * s, font: body, color: muted }
    // `before` is in points, hence the 72: a gap of 0.08 inches is 5.76 points.
    slide.text({ x: textX, y, w: textW, h }, [
      { runs: withoutLoneWord([{ ...said, text: headline }]) },
      { runs: [{ ...noted, text: notes }], before: notesGap * 72 },
    ])
  }

  return {
    height: (s) => measure(s).height,
    draw(slide, y, s) {
      const { height, figureH, text } = measure(s)
      if (isBeside) {
        // Each side is centred in the common height: a figure 1.4 high beside text 2 high starts
        // 0.3 down, while the text starts at `y`.
        drawFigure(slide, y + (height - figureH) / 2, s)
        if (text > 0) slide.rule(x + FIGURE_W + RULE_GAP, y, height, look.line)
        drawText(slide, y + (height - text) / 2, s)
      } else {
        drawFigure(slide, y, s)
        drawText(slide, y + (figure ? figureH + 0.18 * s : 0), s)
      }
    },
  }
}
