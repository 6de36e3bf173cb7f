/** Who or what wrote a record. */
export const SOURCES = ['manual', 'agent', 'external'] as const
export type Source = (typeof SOURCES)[number]

export const CONFIDENCE = ['high', 'medium', 'low'] as const
export type Confidence = (typeof CONFIDENCE)[number]
