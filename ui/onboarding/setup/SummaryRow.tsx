/*
 * Draws one settled item as a checked line with its label and value, and adds a Change button only
 * when the caller passes onChange.
 */
import { Icon } from '../../kit/icons/Icon'
import './summary-row.css'

/** One thing that is settled. */
export const SummaryRow = ({
  label,
  value,
  mono = false,
  onChange,
}: {
  label: string
  value: string
  /**
   * For values such as paths; it also adds the class that marks the text as selectable.
   */
  mono?: boolean
  onChange?(): void
}) => (
  <p className="qm-summary-row">
    <Icon name="check" size={14} />
    <span>{label}</span>
    <span className={mono ? 'qm-mono qm-selectable' : undefined}>{value}</span>
    {onChange && (
      <button type="button" className="qm-link" aria-label={`Change: ${label}`} onClick={onChange}>
        Change
      </button>
    )}
  </p>
)
