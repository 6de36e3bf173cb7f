import { CELL } from '../column-edges'
import type { PdfItem } from '../drawn/pdf-item'

/** In points: the texts of one column begin, end or stand in the middle below each other. */
export const ALIGNED = 2

/** Of the text's size: so much is free between cells, or less where those of other rows part, too. */
export const SURELY = 2.5
export const WIDE = 1
export const NARROW = 0.35
/** No font has narrower ones. */
export const BLANK = 0.1
/** As far from a row, others of its table stand. */
const AROUND = 12
/** The lines of a cell stand no further apart. */
export const PITCH = 1.75

/** Of the least that the line leaves free: the blanks of a justified one are all as wide as each other. */
export const WIDER = 1.6

/** More than a blank before a text, and where that begins. */
interface Gap {
  x: number
  y: number
  width: number
  /** Than the blanks of its line. */
  isWider: boolean
}

export const isOnLine = (item: PdfItem, before: PdfItem | undefined): boolean =>
  before !== undefined && Math.abs(before.y - item.y) < item.size / 3 && item.x >= before.x

export const roomBefore = (item: PdfItem, before: PdfItem | undefined): number =>
  isOnLine(item, before) ? item.x - before!.x - before!.width : 0

/** Behind the last line of a cell, the next one begins further up. */
const isAbove = (item: PdfItem, before: PdfItem | undefined): boolean =>
  before !== undefined && item.y > before.y + item.size / 2 && item.x > before.x + before.width

/** Whether a line begins right below the words of the one before it, which begins at `start`. */
const isBelowWithin = ({ x, y, size }: PdfItem, before: PdfItem | undefined, start: number) =>
  before !== undefined &&
  before.y - y > size / 2 &&
  before.y - y < PITCH * size &&
  x > start + CELL * size &&
  x < before.x + before.width

/** For each text, the least that its line leaves free between two. */
export function leastGaps(items: readonly PdfItem[]): number[] {
  const least: number[] = []
  let start = 0
  for (const at of items.keys()) {
    const next = items[at + 1]
    if (next && isOnLine(next, items[at])) continue
    const line = items.slice(start, at + 1)
    const gaps = line.slice(1).map((item, index) => roomBefore(item, line[index]))
    const width = Math.min(...gaps.filter((gap) => gap > BLANK * items[at]!.size))
    for (; start <= at; start++) least.push(width)
  }
  return least
}

/** Texts that stand far from the one before them on their line. */
export function textsApart(items: readonly PdfItem[]): number {
  const written = items.filter(({ text }) => text.trim())
  return written.filter((item, at) => roomBefore(item, written[at - 1]) > WIDE * item.size).length
}

/** In letters: a line that goes on within a sentence is text, and no row. */
const LONG = 20

/** Of the text's size: how far the lines of a page's paragraphs stand from each other at least. */
export function textPitch(items: readonly PdfItem[]): number {
  let least = Number.POSITIVE_INFINITY
  let [start, isText] = [0, true]
  for (const [at, item] of items.entries()) {
    const before = items[at - 1]
    if (isOnLine(item, before)) {
      isText &&= roomBefore(item, before) < WIDE * item.size
      continue
    }
    const pitch = before?.size === item.size ? (before.y - item.y) / item.size : 0
    const goesOn =
      isText &&
      before !== undefined &&
      before.x + before.width - items[start]!.x > LONG * item.size &&
      /[\p{L},]\s*$/u.test(before.text) &&
      /^\s*[\p{Ll}\p{Lo}]/u.test(item.text)
    if (goesOn && pitch > 1) least = Math.min(least, pitch)
    ;[start, isText] = [at, true]
  }
  return least
}

/** The gaps of a page, by the place at which the text behind them begins. */
export class PageGaps {
  private readonly places = new Map<number, Gap[]>()

  constructor(items: readonly PdfItem[]) {
    const least = leastGaps(items)
    let start = 0
    for (const [at, item] of items.entries()) {
      const before = items[at - 1]
      const isNextLine = !isOnLine(item, before)
      // The next line of a cell.
      const isWithin = isNextLine && isBelowWithin(item, before, start)
      const width =
        isWithin || isAbove(item, before) ? SURELY * item.size : roomBefore(item, before)
      if (isNextLine) start = item.x
      if (width <= NARROW * item.size) continue
      const place = Math.round(item.x)
      const gap = { x: item.x, y: item.y, width, isWider: width > WIDER * least[at]! }
      this.places.set(place, [...(this.places.get(place) ?? []), gap])
    }
  }

  /** Whether one of them stands above or below a text that has such a gap before it. */
  hasBeside({ x, y, size }: PdfItem, width: number, isWider: boolean, isOther: boolean): boolean {
    const place = Math.round(x)
    return [place - 1, place, place + 1].some((each) =>
      this.places.get(each)?.some((gap) => {
        const away = Math.abs(gap.y - y) / size
        const isNear = (away > 0.5 && away < AROUND) || gap.width >= SURELY * size || isOther
        const areWide = gap.width + width > 1.5 * WIDE * size || (isWider && gap.isWider)
        return isNear && Math.abs(gap.x - x) < ALIGNED / 2 && areWide
      }),
    )
  }
}
