/*
 * Builds the pieces for research questions: one that opens a chapter with a single large question,
 * and one that lists questions with numbered discs and their reasons. Both derive positions from
 * functions of the scale, which height and draw share, so what is drawn takes the room that was
 * announced. Reasons are Markdown, measured as plain text and drawn as styled runs.
 */
import { answeredLine } from '../../model/part-texts'
import type { QuestionItem, QuestionPart } from '../../model/report-model'
import { lineHeight } from '../../model/text-estimates'
import { markdownLines, plainLines, styledRuns } from './markdown-text'
import type { SlidePiece, TextStyle } from './slide-canvas'
import type { SlideLook } from './slide-look'
import { textHeight, titleBetween } from './text-pieces'

/** Opens a chapter. */
export function questionPiece(question: QuestionPart, look: SlideLook): SlidePiece {
  const { x, heading, body, primary, muted } = look
  const w = 0.9 * look.w
  const layout = { lineSpacing: 0.88 }
  const style = { text: question.text, font: heading, color: primary, bold: true }
  const measure = (s: number) => {
    const title = titleBetween({ ...style, pt: 42 * s }, { x, w, ...layout })
    const titleY = lineHeight(13 * s) * layout.lineSpacing + 9 / 72
    return { title, titleY, answeredY: titleY + title.height + 13 / 72 }
  }
  return {
    height: (s) => measure(s).answeredY + lineHeight(15 * s),
    draw(slide, y, s) {
      const { title, titleY, answeredY } = measure(s)
      const small = { font: body, color: muted }
      const line = (
        text: string,
        top: number,
        { pt, ...more }: Omit<TextStyle, 'font' | 'color'>,
      ) =>
        slide.text(
          { x, y: y + top, w, h: lineHeight(pt) },
          [{ runs: [{ ...small, ...more, pt, text }] }],
          layout,
        )
      line(`RESEARCH QUESTION ${question.n}`, 0, { pt: 13 * s, bold: true, spacing: 1.5 })
      title.draw(slide, y + titleY)
      line(answeredLine(question), answeredY, { pt: 15 * s })
    },
  }
}

/** Beside a question's number. */
const NUMBER_W = 0.6

export function questionsPiece(items: readonly QuestionItem[], look: SlideLook): SlidePiece {
  const { size, heading, body, accent, onAccent, ink, muted } = look
  // The discs' column keeps its width at smaller scales, so the text's width is the same at each.
  const w = look.w - NUMBER_W
  const [textPt, reasonPt] = [1.15 * size, 0.85 * size]
  const rows = items.map(({ n, text, reason = '' }) => {
    const lines = markdownLines(reason)
    const textH = (s: number) => textHeight(text, textPt * s, w)
    const reasonH = (s: number) => textHeight(plainLines(lines), reasonPt * s, w)
    // A short question without a reason is still as high as its disc. The 0.06 between question
    // and reason counts only where there is a reason.
    const height = (s: number) =>
      Math.max(disc(s), textH(s) + (lines.length > 0 ? 0.06 + reasonH(s) : 0))
    return { n, text, lines, textH, reasonH, height }
  })
  // The rows above use this before it is defined, which works because their functions first run
  // when the piece is measured or drawn.
  const disc = (s: number) => lineHeight(size * s) * 0.95
  const gap = (s: number) => 0.18 * s
  return {
    // Starting at minus one gap cancels the one after the last row: three rows have two gaps.
    height: (s) => rows.reduce((sum, row) => sum + row.height(s) + gap(s), -gap(s)),
    draw(slide, top, s) {
      let y = top
      for (const { n, text, lines, textH, reasonH, height } of rows) {
        const across = disc(s)
        // The disc is centred on the question's first line, not on the whole row, so it stays at
        // the top of a long question.
        const middle = y + lineHeight(textPt * s) / 2
        const box = { x: look.x, y: middle - across / 2, w: across, h: across }
        slide.ellipse(box, accent)
        const number = { text: String(n), pt: 0.75 * size * s, font: body, color: onAccent }
        slide.text(box, [{ runs: [{ ...number, bold: true }] }], {
          align: 'center',
          valign: 'middle',
        })
        const x = look.x + NUMBER_W
        const asked = { text, pt: textPt * s, font: heading, color: ink }
        slide.text({ x, y, w, h: textH(s) }, [{ runs: [asked] }])
        const style = { pt: reasonPt * s, font: body, color: muted }
        // Without a reason there are no paragraphs, and PptxSlide.text then draws nothing.
        slide.text(
          { x, y: y + textH(s) + 0.06, w, h: reasonH(s) },
          lines.map((runs) => ({ runs: styledRuns(runs, style, look, s) })),
        )
        y += height(s) + gap(s)
      }
    },
  }
}
