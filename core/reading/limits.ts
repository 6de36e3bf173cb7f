import { constants } from 'node:buffer'

/**
 * How much a reader takes. A small crafted file can unpack to anything; beyond
 * these a reader throws a `RangeError`, as the runtime does for too long a text.
 */
export interface Limits {
  /** Of unpacked text. */
  bytes: number
  /** Of a table, with the empty ones that fill its rows. */
  cells: number
}

/** What somebody reads and takes Notes on. */
export const DOCUMENT_LIMITS: Limits = { bytes: 100_000_000, cells: 5_000_000 }

/** A survey's answers. The runtime ends the whole program when it is asked for a longer text. */
export const DATASET_LIMITS: Limits = { bytes: constants.MAX_STRING_LENGTH, cells: 50_000_000 }

export function checkLimit(size: number, most: number): void {
  if (size > most) throw new RangeError(`${size} is more than a reader takes (${most}).`)
}
