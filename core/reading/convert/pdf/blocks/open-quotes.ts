import type { PrintedLine } from '../printed-lines'

/** Whether a quote has begun that hasn't ended. */
export const isInQuote = (open: readonly PrintedLine[]): boolean =>
  /^[“"«„]/.test(open[0]!.text) && !open.some(({ text }) => /[”"»“]/.test(text.slice(1)))
