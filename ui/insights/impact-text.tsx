/*
 * Turns impacts and statuses into the words shown for them.
 */
import { IMPACT_LABELS, type Impact } from '../../core/records/model/insight-impact'
import { STATUS_LABELS, STATUSES } from '../../core/records/model/insight-status'

export const impactText = (impact: Impact | null): string =>
  impact ? `${impact} · ${IMPACT_LABELS[impact]}` : 'Impact not set'

/**
 * Gives a bare array without a wrapper, so each option needs its key.
 */
export const StatusOptions = () =>
  STATUSES.map((status) => (
    <option key={status} value={status}>
      {STATUS_LABELS[status]}
    </option>
  ))
