import { messageOf } from '../../base/errors'
import { BULLETS, escapeMarkdown, SourceFormatError } from './markdown-text'
import { type PdfItem, pdfPages } from './pdf-extractor'

interface Line {
  text: string
  y: number
  size: number
  page: number
}

const BULLET = new RegExp(`^[·${BULLETS}]\\s+`)
const HEADING_SIZE = 1.25
const TOP_HEADING_SIZE = 1.7
const LONGEST_HEADING = 120
/** Of the larger text size: a wider gap between two lines begins a paragraph. */
const WIDE_GAP = 1.6
/** Of the body text's size. */
const OTHER_SIZE = 0.15

export async function pdfMarkdown(bytes: Uint8Array): Promise<string> {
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

function pageLines(items: PdfItem[], page: number): Line[] {
  const lines: Line[] = []
  let line: Line | null = null
  const end = () => {
    const text = line?.text.replace(/\s+/g, ' ').trim()
    if (line && text) lines.push({ ...line, text })
    line = null
  }
  for (const { text, y, size, endsLine } of items) {
    line ??= { text: '', y, size: 0, page }
    line.text += text
    if (text.trim()) line.size = Math.max(line.size, size)
    if (endsLine) end()
  }
  end()
  return lines
}

export function linesMarkdown(lines: Line[]): string {
  const sizes = lines.map((line) => line.size).sort((a, b) => a - b)
  const bodySize = sizes[Math.floor(sizes.length / 2)] || 1
  const blocks: string[] = []
  let paragraph: string[] = []
  const endParagraph = () => {
    if (paragraph.length > 0) blocks.push(paragraph.join('\n'))
    paragraph = []
  }
  for (const [index, line] of lines.entries()) {
    const bullet = BULLET.exec(line.text)?.[0]
    if (line.size >= HEADING_SIZE * bodySize && line.text.length < LONGEST_HEADING) {
      endParagraph()
      const marks = line.size >= TOP_HEADING_SIZE * bodySize ? '#' : '##'
      blocks.push(`${marks} ${escapeMarkdown(line.text)}`)
    } else if (bullet) {
      endParagraph()
      blocks.push(`- ${escapeMarkdown(line.text.slice(bullet.length))}`)
    } else {
      if (beginsParagraph(line, lines[index - 1], bodySize)) endParagraph()
      paragraph.push(escapeMarkdown(line.text))
    }
  }
  endParagraph()
  return blocks.join('\n\n').replace(/^(- .*)\n\n(?=- )/gm, '$1\n')
}

function beginsParagraph(line: Line, previous: Line | undefined, bodySize: number): boolean {
  if (!previous || previous.page !== line.page) return true
  return (
    previous.y - line.y > WIDE_GAP * Math.max(line.size, previous.size) ||
    Math.abs(previous.size - line.size) > OTHER_SIZE * bodySize
  )
}
