import { numberText } from '../../../core/quant/model/number-text'

/** A number as the rest of the window and reports write it. */
export const num = (value: number): string => numberText(value, 2)
