import type { PdfItem } from './pdf-item'

interface Line {
  items: PdfItem[]
  x: number
  end: number
  top: number
  bottom: number
}

function linesOf(items: readonly PdfItem[]): Line[] {
  const lines: Line[] = []
  let line: PdfItem[] = []
  for (const [at, item] of items.entries()) {
    line.push(item)
    if (!item.endsLine && at < items.length - 1) continue
    const words = line.filter(({ text }) => text.trim())
    const above = lines.at(-1)
    // What marks a line's end belongs to that.
    if (words.length === 0 && !above) continue
    if (words.length === 0) above!.items.push(...line)
    else
      lines.push({
        items: line,
        x: Math.min(...words.map(({ x }) => x)),
        end: Math.max(...words.map(({ x, width }) => x + width)),
        top: Math.max(...words.map(({ y, size }) => y + size * TALL)),
        bottom: Math.min(...words.map(({ y }) => y)),
      })
    line = []
  }
  return lines
}

/** Of its size: what a letter takes above its line. */
const TALL = 0.7

const areOverEachOther = (a: Line, b: Line): boolean => a.x < b.end && b.x < a.end

/**
 * Lists and cards that a web page has moved by themselves are drawn behind all other text, too. Where the file doesn't
 * tell their order, each goes to the room between two lines that holds nothing else.
 */
export function withLateBlocks(items: PdfItem[]): PdfItem[] {
  if (items.some(({ told }) => told)) return items
  const lines = linesOf(items)
  const placed: Line[] = []
  const isBetween = (line: Line, above: Line, below: Line) =>
    line.top < above.bottom && line.bottom > below.top
  for (let first = 0, next = 0; first < lines.length; first = next) {
    next = first + 1
    for (; next < lines.length; next++) {
      const [above, line] = [lines[next - 1]!, lines[next]!]
      if (line.top > above.bottom || placed.some((each) => isBetween(each, above, line))) break
    }
    const block = lines.slice(first, next)
    const [start, end] = [block[0]!, block.at(-1)!]
    const below = placed.findIndex((line) => line.top <= end.bottom)
    const above = placed[below - 1]
    const fits =
      above !== undefined &&
      above.bottom >= start.top &&
      placed.every((line) => line.bottom >= start.top || line.top <= end.bottom) &&
      areOverEachOther(above, start) &&
      areOverEachOther(placed[below]!, end)
    placed.splice(fits ? below : placed.length, 0, ...block)
  }
  return placed.flatMap((line, at) =>
    line.items.map((item, place) =>
      place === line.items.length - 1 && at < placed.length - 1 && !item.endsLine
        ? { ...item, endsLine: true }
        : item,
    ),
  )
}
