const writer = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2 })

/** A number as people here write it. */
export const num = (value: number): string => writer.format(value)
