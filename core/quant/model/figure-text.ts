import { asMapping } from '../../base/mapping'
import { numberText, shownDecimals, timesHundred } from './number-text'

/** A headline figure; its numbers are shares from 0 to 1 when it is a percentage. */
export interface QuantValue {
  value: number
  format: 'percent' | 'number'
  /** Decimals, when the script fixed them. */
  digits: number | null
  /** `level` is 0.95 for a 95% interval. */
  ci: { low: number; high: number; level: number } | null
  compare: { value: number; label: string } | null
}

export interface FigureText {
  value: string
  /** The interval in a line of its own. */
  ci: string | null
  compare: string | null
}

const finite = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

/** What a figure file holds, or null when that is no figure. */
export function quantValue(json: unknown): QuantValue | null {
  const file = asMapping(json)
  const value = finite(file?.value)
  if (!file || value === null) return null
  const [low, high] = Array.isArray(file.ci) && file.ci.length === 2 ? file.ci.map(finite) : []
  const compare = asMapping(file.compare)
  const other = finite(compare?.value)
  const label = typeof compare?.label === 'string' ? compare.label.trim() : ''
  return {
    value,
    format: file.format === 'number' ? 'number' : 'percent',
    digits: finite(file.digits),
    ci:
      typeof low === 'number' && typeof high === 'number'
        ? { low, high, level: finite(file.ci_level) ?? 0.95 }
        : null,
    compare: other === null ? null : { value: other, label: label || 'was' },
  }
}

/** A figure as its reader sees it, the same on screen, on a slide and on a page. */
export function formatValue({ value, format, digits, ci, compare }: QuantValue): FigureText {
  const isPercent = format === 'percent'
  const isWhole = Number.isInteger(value) && Number.isInteger(compare?.value ?? 0)
  const decimals = digits === null ? (isPercent || !isWhole ? 1 : 0) : shownDecimals(digits)
  const unit = isPercent ? '%' : ''
  const exactly = (number: number) => numberText(number, decimals, decimals)
  const shown = (number: number) => exactly(isPercent ? timesHundred(number) : number)

  /** Between what the reader sees, which may be rounded. */
  const change = (now: string, before: string): string => {
    const [to, from] = [now, before].map((text) => Number(text.replaceAll(',', '')))
    const difference = to! - from!
    const size = exactly(Math.abs(difference))
    if (Number(size) === 0) return 'no change'
    return `${difference > 0 ? '▲' : '▼'} ${size}${isPercent ? ' pts' : ''}`
  }

  return {
    value: shown(value) + unit,
    ci: ci && `${Math.round(timesHundred(ci.level))}% CI ${shown(ci.low)}–${shown(ci.high)}${unit}`,
    compare:
      compare &&
      `${compare.label} ${shown(compare.value)}${unit} (${change(shown(value), shown(compare.value))})`,
  }
}
