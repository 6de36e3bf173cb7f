import { BULLET_SIGNS } from '../../../../base/bullet-signs'
import { LONGEST_HEADING } from '../../markdown-text'
import type { PrintedLine } from '../printed-lines'

export const BEGINS_WITH_BULLET = new RegExp(`^[·${BULLET_SIGNS}]\\s`)

const HEADING_SIZE = 1.25
const TOP_HEADING_SIZE = 1.7

/** A heading, a paragraph, or the item that begins with the line `bullet`. */
export interface PdfBlock {
  marks: string
  lines: PrintedLine[]
  bullet: PrintedLine | null
}

export const isHeading = ({ marks }: PdfBlock): boolean => marks.startsWith('#')

export const isLarge = ({ size }: PrintedLine, bodySize: number): boolean =>
  size >= HEADING_SIZE * bodySize

/** What stands before a heading that only its size tells; null where a line is none. */
export function marksBySize(line: PrintedLine, bodySize: number): '# ' | '## ' | null {
  if (!isLarge(line, bodySize) || line.text.length >= LONGEST_HEADING) return null
  return line.size >= TOP_HEADING_SIZE * bodySize ? '# ' : '## '
}
