import { SourceError } from '../../records/model/errors'
import { DOCUMENT_KINDS, type DocumentKind } from '../model/document-kinds'

/** What the researcher gives of a Document, checked before it is written. */

export function checkKind(value: unknown): DocumentKind {
  const kind = DOCUMENT_KINDS.find((each) => each === value)
  if (kind) return kind
  throw new SourceError(
    `A Document’s kind is one of ${DOCUMENT_KINDS.join(', ')}; not ${JSON.stringify(value)}.`,
  )
}

/** Null when there is none. */
export function checkDate(value: unknown): string | null {
  if (value === undefined || value === null || value === '') return null
  if (typeof value === 'string' && /^\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])$/.test(value))
    return value
  throw new SourceError('A date is written YYYY-MM-DD, e.g. 2026-03-14.')
}

/** Only stakeholder interview notes name one. */
export function stakeholderOf(kind: DocumentKind, value: unknown): string | null {
  if (kind !== 'stakeholder-notes' || typeof value !== 'string') return null
  return value.replace(/\s+/g, ' ').trim() || null
}
