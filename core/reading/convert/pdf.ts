/*
 * Turns a PDF's bytes into Markdown, judging by the place, size and first signs of its text. Each
 * page's items become lines, and the lines of all pages are then read as one list, which gives the
 * body text's size. One open block collects what goes on from line to line, so lines must come in
 * reading order: each is compared with the one before it.
 */
import { messageOf } from '../../base/errors'
import { hasLabel } from '../questionnaire-lines'
import { asParagraph, BULLET_SIGNS, escapeMarkdown, SourceFormatError } from './markdown-text'
import { type PdfItem, pdfPages } from './pdf-extractor'
import { checkPdfSize } from './pdf-size'
import { lineText } from './reading-order'

interface Line {
  text: string
  x: number
  y: number
  size: number
  page: number
}

const BULLET = new RegExp(`^[·${BULLET_SIGNS}]\\s+`)
const HEADING_SIZE = 1.25
const TOP_HEADING_SIZE = 1.7
const LONGEST_HEADING = 120
/** Of the larger text size: a wider gap between two lines begins a paragraph. */
const WIDE_GAP = 1.6
/** Of the body text's size. */
const OTHER_SIZE = 0.15

export async function pdfMarkdown(bytes: Uint8Array): Promise<string> {
  checkPdfSize(bytes)
  let pages: PdfItem[][]
  try {
    pages = await pdfPages(bytes)
  } catch (problem) {
    const message = messageOf(problem)
    throw new SourceFormatError(
      /password/i.test(message)
        ? 'It is password-protected: save a copy without a password first.'
        : `It is damaged or not a PDF (${message}).`,
      { cause: problem },
    )
  }
  return linesMarkdown(pages.flatMap(pageLines))
}

export function pageLines(items: PdfItem[], page: number): Line[] {
  const lines: Line[] = []
  let line: PdfItem[] = []
  const end = () => {
    const text = lineText(line).replace(/\s+/g, ' ').trim()
    const written = line.filter((item) => item.text.trim())
    // Taken before `line` is emptied, from its first item, even a blank one; left edge and size
    // come from written items only.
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
  // The last items of a page may have no `endsLine`; without this call they would be lost.
  end()
  return lines
}

/** A heading, a paragraph, or the item that begins with the line `bullet`. */
interface Block {
  lines: string[]
  bullet: Line | null
}

function linesMarkdown(lines: Line[]): string {
  const sizes = lines.map((line) => line.size).sort((a, b) => a - b)
  // The middle one of all lines' sizes, however long the lines: of 8, 10, 10 and 18 it is 10, so
  // headings begin at 12.5 and top ones at 17. The 1 stands in where there are no lines or the
  // size is 0.
  const bodySize = sizes[Math.floor(sizes.length / 2)] || 1
  const blocks: Block[] = []
  const begin = (text: string, bullet: Line | null = null): Block => {
    const block = { lines: [text], bullet }
    blocks.push(block)
    return block
  }
  /** The block that further lines may go on. */
  let open: Block | null = null
  for (const [index, line] of lines.entries()) {
    const bullet = BULLET.exec(line.text)?.[0]
    const words = escapeMarkdown(line.text.slice(bullet?.length))
    const text = bullet ? words : asParagraph(words)
    // Asked before the bullet: a large line with one is a heading and keeps its sign. Nothing goes
    // on behind a heading, so the next line begins a block.
    if (line.size >= HEADING_SIZE * bodySize && line.text.length < LONGEST_HEADING) {
      const marks = line.size >= TOP_HEADING_SIZE * bodySize ? '#' : '##'
      begin(`${marks} ${escapeMarkdown(line.text)}`)
      open = null
    } else if (bullet) open = begin(`- ${text}`, line)
    else if (!open || beginsParagraph(line, lines[index - 1], bodySize) || leaves(open, line))
      open = begin(text)
    else open.lines.push(text)
  }
  return blocks
    .map(({ lines: written, bullet }, index) => {
      // Neighbouring items stay one list; a blank line parts all other blocks. An item's further
      // lines are indented by two spaces, to stay within it.
      const gap = bullet && blocks[index - 1]?.bullet ? '\n' : '\n\n'
      return (index > 0 ? gap : '') + written.join(bullet ? '\n  ' : '\n')
    })
    .join('')
}

/** Text set as tightly as the item above it: it stands further out, or has a number. */
const leaves = ({ bullet }: Block, line: Line): boolean =>
  bullet !== null && (line.x < bullet.x - line.size / 2 || hasLabel(line.text))

function beginsParagraph(line: Line, previous: Line | undefined, bodySize: number): boolean {
  if (!previous || previous.page !== line.page) return true
  // Heights grow upwards, so a line at the top of the next column gives a negative gap and may go
  // on with the paragraph. At size 10, a gap above 16 or a change of size above 1.5 begins one.
  return (
    previous.y - line.y > WIDE_GAP * Math.max(line.size, previous.size) ||
    Math.abs(previous.size - line.size) > OTHER_SIZE * bodySize
  )
}
