/*
 * Keeps the kinds of Documents in one list, from which the type, the check of unknown values and
 * the required labels follow. Through supportOf a kind leads on to the kinds of support that
 * Findings know.
 */
import { SUPPORT_KINDS, type SupportKind } from '../../records/model/evidence-groups'

/**
 * Without `as const` the type below would be any string.
 */
export const DOCUMENT_KINDS = [
  'field-notes',
  'diary-entry',
  'desk-research',
  'support-tickets',
  'stakeholder-notes',
  'other',
] as const

export type DocumentKind = (typeof DOCUMENT_KINDS)[number]

/**
 * As a Record it needs an entry for each kind, so a new one without labels doesn't compile.
 */
export const DOCUMENT_KIND: Record<DocumentKind, { label: string; plural: string; icon: string }> =
  {
    'field-notes': { label: 'Field notes', plural: 'Field notes', icon: 'field-notes' },
    'diary-entry': { label: 'Diary entry', plural: 'Diary entries', icon: 'diary' },
    'desk-research': { label: 'Desk research', plural: 'Desk research', icon: 'desk-research' },
    'support-tickets': { label: 'Support tickets', plural: 'Support tickets', icon: 'ticket' },
    'stakeholder-notes': {
      label: 'Stakeholder interview notes',
      plural: 'Stakeholder interview notes',
      icon: 'stakeholder',
    },
    other: { label: 'Other', plural: 'Other documents', icon: 'file' },
  }

/** `other` for anything unknown, a missing kind included. */
export const documentKindOf = (value: unknown): DocumentKind =>
  DOCUMENT_KINDS.find((kind) => kind === value) ?? 'other'

/** How a Finding shows Documents of this kind apart from Sessions. */
export function supportOf(kind: DocumentKind): SupportKind | null {
  // The only pair whose names differ; the search by equal names below would miss it.
  if (kind === 'stakeholder-notes') return 'stakeholders'
  return SUPPORT_KINDS.find((support) => support === kind) ?? null
}
