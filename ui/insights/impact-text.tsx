import {
  IMPACT_LABELS,
  type Impact,
  STATUS_LABELS,
  STATUSES,
} from '../../core/records/model/vocabularies'

export const impactText = (impact: Impact | null): string =>
  impact ? `${impact} · ${IMPACT_LABELS[impact]}` : 'Impact not set'

export const StatusOptions = () =>
  STATUSES.map((status) => (
    <option key={status} value={status}>
      {STATUS_LABELS[status]}
    </option>
  ))
