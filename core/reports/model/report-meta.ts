import type { Mapping } from '../../base/mapping'

/** `deck` is slides, `document` pages. */
export const REPORT_FORMS = ['deck', 'document'] as const
export type ReportForm = (typeof REPORT_FORMS)[number]

/** What a report's front matter says; nothing there is ever an error. */
export interface ReportMeta {
  /** Empty when it has none. */
  title: string
  subtitle: string
  form: ReportForm
  /** `YYYY-MM-DD`. */
  date: string | null
  /** A brand preset's id; null for the default one. */
  brand: string | null
  /** A language code in lower case. */
  language: string
}

export const metaOf = (front: Mapping): ReportMeta => ({
  title: textIn(front.title),
  subtitle: textIn(front.subtitle),
  form: front.form === 'deck' ? 'deck' : 'document',
  date: dayOf(front.date ?? front.written),
  brand: textIn(front.brand) || null,
  language: textIn(front.language).toLowerCase() || 'en',
})

const textIn = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

const dayOf = (value: unknown): string | null => {
  const written = value instanceof Date ? value.toISOString() : value
  return (typeof written === 'string' && /^\d{4}-\d{2}-\d{2}/.exec(written)?.[0]) || null
}
