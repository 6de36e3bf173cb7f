import { raised } from '../markdown-text'
import type { PdfItem } from './drawn/pdf-item'

/** Of Chinese and Japanese: they leave free what others have a blank for. */
export const WIDE_STOP = /[。、，．！？：；]$/

/** Of the text's size: the mark of a footnote or an exponent stands no further from a word, as French TeX sets them behind an address. */
const TOUCHING = 0.2
/** Where a line draws its blanks, and none stands between, it may be stretched a little more. */
const TOUCHING_IN_TEXT = 0.3
/** Before the footnote itself, a blank may follow it; and a full stop of Japanese beyond the edge leaves as much free. */
const ONE_BLANK = 0.55

/**
 * The marks of footnotes and exponents are smaller than the text that they touch, and stand a little higher.
 * So do small figures in a table or a dashboard, but apart: "Price 25" is no power.
 */
export function withRaised(line: readonly PdfItem[]): PdfItem[] {
  const drawn = line.filter((item) => item.text.trim())
  const size = drawn.reduce((most, item) => Math.max(most, item.size), 0)
  const beside = drawn.find((item) => item.size === size)
  const isPlain = drawn.every((item) => item.size === size && item.y === beside!.y)
  if (isPlain) return [...line]
  // An exponent's sign may be drawn behind its figure.
  // Nor does an accent of its own stand between a mark and its word.
  const written = drawn.filter(({ width }) => width > 0).toSorted((a, b) => a.x - b.x)
  const isSmall = (item: PdfItem) => {
    const above = item.y - (beside?.y ?? item.y)
    return (
      (item.size < 0.9 * size && above > 0.2 * size && above < 0.6 * size) ||
      (beside !== undefined && isHigh(item, beside))
    )
  }
  const drawsBlanks = line.some(({ endsInBlank }) => endsInBlank)
  const touching = (between: PdfItem | undefined) =>
    drawsBlanks && !between?.endsInBlank ? TOUCHING_IN_TEXT : TOUCHING
  const marks = new Set<PdfItem>()
  const places = [...written.entries()]
  // Both ways: a sign may touch the text through another one, from either side.
  for (const [at, item] of [...places, ...places.toReversed()]) {
    const touches = (other: PdfItem | undefined, most: number) =>
      other && (marks.has(other) || !isSmall(other)) && gapBetween(item, other) < most * size
    const before = written[at - 1]
    const most = touching(line[line.indexOf(item) - 1])
    const isMark =
      touches(before, WIDE_STOP.test(before?.text ?? '') ? ONE_BLANK : most) ||
      touches(written[at + 1], at === 0 ? ONE_BLANK : TOUCHING)
    if (isSmall(item) && isMark) marks.add(item)
  }
  if (marks.size === 0) return [...line]
  return line.flatMap((item, at) => {
    const [before, next] = [line[at - 1], line[at + 1]]
    // What a justified line leaves free there is no blank.
    const isFree =
      !item.text.trim() &&
      /^[\d+−-]/.test(next?.text ?? '') &&
      before &&
      next &&
      marks.has(next) &&
      !marks.has(before) &&
      Math.abs(gapBetween(next, before)) < touching(item) * size
    if (isFree) return []
    return marks.has(item) ? { ...item, text: raised(item.text) } : item
  })
}

/** LibreOffice may raise a mark's figures and leave them as large as the others. */
const isHigh = (item: PdfItem, beside: PdfItem): boolean => {
  const above = (item.y - beside.y) / beside.size
  return /^[-−+]?\d+$/.test(item.text) && above > 0.3 && above < 0.95
}

/** Below zero where one stands above the other. */
export const gapBetween = (item: PdfItem, other: PdfItem): number =>
  Math.max(item.x - (other.x + other.width), other.x - (item.x + item.width))
