/** Colour slots; the theme gives each its colour and label. */
export const PALETTE = ['cat-1', 'cat-2', 'cat-3', 'cat-4', 'cat-5', 'cat-6'] as const
export type Colour = (typeof PALETTE)[number]

/** What can carry tags, in the order lists show it. */
export const ITEM_TYPES = ['notes', 'summaries', 'findings', 'insights'] as const
export type ItemType = (typeof ITEM_TYPES)[number]
export const ITEM_LABELS: Record<ItemType, string> = {
  notes: 'Notes',
  summaries: 'summary bullets',
  findings: 'Study Findings',
  insights: 'Insights',
}

/** Who or what wrote a record. */
export const SOURCES = ['manual', 'agent', 'external'] as const
export type Source = (typeof SOURCES)[number]

export const CONFIDENCE = ['high', 'medium', 'low'] as const
export type Confidence = (typeof CONFIDENCE)[number]

/** What a cited piece of evidence does for a Finding. */
export const ROLES = ['supports', 'contradicts'] as const
export type Role = (typeof ROLES)[number]

/** Evidence that supports a Finding without being an interview; shown apart, in this order. */
export const SUPPORT_KINDS = ['desk-research', 'support-tickets', 'stakeholders'] as const
export type SupportKind = (typeof SUPPORT_KINDS)[number]
export const SUPPORT_LABEL: Record<SupportKind, string> = {
  'desk-research': 'Supported by desk research',
  'support-tickets': 'Support tickets',
  stakeholders: 'Stakeholders said',
}

/** An Insight's life. */
export const STATUSES = ['draft', 'needs-validation', 'validated', 'no-longer-relevant'] as const
export type Status = (typeof STATUSES)[number]
export const STATUS_LABELS: Record<Status, string> = {
  draft: 'Draft',
  'needs-validation': 'Needs validation',
  validated: 'Validated',
  'no-longer-relevant': 'No longer relevant',
}

export type Impact = 1 | 2 | 3 | 4 | 5
export const IMPACT_LABELS: Record<Impact, string> = {
  1: 'Suggestion',
  2: 'Small impact',
  3: 'Medium impact',
  4: 'Big impact',
  5: 'Very big impact',
}

/** Evidence types that an Insight may cite. */
export const INSIGHT_EVIDENCE = [
  'study-finding',
  'transcript-note',
  'source-note',
  'response-note',
  'quant-result',
] as const

export const SORTS = ['impact', 'studies', 'sessions', 'latest'] as const
export type Sort = (typeof SORTS)[number]
export const SORT_LABELS: Record<Sort, string> = {
  impact: 'Impact',
  studies: 'Number of studies',
  sessions: 'Sessions',
  latest: 'Most recent evidence',
}
/** The board's grouping that is no general tag dimension. */
export const BY_STATUS = 'status'

/** What Notes can be counted by. */
export const NOTE_DIMENSIONS = ['tag', 'session', 'author', 'study'] as const
export type NoteDimension = (typeof NOTE_DIMENSIONS)[number]
