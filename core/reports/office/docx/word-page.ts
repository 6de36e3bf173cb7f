/** A4, in inches. */
export const PAGE = { w: 8.27, h: 11.69, margin: 0.9, footer: 0.45 } as const
export const TEXT_W = PAGE.w - 2 * PAGE.margin
/** A taller picture would be cut off; its title and caption stay with it. */
export const PICTURE_H = PAGE.h - 2 * PAGE.margin - 1.5

/** Word counts type in half points, lengths in twentieths of a point, pictures in pixels. */
export const halfPoints = (points: number): number => Math.round(points * 2)
export const twips = (inches: number): number => Math.round(inches * 1440)
export const pixels = (inches: number): number => Math.round(inches * 96)
