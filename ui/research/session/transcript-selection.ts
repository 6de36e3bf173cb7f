import { normalise } from '../../../core/research/model/passages'
import type { TranscriptAnchor } from '../../../core/research/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'

/** Words selected in a transcript; a draft for a Note, and where the bar above them goes. */
export interface TranscriptSelection {
  anchor: TranscriptAnchor
  quote: string
  /** Null when several people speak. */
  speaker: string | null
  /** Pixels within the scrolled lines. */
  top: number
  left: number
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

  const start = Math.floor(tenths(timeAt(first.line, first.start))) / 10
  const end = Math.ceil(tenths(timeAt(last.line, last.end))) / 10
  const speakers = new Set(spoken.map(({ line }) => line.speaker))
  return {
    anchor: { kind: 'transcript', start, end: Math.max(start, end) },
    quote: normalise(spoken.map(({ words }) => words).join(' ')),
    speaker: speakers.size === 1 ? first.line.speaker : null,
  }
}

/** Without the last digits of a computed number, which would round 12.3 up to 12.4. */
const tenths = (seconds: number) => Number((seconds * 10).toFixed(6))

const timeAt = ({ start, end, text }: TranscriptSegment, offset: number) =>
  start + ((end - start) * offset) / Math.max(1, text.length)

/**
 * The words selected on the page, when they lie in the box with the lines. Each
 * line is an element with `data-line`, and its text one with `data-text`; what
 * can't be edited in there, such as tags, is no text of the line.
 */
export function readSelection(
  box: HTMLElement,
  lines: readonly TranscriptSegment[],
): TranscriptSelection | null {
  const selection = getSelection()
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return null
  const range = selection.getRangeAt(0)
  if (!box.contains(range.commonAncestorContainer)) return null
  const from = pointIn(box, range.startContainer, range.startOffset, 'start')
  const to = pointIn(box, range.endContainer, range.endOffset, 'end')
  const quoted = from && to && quoteBetween(lines, from, to)
  if (!quoted) return null

  const around = box.getBoundingClientRect()
  const words = range.getBoundingClientRect()
  const middle = words.left + words.width / 2 - around.left
  return {
    ...quoted,
    top: words.top - around.top + box.scrollTop,
    left: Math.min(Math.max(0, middle), around.width),
  }
}

/** The place in the transcript of a place on the page; null outside the lines. */
export function pointIn(
  box: HTMLElement,
  node: Node,
  offset: number,
  edge: 'start' | 'end',
): TextPoint | null {
  const element = node instanceof Element ? node : node.parentElement
  // Between two lines, a selection starts with the one after and ends with the one before.
  const beside = node === box ? box.children[edge === 'start' ? offset : offset - 1] : undefined
  const row = beside ?? element?.closest('[data-line]')
  const text = row?.querySelector('[data-text]')
  if (!(row instanceof HTMLElement) || !text) return null

  const words = document.createRange()
  words.selectNodeContents(text)
  const side = beside ? (edge === 'start' ? -1 : 1) : words.comparePoint(node, offset)
  if (side < 0) words.collapse(true)
  else if (side === 0) words.setEnd(node, offset)
  const content = words.cloneContents()
  for (const tags of content.querySelectorAll('[contenteditable=false]')) tags.remove()
  return { line: Number(row.dataset.line), offset: content.textContent?.length ?? 0 }
}
