/*
 * Makes pieces of text whose height is estimated from their words, type size and width. The same
 * estimate serves for `height` and for the drawn box, so a stack's places agree with its boxes.
 * Titles and headings also guard against a lone last word and set their own line spacing.
 */
import type { InlineRun } from '../../../records/model/inline-runs'
import { blockRuns, parseMarkdown } from '../../../records/model/markdown-blocks'
import { BOLD, drawnLines, lineHeight, steadyWidth } from '../../model/text-estimates'
import { withoutLoneWord } from '../office-text'
import { runsToLeft } from '../text-direction'
import { boldShare, styledRuns, textOfRuns } from './markdown-text'
import type { SlideCanvas, SlidePiece, TextRun, TextStyle } from './slide-canvas'
import type { SlideLook } from './slide-look'

/**
 * Bold type is wider, so it is estimated as a larger size: a text half in bold gets half of what
 * `BOLD` adds. The lines' own height stays that of `pt`. Empty text takes no room.
 */
export const textHeight = (
  text: string,
  pt: number,
  width: number,
  /** Or how much of it, from 0 to 1. */
  { bold = false }: { bold?: boolean | number | undefined } = {},
): number =>
  text ? drawnLines(text, pt * (1 + (BOLD - 1) * Number(bold)), width) * lineHeight(pt) : 0

interface TextPiece {
  /** At scale 1. */
  style: TextStyle
  look: SlideLook
  width?: number
  /** Room below, in inches. */
  after?: number
}

/** One paragraph of Markdown. */
export function textPiece(
  runs: readonly InlineRun[],
  { style, look, width = look.w, after = 0 }: TextPiece,
): SlidePiece {
  const text = textOfRuns(runs)
  // A style that is bold throughout counts fully; otherwise the share of bold runs does.
  const bold = style.bold || boldShare(runs)
  const textAt = (scale: number) => textHeight(text, style.pt * scale, width, { bold })
  return {
    // `after` isn't scaled, unlike the type. It belongs to the height but not to the box, which
    // grows by `below` instead.
    height: (scale) => textAt(scale) + after,
    draw: (slide, y, scale, below = 0) =>
      slide.text({ x: look.x, y, w: width, h: textAt(scale) + below }, [
        { runs: styledRuns(runs, { ...style, pt: style.pt * scale }, look, scale) },
      ]),
  }
}

/** A text of the app's own, each line a paragraph. */
export function plainPiece(text: string, { style, look, width = look.w }: TextPiece): SlidePiece {
  const height = (scale: number) => textHeight(text, style.pt * scale, width, style)
  return {
    height,
    draw: (slide, y, scale) =>
      slide.text(
        { x: look.x, y, w: width, h: height(scale) },
        text
          .split('\n')
          .map((line) => ({ runs: [{ ...style, pt: style.pt * scale, text: line }] })),
      ),
  }
}

/** By level; 2 is the slide's own. */
export const HEADING_PT: Readonly<Record<number, number>> = { 2: 31, 3: 23 }

export const headingStyle = ({ heading, primary }: SlideLook, pt: number): TextStyle => ({
  pt,
  font: heading,
  color: primary,
  bold: true,
})

/**
 * A large title between other texts. Its lines are broken where other fonts break
 * them too: estimated wrongly, it would run into what stands beside it.
 */
export function titleBetween(
  title: TextRun,
  { x, w, ...layout }: { x: number; w: number; lineSpacing: number; valign?: 'bottom' },
): { height: number; draw(slide: SlideCanvas, y: number): void } {
  const runs = withoutLoneWord([title])
  const words = runs.map(({ text }) => text).join('')
  // The box gets this narrower width, not `w`, so the lines break there in the file as well.
  const steady = steadyWidth(words, title.pt * BOLD, w)
  const height = textHeight(words, title.pt, steady, { bold: true }) * layout.lineSpacing
  return {
    height,
    draw(slide, y) {
      // On a mirrored slide boxes are turned round anyway. Elsewhere, a title read from the right
      // is moved to the far side: with `x` 1, `w` 10 and a steady width of 8, it begins at 3.
      const atEnd = !slide.mirrored && runsToLeft(words)
      const box = { x: atEnd ? x + w - steady : x, y, w: steady, h: height }
      slide.text(box, [{ runs }], { ...layout, title: true })
    },
  }
}

/** The slide's own heading. */
export function headingPiece(markdown: string, look: SlideLook): SlidePiece {
  // The added `#` has the text parsed as a heading, so that its inline markup is kept as runs.
  const runs = withoutLoneWord(parseMarkdown(`# ${markdown}`).flatMap(blockRuns))
  const text = textOfRuns(runs)
  const [pt, w] = [HEADING_PT[2]!, 0.84 * look.w]
  // Slightly more than the line spacing of 0.88 used in drawing, which leaves a little room under
  // the last line.
  const height = (scale: number) => textHeight(text, pt * scale, w, { bold: true }) * 0.95
  return {
    height,
    draw(slide, y, scale) {
      const x = !slide.mirrored && runsToLeft(text) ? look.x + look.w - w : look.x
      slide.text(
        { x, y, w, h: height(scale) },
        [{ runs: styledRuns(runs, headingStyle(look, pt * scale), look, scale) }],
        { lineSpacing: 0.88, title: true },
      )
    },
  }
}
