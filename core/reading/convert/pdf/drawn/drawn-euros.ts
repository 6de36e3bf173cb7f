import { boundsOf, drawnPaths } from './drawn-rules'
import type { PdfItem } from './pdf-item'

/** In points, and of the text's size: how thick and how long the strokes of € are. */
const THICKEST = 0.1
const SHORTEST = 0.35
const LONGEST = 0.65
/** Of the text's size: how far apart they are. */
const APART = 0.25
/** Of the text's size: the letter's place is only known from how long the text before it is. */
const NEAR = 5

const LONE_C = /(?<!\p{L})C(?!\p{L})/gu

/** Where a font has no €, TeX draws a C and two strokes: "25 C" would be another price. */
export function withDrawnEuros(items: PdfItem[], drawn: readonly object[]): PdfItem[] {
  if (!items.some(({ text }) => text.search(LONE_C) >= 0)) return items
  const strokes = drawnPaths(drawn)
    .filter(({ steps }) => steps.length <= 2)
    .map(boundsOf)
    .filter(({ bottom, top }) => top - bottom < THICKEST)
  const pairs = strokes.filter((stroke, at) => {
    const next = strokes[at + 1]
    return next && Math.abs(next.x - stroke.x) < 0.5 && next.bottom < stroke.bottom
  })
  const whole = [...items]
  for (const { x, end, bottom } of pairs) {
    let [best, place, least] = [-1, 0, NEAR]
    for (const [at, item] of whole.entries()) {
      const above = (bottom - item.y) / item.size
      const length = (end - x) / item.size
      if (above < APART || above > 2 * APART || length < SHORTEST || length > LONGEST) continue
      for (const { index } of item.text.matchAll(LONE_C)) {
        const from = item.x + (index / item.text.length) * item.width
        const distance = Math.abs(from - x) / item.size
        if (distance < least) [best, place, least] = [at, index, distance]
      }
    }
    const item = whole[best]
    if (!item) continue
    const text = `${item.text.slice(0, place)}€${item.text.slice(place + 1)}`
    whole[best] = { ...item, text }
  }
  return whole
}
