/** An Insight's life. */
export const STATUSES = ['draft', 'needs-validation', 'validated', 'no-longer-relevant'] as const
export type Status = (typeof STATUSES)[number]
/**
 * Keyed by Status: one added to STATUSES won't compile until it has a label here.
 */
export const STATUS_LABELS: Record<Status, string> = {
  draft: 'Draft',
  'needs-validation': 'Needs validation',
  validated: 'Validated',
  'no-longer-relevant': 'No longer relevant',
}
