/** How much an Insight matters, from the least. */
export type Impact = 1 | 2 | 3 | 4 | 5
/**
 * Keyed by Impact, so each step of the scale must have its label.
 */
export const IMPACT_LABELS: Record<Impact, string> = {
  1: 'Suggestion',
  2: 'Small impact',
  3: 'Medium impact',
  4: 'Big impact',
  5: 'Very big impact',
}

/**
 * An impact of 4 reads `4 · Big impact`; null gets words of its own.
 */
export const impactText = (impact: Impact | null): string =>
  impact ? `${impact} · ${IMPACT_LABELS[impact]}` : 'Impact not set'

export const IMPACT_MESSAGE = 'Impact is a whole number from 1 (suggestion) to 5 (very big impact).'
