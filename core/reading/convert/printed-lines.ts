import { raised } from './markdown-text'
import type { PdfItem } from './pdf-extractor'
import { lineText } from './reading-order'

export interface PrintedLine {
  text: string
  x: number
  y: number
  size: number
  page: number
}

/** Of all signs: as many as a reader can do without. */
const MOST_UNREADABLE = 0.3

/** A page's lines from top to bottom, without blank ones. */
export function pageLines(items: PdfItem[], page: number): PrintedLine[] {
  const lines: PrintedLine[] = []
  let line: PdfItem[] = []
  const end = () => {
    const text = lineText(withRaised(line)).replace(/\s+/g, ' ').trim()
    const written = line.filter((item) => item.text.trim())
    const y = line[0]?.y ?? 0
    line = []
    if (!text) return
    const x = written.reduce((least, item) => Math.min(least, item.x), Number.POSITIVE_INFINITY)
    const size = written.reduce((most, item) => Math.max(most, item.size), 0)
    lines.push({ text, x, y, size, page })
  }
  for (const item of items) {
    line.push(item)
    if (item.endsLine) end()
  }
  end()
  return lines
}

/** The marks of footnotes and exponents are smaller than the text beside them, and stand a little higher. */
function withRaised(line: readonly PdfItem[]): PdfItem[] {
  const beside = line.reduce<PdfItem | undefined>(
    (most, item) => (item.text.trim() && item.size > (most?.size ?? 0) ? item : most),
    undefined,
  )
  return line.map((item) => {
    const { size, y } = beside ?? item
    const isRaised = item.size < 0.9 * size && item.y > y + 0.2 * size && item.y < y + 0.6 * size
    return isRaised ? { ...item, text: raised(item.text) } : item
  })
}

/** Letters without a name come as control signs, or as places that only their font knows. */
const NAMELESS = /[\p{Cc}\ue000-\uf8ff\ufffd]/gu

/**
 * Where even the blanks between the words are control signs, all letters are others than those drawn:
 * the font has numbered them in its own order.
 */
export function isReadable(lines: readonly PrintedLine[]): boolean {
  let [signs, unreadable] = [0, 0]
  for (const { text } of lines) {
    const nameless = text.match(NAMELESS)?.length ?? 0
    signs += text.length
    unreadable += nameless > text.length / 10 ? text.length : nameless
  }
  return unreadable <= MOST_UNREADABLE * signs
}
