/**
 * A slide's measures, in inches, and its type, in points. The page's style sheet, the
 * fitting, the PowerPoint file and the charts that R draws all read them here.
 */

export const SLIDE = { w: 13.333, h: 7.5, padX: 0.85, top: 0.62, bottom: 6.8 } as const

export const BODY_W = SLIDE.w - 2 * SLIDE.padX
/** A chapter slide's body is this much narrower. */
export const CHAPTER_INSET = 0.5
/** Between an evidence slide's picture and the panel that reads it. */
export const EVIDENCE_GAP = 0.45
export const EVIDENCE_W = ((BODY_W - EVIDENCE_GAP) * 2) / 3
export const PANEL_W = BODY_W - EVIDENCE_GAP - EVIDENCE_W
/** Between the two columns of a split slide. */
export const SPLIT_GAP = 0.7
/** Lines longer than this are hard to read. */
export const READING_W = 9.8

/** How much a slide says. */
export type Density = 'normal' | 'dense' | 'packed'

/** By how much the slide says. */
export const BODY_PT: Readonly<Record<Density, number>> = { normal: 18, dense: 14.5, packed: 12 }
/** Between what stands on it. */
export const BODY_GAP: Readonly<Record<Density, number>> = {
  normal: 0.26,
  dense: 0.2,
  packed: 0.14,
}
/** Under its heading. */
export const HEAD_GAP = 0.36
/** A Markdown table's type, to that of the text around it. */
export const TABLE_SHARE = 0.85
/** Tried in this order. */
export const TABLE_PT = [14, 13, 12, 11, 10] as const

/** How much of the cover the accent colour fills, from the top. */
export const COVER_FIELD = 0.66

/**
 * The same slide in the page, in hundredths of its width, so that it looks alike at
 * every size. There text is measured instead of estimated, and may be a little larger.
 */
export const PAGE_SLIDE = {
  padX: 6.4,
  top: 4.8,
  bottom: 5.4,
  /** Of the cover and of chapter slides. */
  insetX: 8,
  body: { normal: 1.9, dense: 1.55, packed: 1.25 } satisfies Record<Density, number>,
  /** A chart's least height: below that nobody can read it. */
  chart: 14,
} as const

export const inPageWidths = (inches: number): number => (inches / SLIDE.w) * 100

const tenths = (inches: number): number => Math.floor(inches * 10) / 10

/** The boxes that a chart can be drawn for. */
export const CHART_SIZES = {
  'two-thirds': { width: tenths(EVIDENCE_W), height: 4 },
  full: { width: tenths(BODY_W), height: 4 },
}
