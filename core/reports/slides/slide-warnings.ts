import { misfitWarning } from '../model/fit-slides'
import { outputCaption, outputFootnote } from '../model/part-texts'
import type { ReportModel, ReportPart } from '../model/report-model'
import { BODY_GAP, BODY_PT, HEAD_GAP, PAGE_SLIDE, READING_W, SLIDE } from '../model/slide-geometry'
import { slideDensity, slideHead } from '../model/slide-layout'
import { headHeight, lineHeight, wrappedLines } from '../model/text-estimates'
import { partWords } from '../model/word-count'
import type { OfficeImage, Visuals } from '../office/office-media'
import { layoutSlide } from '../office/pptx/layout-slide'
import { deckStyles } from '../office/pptx/slide-look'
import { sizeOf } from '../render/images'

/** One sentence for each slide of a deck that runs over, however small its text is set. */
export function slideWarnings(model: ReportModel): string[] {
  if (model.form !== 'deck') return []
  const styles = deckStyles(model)
  const media = { clips: new Map(), visuals: measuredVisuals(model) }
  return model.sections.flatMap((parts, index) => {
    if (!layoutSlide(parts, styles, media).fits) return [cutOffWarning(parts, index)]
    const what = 'the chart runs into what is below it'
    return crowdsCharts(parts) ? [misfitWarning({ slide: index + 2, what })] : []
  })
}

export const cutOffWarning = (parts: readonly ReportPart[], index: number): string =>
  `Slide ${index + 2} doesn't fit, even set smaller, so part of it is cut off in PowerPoint: ${overflowAdvice(parts)}`

function overflowAdvice(parts: readonly ReportPart[]): string {
  if (parts.some((part) => part.kind === 'output' && part.table))
    return 'cut the table short in its script, or move it to its own slide.'
  if (parts.some(({ kind }) => kind === 'questions'))
    return 'list fewer research questions on it, or give them a slide of their own.'
  return 'shorten its text, or split it into two slides at a --- line.'
}

/** How far the page sets a slide's text smaller. */
const SMALLEST = 0.6

/**
 * Whether a slide's charts cover other things in the page, which keeps them as large as
 * they can be read at. The tool has no browser to measure it; PowerPoint shrinks them.
 */
function crowdsCharts(parts: readonly ReportPart[]): boolean {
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

/** Pictures that have a size and nothing else: more isn't needed to lay out a slide. */
function measuredVisuals({ sections }: ReportModel): Visuals {
  const visuals = new Map<string, OfficeImage>()
  for (const part of sections.flat()) {
    if (part.kind === 'image') visuals.set(part.path, measured(part))
    if (part.kind !== 'output' || part.output !== 'chart') continue
    const size = (part.png && sizeOf(part.png)) ?? (part.size && inPixels(part.size))
    if (size) visuals.set(part.id, measured(size))
  }
  return visuals
}

interface Size {
  width: number
  height: number
}

const measured = ({ width, height }: Size): OfficeImage => ({
  type: 'png',
  data: new Uint8Array(),
  width,
  height,
})

const inPixels = ({ width, height }: Size): Size => ({ width: width * 96, height: height * 96 })
