import type { CliIo } from '../../kernel/model/module'

export const asksForJson = (args: readonly string[]): boolean => args.includes('--json')

export const printJson = ({ out }: CliIo, value: unknown): void =>
  out(JSON.stringify(value, null, 2))

/** One record a line, its fields apart by tabs: a Note of several lines becomes one. */
export const fields = (...values: (string | number)[]): string =>
  values.map((value) => String(value).replace(/[\t\r\n]+/g, ' ')).join('\t')

/** Counts below each other: `  12 notes`, `   1 note `. */
export const alignedCount = (n: number, noun: string, width: number): string =>
  `${String(n).padStart(width)} ${noun}${n === 1 ? ' ' : 's'}`
