import { normalise } from '../../../core/records/model/passages'
import type { TranscriptAnchor } from '../../../core/records/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { boxOfWords, selectedRange, type WordsPlace } from '../kit/use-selected-words'
import { saidAt } from './transcript-marks'

/** Words selected in a transcript, as a draft for a Note, with the place of the bar above them. */
export interface TranscriptSelection extends WordsPlace {
  anchor: TranscriptAnchor
  quote: string
  /** Null when several people speak. */
  speaker: string | null
}

/** A place between two characters of a line's text. */
export interface TextPoint {
  line: number
  offset: number
}

type Quoted = Pick<TranscriptSelection, 'anchor' | 'quote' | 'speaker'>

/** What is said between two points, and when; null when that is only white space. */
export function quoteBetween(
  lines: readonly TranscriptSegment[],
  from: TextPoint,
  to: TextPoint,
): Quoted | null {
  const spoken: { line: TranscriptSegment; start: number; end: number; words: string }[] = []
  for (let index = from.line; index <= to.line; index++) {
    const line = lines[index]!
    const start = index === from.line ? from.offset : 0
    const end = index === to.line ? to.offset : line.text.length
    const words = line.text.slice(start, end)
    // A triple click reaches to the start of the next line, which it doesn't mean.
    if (words.trim()) spoken.push({ line, start, end, words })
  }
  const [first] = spoken
  const last = spoken.at(-1)
  if (!first || !last) return null

  const start = Math.floor(tenths(saidAt(first.line, first.start))) / 10
  const end = Math.ceil(tenths(saidAt(last.line, last.end))) / 10
  const speakers = new Set(spoken.map(({ line }) => line.speaker))
  return {
    anchor: { kind: 'transcript', start, end: Math.max(start, end) },
    quote: normalise(spoken.map(({ words }) => words).join(' ')),
    speaker: speakers.size === 1 ? first.line.speaker : null,
  }
}

/** Without the last digits of a computed number, which would round 12.3 up to 12.4. */
const tenths = (seconds: number) => Number((seconds * 10).toFixed(6))

/**
 * The words selected on the page, when they lie in the box with the lines. Each
 * line is an element with `data-line`, and its text one with `data-text`; what
 * can't be edited in there, such as tags, is no text of the line.
 */
export function readSelection(
  box: HTMLElement,
  lines: readonly TranscriptSegment[],
): TranscriptSelection | null {
  const range = selectedRange(box)
  if (!range) return null
  const from = pointIn(range.startContainer, range.startOffset, 'start')
  const to = pointIn(range.endContainer, range.endOffset, 'end')
  const quoted = from && to && quoteBetween(lines, from, to)
  return quoted && { ...quoted, ...boxOfWords(range, box) }
}

/** The place in the transcript of a place on the page; null outside the lines. */
function pointIn(node: Node, offset: number, edge: 'start' | 'end'): TextPoint | null {
  const element = node instanceof Element ? node : node.parentElement
  const inside = element?.closest<HTMLElement>('[data-line]')
  // Between two lines, a selection starts with the one after and ends with the one before.
  const row = inside ?? rowBeside(node.childNodes[edge === 'start' ? offset : offset - 1], edge)
  const text = row?.querySelector('[data-text]')
  if (!row || !text) return null

  const words = document.createRange()
  words.selectNodeContents(text)
  const side = inside ? words.comparePoint(node, offset) : edge === 'start' ? -1 : 1
  if (side < 0) words.collapse(true)
  else if (side === 0) words.setEnd(node, offset)
  const content = words.cloneContents()
  for (const tags of content.querySelectorAll('[contenteditable=false]')) tags.remove()
  return { line: Number(row.dataset.line), offset: content.textContent?.length ?? 0 }
}

function rowBeside(beside: Node | undefined, edge: 'start' | 'end'): HTMLElement | undefined {
  if (!(beside instanceof HTMLElement)) return undefined
  if (beside.matches('[data-line]')) return beside
  return [...beside.querySelectorAll<HTMLElement>('[data-line]')].at(edge === 'start' ? 0 : -1)
}
