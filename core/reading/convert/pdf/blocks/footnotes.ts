import type { PrintedLine } from '../printed-lines'

/** How footnotes begin, which stand below each other. */
export const NOTE = /^[¹²³⁴-⁹][⁰¹²³⁴-⁹]* ?\p{L}/u
/** LibreOffice draws their marks as plain figures, without a blank. */
export const PLAIN_NOTE = /^\d{1,3}(?=\p{Lo})/u

export const beginsFootnote = ({ text }: PrintedLine): boolean =>
  NOTE.test(text) || PLAIN_NOTE.test(text)

/** Whether a line is the footnote that follows the one above it. */
export function isNextNote(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const number = Number(PLAIN_NOTE.exec(line.text)?.[0])
  return number > 1 && open.some(({ text }) => Number(PLAIN_NOTE.exec(text)?.[0]) === number - 1)
}
