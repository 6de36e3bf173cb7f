/** How much a usability issue hurts, from the least. */
export const SEVERITIES = ['suggestion', 'minor', 'major', 'blocker'] as const
export type Severity = (typeof SEVERITIES)[number]
