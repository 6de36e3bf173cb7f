import { withoutBreaks } from '../base/text'
import type { CliIo } from './model/module'

export const asksForJson = (args: readonly string[]): boolean => args.includes('--json')

/** Control characters that JSON leaves as they are are written out: the tool prints none. */
export const printJson = ({ out }: CliIo, value: unknown): void =>
  out(
    JSON.stringify(value, null, 2).replace(
      /[\x7f-\x9f]/g,
      (character) => `\\u00${character.charCodeAt(0).toString(16)}`,
    ),
  )

/** One record a line, its fields apart by tabs: a Note of several lines becomes one. */
export const fields = (...values: (string | number)[]): string =>
  values.map((value) => withoutBreaks(String(value))).join('\t')

/** Counts below each other: `  12 notes`, `   1 note `. */
export const alignedCount = (n: number, noun: string, width: number): string =>
  `${String(n).padStart(width)} ${noun}${n === 1 ? ' ' : 's'}`
