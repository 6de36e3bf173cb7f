import type { PrintedLine } from '../printed-lines'
import { goesOnWithAddress } from '../words/parted-addresses'
import { endsEarly } from './paragraph-indent'

export const ADDRESS = /^(?:https?:|www\.)/

/** Nobody puts a full stop behind an address. */
export const endsInAddress = (text: string): boolean =>
  /^(?:https?:|www\.|\/\/\w)/.test(text.slice(text.lastIndexOf(' ') + 1))

/** Whether a paragraph's last line is the rest of an address. */
export const isEndOfAddress = (open: readonly PrintedLine[]): boolean => {
  const [before, last] = open.slice(-2)
  return last !== undefined && !last.text.includes(' ') && isInAddress(before!, last)
}

/** Whether a line goes on with an address that had no room in the one above it. */
export const isInAddress = (above: PrintedLine, line: PrintedLine): boolean =>
  goesOnWithAddress(above.text, line.text) && !endsEarly(above, line)
