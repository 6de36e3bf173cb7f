import { boundsOf, type DrawnPath, drawnPaths } from './drawn-rules'
import type { PdfItem } from './pdf-item'

/** In points: no text's bullet is smaller, nor larger but beside large or high letters. */
const SMALLEST = 1.5
const LARGEST = 6
const LARGEST_OF_ALL = 12
/** Of the text's size. */
const LARGE = 0.65
/** A bullet is as wide as high. */
const ROUND = 1.2

interface Place {
  x: number
  end: number
  middle: number
  /** How wide it looks: a line has no width of its own. */
  side: number
}

/** Where a path lies that may be a bullet. */
function placeOf(path: DrawnPath): Place | null {
  const { x, end, bottom, top } = boundsOf(path)
  const height = top - bottom
  // XeTeX draws a square as a short line that is as thick as long.
  const width = path.isStroked && path.steps.length === 2 && end - x < 0.1 ? height : end - x
  const isBullet =
    Math.min(width, height) > SMALLEST &&
    Math.max(width, height) < LARGEST_OF_ALL &&
    Math.max(width / height, height / width) < ROUND
  return isBullet ? { x, end, middle: (bottom + top) / 2, side: width } : null
}

/** A path of more steps is a drawing: browsers need 18 for a circle, and 34 beside large letters. */
const MOST_STEPS = 36
/** A page with more of them has a chart. */
const MOST_BULLETS = 300
/** Of the text's size: how far a bullet may stand before its item, and how high its middle above the line's foot. */
const BESIDE = 2.5
/** Of the text's size: words that stand so far before a bullet are of another column. */
const OTHER_COLUMN = 1.5
const LOWEST = 0.15
const HIGHEST = 0.7

/** Some programs draw the bullets of a list as circles and squares: each stands before its item as a sign. */
export function withDrawnBullets(items: PdfItem[], drawn: readonly object[]): PdfItem[] {
  const places = drawnPaths(drawn)
    .filter(({ steps }) => steps.length <= MOST_STEPS)
    .flatMap((path) => placeOf(path) ?? [])
  if (places.length === 0 || places.length > MOST_BULLETS) return items
  const written = items.filter(({ text }) => text.trim())
  const bullets = new Map<PdfItem, PdfItem>()
  for (const { x, end, middle, side } of places) {
    const line = written.filter(
      ({ y, size }) => middle - y > LOWEST * size && middle - y < HIGHEST * size,
    )
    /** How far it stands before an item, and below zero where that begins before it. */
    const isFromRight = line.some((item) => item.isFromRight)
    const gapTo = (item: PdfItem) => (isFromRight ? x - item.x - item.width : item.x - end)
    const isFirst = line.every((item) => {
      const width = item.width + end - x
      return gapTo(item) >= 0 || gapTo(item) + width < -OTHER_COLUMN * item.size
    })
    const item = line.find(
      (each) =>
        gapTo(each) >= 0 &&
        gapTo(each) < BESIDE * each.size &&
        // TeX draws a table's upright lines row by row: each is as high as its text.
        side < Math.max(LARGEST, LARGE * each.size),
    )
    if (item && isFirst)
      bullets.set(item, { ...item, text: '• ', x, width: end - x, endsLine: false })
  }
  return items.flatMap((item) => (bullets.has(item) ? [bullets.get(item)!, item] : item))
}
