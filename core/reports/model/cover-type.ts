import { coverKicker } from './part-texts'
import type { ReportModel } from './report-model'
import { COVER_FIELD, SLIDE } from './slide-geometry'
import { lineHeight, wrappedLines } from './text-estimates'

/** A longer title is set smaller. */
const LONG_TITLE = 60

/** A deck's title and what stands with it, on the cover's coloured field, in inches. */
export const COVER_TEXT = {
  x: 1.07,
  y: 0.5,
  w: (SLIDE.w - 2 * 1.07) * 0.88,
  h: SLIDE.h * COVER_FIELD - 0.56 - 0.5,
} as const

export const isLongTitle = ({ title }: Pick<ReportModel, 'title'>): boolean =>
  title.length > LONG_TITLE

export const titlePt = (model: Pick<ReportModel, 'title'>): number => (isLongTitle(model) ? 40 : 50)
export const SUBTITLE_PT = 20
export const KICKER_PT = 12
/** Capitals with room between them, to other letters. */
const CAPITALS = 1.5

/** How far title and subtitle are shrunk to fit on the field: 1 for nearly every report. */
export function coverScale(model: ReportModel): number {
  const { w, h } = COVER_TEXT
  const height = (text: string, pt: number) => wrappedLines(text, pt, w) * lineHeight(pt)
  const kicker = height(coverKicker(model), KICKER_PT * CAPITALS) / CAPITALS + 0.3
  const needed = (scale: number) =>
    kicker +
    height(model.title, titlePt(model) * scale) +
    (model.subtitle ? height(model.subtitle, SUBTITLE_PT * scale) : 0)
  let scale = 1
  while (scale > 0.2 && needed(scale) > h) scale = Number((scale - 0.04).toFixed(2))
  return scale
}
