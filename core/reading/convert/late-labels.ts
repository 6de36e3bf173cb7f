import { BULLET_SIGNS } from '../../base/bullet-signs'
import type { PdfItem } from './pdf-extractor'

const LABEL = new RegExp(
  String.raw`^(?:[·${BULLET_SIGNS}]|[(（]?(?:\d{1,3}|[ivxlc]{1,6}|\p{L})[.)）、])$`,
  'iu',
)

/** Of the text's size: so far before its text stands a label. */
const FURTHEST = 3

/** Some programs draw the numbers and bullets of all lists behind the page's text: each belongs before its line. */
export function withLabelsInPlace(items: readonly PdfItem[]): readonly PdfItem[] {
  if (!items.some(({ text }) => LABEL.test(text))) return items
  const drawn = items.flatMap((item, at) => (item.text.trim() ? at : []))
  /** Where lines begin, by their height on the page. */
  const lines = new Map<number, number[]>()
  const labels = new Map<number, PdfItem>()
  const moved = new Set<number>()
  for (const [index, at] of drawn.entries()) {
    const item = items[at]!
    const height = Math.round(item.y)
    const isAlone = [drawn[index - 1], drawn[index + 1]].every(
      (other) => other === undefined || Math.abs(items[other]!.y - item.y) > 1,
    )
    const place =
      isAlone && LABEL.test(item.text)
        ? [height - 1, height, height + 1]
            .flatMap((each) => lines.get(each) ?? [])
            .find((line) => !labels.has(line) && isBefore(item, items[line]!))
        : undefined
    if (place === undefined) {
      const line = lines.get(height)
      if (line) line.push(at)
      else lines.set(height, [at])
    } else {
      labels.set(place, item)
      moved.add(at)
    }
  }
  return items.flatMap((item, at) => {
    if (moved.has(at)) return []
    const label = labels.get(at)
    return label ? [{ ...label, text: `${label.text} `, endsLine: false }, item] : [item]
  })
}

function isBefore({ x, width, size }: PdfItem, text: PdfItem): boolean {
  const gap = text.x - x - width
  return gap > 0 && gap < FURTHEST * size
}
