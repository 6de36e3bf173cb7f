/*
 * Puts an impact into words, with a fallback for null.
 */
import { IMPACT_LABELS, type Impact } from '../../core/records/model/insight-impact'

export const impactText = (impact: Impact | null): string =>
  impact ? `${impact} · ${IMPACT_LABELS[impact]}` : 'Impact not set'
