import { outputCaption, outputFootnote } from '../model/part-texts'
import type { ReportPart } from '../model/report-model'
import { BODY_GAP, BODY_PT, HEAD_GAP, PAGE_SLIDE, READING_W, SLIDE } from '../model/slide-geometry'
import { slideDensity, slideHead } from '../model/slide-layout'
import { headHeight, lineHeight, wrappedLines } from '../model/text-estimates'
import { partWords } from '../model/word-count'

/** How far the page sets a slide's text smaller. */
const SMALLEST = 0.6

/**
 * Whether a slide's charts cover other things in the page, which keeps them as large as
 * they can be read at. The tool has no browser to measure it; PowerPoint shrinks them.
 */
export function crowdsCharts(parts: readonly ReportPart[]): boolean {
  const { head, body } = slideHead(parts)
  const isChart = (part: ReportPart) => part.kind === 'output' && part.output === 'chart'
  if (body.filter(isChart).length < 2) return false
  const pt = BODY_PT[slideDensity(parts)] * SMALLEST
  const lines = (text: string, size = pt) => wrappedLines(text, size, READING_W) * lineHeight(size)
  const inches = (pageWidths: number) => (pageWidths * SLIDE.w) / 100
  const heights = body.map((part) =>
    part.kind === 'output' && isChart(part)
      ? inches(PAGE_SLIDE.chart) +
        [part.title, outputCaption(part), outputFootnote(part)]
          .filter(Boolean)
          .reduce((sum, text) => sum + lines(text), 0)
      : lines(partWords(part)),
  )
  const room =
    SLIDE.h -
    inches(PAGE_SLIDE.top + PAGE_SLIDE.bottom) -
    (head === null ? 0 : (headHeight(head) + HEAD_GAP) * SMALLEST)
  const gaps = BODY_GAP.normal * (body.length - 1)
  return heights.reduce((sum, height) => sum + height, gaps) > room
}
