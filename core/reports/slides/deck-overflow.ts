import { misfitWarning } from '../model/fit-slides'
import type { ReportModel, ReportPart } from '../model/report-model'
import type { OfficeImage, Visuals } from '../office/office-media'
import { layoutSlide } from '../office/pptx/layout-slide'
import { deckStyles } from '../office/pptx/slide-look'
import { sizeOf } from '../render/images'
import { crowdsCharts } from './crowded-charts'

/** One sentence for each slide that runs over, however small its text is set. */
export function deckOverflow(model: ReportModel): string[] {
  if (model.form !== 'deck') return []
  const styles = deckStyles(model)
  const media = { clips: new Map(), visuals: measuredVisuals(model) }
  // A slide gets one sentence at most, and overflow goes before crowding. Section 0 is slide 2,
  // hence the 2 added to the index.
  return model.sections.flatMap((parts, index) => {
    if (!layoutSlide(parts, styles, media).fits)
      return [
        `Slide ${index + 2} doesn't fit, even set smaller, so part of it is cut off in PowerPoint: ${overflowAdvice(parts)}`,
      ]
    const what = 'the chart runs into what is below it'
    return crowdsCharts(parts) ? [misfitWarning({ slide: index + 2, what })] : []
  })
}

function overflowAdvice(parts: readonly ReportPart[]): string {
  // The first match wins, so a slide with both a table and questions gets the advice on the table.
  if (parts.some((part) => part.kind === 'output' && part.table))
    return 'cut the table short in its script, or move it to its own slide.'
  if (parts.some(({ kind }) => kind === 'questions'))
    return 'list fewer research questions on it, or give them a slide of their own.'
  return 'shorten its text, or split it into two slides at a --- line.'
}

/** Pictures that have a size and nothing else: more isn't needed to lay out a slide. */
function measuredVisuals({ sections }: ReportModel): Visuals {
  const visuals = new Map<string, OfficeImage>()
  for (const part of sections.flat()) {
    // Images are keyed by path and charts by id, in one map.
    if (part.kind === 'image') visuals.set(part.path, measured(part))
    if (part.kind !== 'output' || part.output !== 'chart') continue
    // The size of the drawn picture goes before the stated one. A chart with neither gets no
    // entry.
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

/**
 * A size of 5 by 3 becomes 480 by 288.
 */
const inPixels = ({ width, height }: Size): Size => ({ width: width * 96, height: height * 96 })
