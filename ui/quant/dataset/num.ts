import { numberText } from '../../../core/quant/model/number-text'

/** A number as the rest of the window and reports write it. */
export const num = (value: number): string => numberText(value, 2)

/** How many of those who answered, halves rounded up: `23 / 40 * 100` is a little less than 57.5. */
export const shareText = (n: number, answered: number): string =>
  `${numberText((100 * n) / answered, 0)}%`
