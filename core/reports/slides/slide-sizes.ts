import type { Density } from '../model/slide-layout'

/** A slide's type, in points, by how much it says. */
export const BODY_PT: Readonly<Record<Density, number>> = { normal: 18, dense: 14.5, packed: 12 }
/** Between what stands on it, in inches. */
export const BODY_GAP: Readonly<Record<Density, number>> = {
  normal: 0.26,
  dense: 0.2,
  packed: 0.14,
}
/** Under its heading. */
export const HEAD_GAP = 0.36
/** Lines longer than this are hard to read. */
export const READING_W = 9.8
