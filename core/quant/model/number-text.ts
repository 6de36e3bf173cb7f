/** A cell or figure as R wrote it, or null when it is no number. */
export function numberOf(cell: string): number | null {
  const isNumber = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i.test(cell.trim())
  const value = isNumber ? Number(cell) : Number.NaN
  return Number.isFinite(value) ? value : null
}

/** How many decimals a script asked for, as far as they can be shown. */
export const shownDecimals = (asked: number): number => Math.min(6, Math.max(0, Math.round(asked)))

/** By decimal digits: `0.285 * 100` is a little less than 28.5, and would round down. */
export function timesHundred(value: number): number {
  const [digits, exponent = '0'] = String(value).split('e')
  return Number(`${digits}e${Number(exponent) + 2}`)
}

/** How many were asked: `n = 1,846`. */
export const baseText = (n: number): string => `n = ${numberText(n, 0)}`

const writers = new Map<string, Intl.NumberFormat>()

/** As English writes it, halves rounded away from zero: `1,234.5`. */
export function numberText(value: number, most: number, least = 0): string {
  const key = `${least}-${most}`
  const writer =
    writers.get(key) ??
    new Intl.NumberFormat('en-US', {
      minimumFractionDigits: least,
      maximumFractionDigits: most,
      signDisplay: 'negative', // no "-0"
    })
  writers.set(key, writer)
  return writer.format(value)
}
