import type { Passages } from '../../../core/records/model/passages'
import { boxOfWords, selectedRange, type WordsPlace } from '../kit/use-selected-words'

/** Words selected in a Document's text. */
export interface PassageSelection extends WordsPlace {
  /** Offsets in `source.md`, the end exclusive. */
  start: number
  end: number
  /** What a reader sees between them. */
  quote: string
}

/**
 * The words selected in the box that holds the text. Every piece of it is an
 * element with `data-s`, the offset of its first character.
 */
export function readPassage(box: HTMLElement, passages: Passages): PassageSelection | null {
  const range = selectedRange(box)
  if (!range) return null
  const start = offsetAt(box, range.startContainer, range.startOffset, 'start')
  const end = offsetAt(box, range.endContainer, range.endOffset, 'end')
  if (start === null || end === null || end <= start) return null
  const quote = passages.text(start, end)
  return quote ? { start, end, quote, ...boxOfWords(range, box) } : null
}

const offsetOf = (piece: HTMLElement): number => Number(piece.dataset.s)

/**
 * The text's offset at a place on the page. Between two pieces a selection
 * starts with the one after and ends with the one before.
 */
function offsetAt(
  box: HTMLElement,
  node: Node,
  offset: number,
  edge: 'start' | 'end',
): number | null {
  const own =
    node.nodeType === Node.TEXT_NODE && node.parentElement?.closest<HTMLElement>('[data-s]')
  if (own && box.contains(own)) return offsetOf(own) + offset

  const pieces = box.querySelectorAll<HTMLElement>('[data-s]')
  const point = document.createRange()
  point.setStart(node, offset)
  /** Whether the piece begins at or after the point. */
  const follows = (piece: HTMLElement) => point.comparePoint(piece, 0) >= 0
  let low = 0
  let high = pieces.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (follows(pieces[middle]!)) high = middle
    else low = middle + 1
  }
  if (edge === 'start') {
    const next = pieces[low]
    return next ? offsetOf(next) : null
  }
  const last = pieces[low - 1]
  return last ? offsetOf(last) + (last.textContent?.length ?? 0) : null
}
