import type { PdfItem } from './pdf-item'

/** What stands together in a line that was drawn behind others. */
interface Piece {
  items: PdfItem[]
  x: number
  end: number
  y: number
  size: number
}

const RAISED = /^[-−+]?\d{1,3}$/
/** `withMarks` knows the signs of lists. */
const LABEL = /^(?:[^\p{L}\p{N}]|(?:\d{1,3}|\p{L})[.)])$/u
/** Of the text's size: within a line, a mark touches its word, and a blank is no wider. */
const TOUCHING = 0.2
export const ONE_BLANK = 0.6
/** Between two words of a justified line. */
const WIDEST_BLANK = 1
/** From here on, room between two texts is a blank. */
const LEAST_BLANK = 0.1
/** Above its line stands a mark. */
export const [LEAST_ABOVE, MOST_ABOVE] = [0.2, 0.6]
/** No mark stands further above its line. */
const HIGHEST = 12

const endOf = ({ x, width }: PdfItem): number => x + width
const isWritten = ({ text }: PdfItem): boolean => text.trim() !== ''

const textOf = ({ items }: Piece): string => items.map(({ text }) => text).join('')
const isMark = (piece: Piece): boolean => RAISED.test(textOf(piece))

function piecesOf(line: readonly PdfItem[]): Piece[] {
  const pieces: Piece[] = []
  for (const item of line.filter(isWritten)) {
    const last = pieces.at(-1)
    const isNext =
      last &&
      item.told?.id === last.items[0]!.told?.id &&
      Math.abs(item.x - last.end) < ONE_BLANK * item.size
    if (!isNext) pieces.push({ items: [], x: item.x, end: item.x, y: item.y, size: item.size })
    const piece = pieces.at(-1)!
    // With the blanks between them.
    if (isNext) piece.items = line.slice(line.indexOf(piece.items[0]!), line.indexOf(item) + 1)
    else piece.items.push(item)
    piece.end = endOf(item)
  }
  return pieces
}

interface Place {
  line: PdfItem[]
  left: PdfItem | undefined
  right: PdfItem | undefined
  /** Whether nothing but the room beside it speaks for it. */
  isOpen: boolean
}

/** Where a line has room for a piece: between two words, or at its end or start. */
function placeIn(line: PdfItem[], piece: Piece): Place | null {
  const { x, end, y, size, items } = piece
  const words = line.filter(isWritten).toSorted((a, b) => a.x - b.x)
  const left = words.findLast((word) => word.x < x && endOf(word) < x + TOUCHING * size)
  const right = words.find((word) => word.x > end - TOUCHING * size)
  const near = left ?? right
  const between = line.slice(left ? line.indexOf(left) + 1 : 0, right && line.indexOf(right))
  const isTaken =
    between.some(isWritten) ||
    words.some((word) => word !== left && word !== right && word.x < end && endOf(word) > x)
  if (!near || isTaken) return null
  const above = (y - near.y) / near.size
  const gaps = [left ? x - endOf(left) : Infinity, right ? right.x - end : Infinity]
  const isClose = gaps.map((gap) => gap < (left && right ? WIDEST_BLANK : ONE_BLANK) * size)
  const told = items[0]!.told?.id
  const isSamePart = [left, right].some((word) => told && word?.told?.id === told)
  const place = { line, left, right, isOpen: !isSamePart && !(left && right) }
  if (isMark(piece) && size < 0.9 * near.size) {
    // It may begin a line, and a footnote: then it isn't part of the text above.
    const touches = Math.min(...gaps) < TOUCHING * near.size || isSamePart
    return touches && above > LEAST_ABOVE && above < MOST_ABOVE ? { ...place, isOpen: false } : null
  }
  const isOther = [left, right].some((word) => told && word?.told && word.told.id !== told)
  const fits =
    isSamePart ||
    (!isOther && isClose.includes(true) && (isClose[0] || !left) && (isClose[1] || !right))
  const isOnLine = Math.abs(above) < LEAST_BLANK && Math.abs(size - near.size) < 0.2 * near.size
  return fits && isOnLine ? place : null
}

const blank = (like: PdfItem, x: number, end: number): PdfItem[] =>
  end - x > LEAST_BLANK * like.size
    ? [{ ...like, text: ' ', x, width: end - x, endsLine: false, endsInBlank: true }]
    : []

/**
 * What a web page has moved by itself, as most do with the marks of footnotes and some with their links, is drawn
 * behind all other text: "10" in one line and a "6" far below are 10⁶. It goes to the line that it stands in.
 */
export function withLatePieces(items: PdfItem[]): PdfItem[] {
  const lines: PdfItem[][] = [[]]
  for (const item of items) {
    lines.at(-1)!.push(item)
    if (item.endsLine) lines.push([])
  }
  const byHeight = new Map<number, Set<PdfItem[]>>()
  for (const [at, line] of lines.entries()) {
    const isEnded = line.some(({ endsLine }) => endsLine)
    const pieces = piecesOf(line).filter((piece) => !LABEL.test(textOf(piece)))
    const places = pieces.map((piece) => {
      const lowest = piece.y - (isMark(piece) ? HIGHEST : 2)
      for (let y = Math.round(piece.y) + 1; y > lowest; y--)
        for (const above of byHeight.get(y) ?? []) {
          const place = placeIn(above, piece)
          if (place) return place
        }
      return null
    })
    // Or it is a cell, and the others are those beside it.
    const areAll = places.every((place) => place)
    let left = line
    for (const [number, place] of places.entries()) {
      const piece = pieces[number]!
      // The one before it may stand there now, too.
      const now = place && (areAll || !place.isOpen) && placeIn(place.line, piece)
      if (!now) continue
      insert(now, piece)
      left = left.filter((item) => !piece.items.includes(item))
    }
    if (left !== line) {
      const rest = left.some(isWritten) ? left : []
      lines[at] = rest.map((item) => ({ ...item, endsLine: isEnded && item === rest.at(-1) }))
    }
    for (const { y } of lines[at]!.filter(isWritten)) {
      const same = byHeight.get(Math.round(y)) ?? new Set()
      byHeight.set(Math.round(y), same.add(lines[at]!))
    }
  }
  return lines.flat()
}

function insert({ line, left, right }: Place, { items, x, end }: Piece): void {
  const isEnded = line.some(({ endsLine }) => endsLine)
  const from = left ? line.indexOf(left) + 1 : 0
  const to = right ? line.indexOf(right) : line.length
  line.splice(
    from,
    Math.max(0, to - from),
    ...(left ? blank(left, endOf(left), x) : []),
    ...items,
    ...(right ? blank(right, end, right.x) : []),
  )
  for (const [at, item] of line.entries())
    if (item.endsLine !== (isEnded && at === line.length - 1))
      line[at] = { ...item, endsLine: !item.endsLine }
}
