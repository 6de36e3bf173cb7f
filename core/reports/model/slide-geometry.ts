/**
 * Where things go on a slide, in inches, and how much room text takes. Fitting,
 * the PowerPoint file and the page's style sheet all count on these.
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
/** Tried in this order. */
export const TABLE_PT = [14, 13, 12, 11, 10] as const

/** Chinese, Japanese and Korean letters take the room of two. */
const WIDE =
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]|\p{Extended_Pictographic}/gu

/** In characters of mean width. */
export const textLength = (text: string): number => text.length + (text.match(WIDE)?.length ?? 0)

export const textWidth = (characters: number, pt: number): number => (characters * pt * 0.53) / 72

export const lineHeight = (pt: number): number => (pt * 1.32) / 72

/** How many lines a text wraps to. Nothing is measured: every output must agree on it. */
export const linesFor = (text: string, pt: number, width: number): number =>
  text
    .split('\n')
    .reduce(
      (lines, line) => lines + Math.max(1, Math.ceil(textWidth(textLength(line), pt) / width)),
      0,
    )

/** A table row's; `shares` are its columns' shares of the width. */
export function rowHeight(
  row: readonly string[],
  pt: number,
  shares: readonly number[],
  width: number,
): number {
  const lines = row.map((cell, column) =>
    linesFor(cell, pt, Math.max(0.3, width * (shares[column] ?? 0) - 0.16)),
  )
  return Math.max(1, ...lines) * lineHeight(pt) + 0.08
}

export const headHeight = (head: string): number =>
  linesFor(head.replace(/[*_`]/g, ''), 31, 0.84 * BODY_W) * lineHeight(31) * 0.95
