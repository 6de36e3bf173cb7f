import type { ResearchEvidence } from './evidence-records'

/** Who a quote is from: its Sessions, else the Document or the person behind it; may be empty. */
export function attributedTo({
  ref,
  sessions,
  label,
  origin,
  support,
}: Pick<ResearchEvidence, 'ref' | 'sessions' | 'label' | 'origin' | 'support'>): string {
  if (sessions.length > 0) return sessions.join(', ')
  if (ref.type === 'source-note') return support ? label : origin
  return support ? 'Stakeholder' : ''
}
