/** Colour slots; the theme gives each its colour and label. */
export const PALETTE = ['cat-1', 'cat-2', 'cat-3', 'cat-4', 'cat-5', 'cat-6'] as const
export type Colour = (typeof PALETTE)[number]
