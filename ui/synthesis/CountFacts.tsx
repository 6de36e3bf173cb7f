import type { FindingCount } from '../../core/records/model/synthesis-records'

/** More dots would only be a line. */
const MOST_DOTS = 24

/** How many Sessions stand behind a Finding, to see and to read. */
export function CountFacts({ count }: { count: FindingCount }) {
  const { counted, n, of, supporting, label } = count
  if (!counted) return <em>{label}</em>
  return (
    <span
      className="qm-count"
      title={
        supporting.length > 0
          ? `Supported by ${supporting.join(', ')}`
          : 'No supporting Sessions yet'
      }
    >
      <span className="qm-count-dots" aria-hidden="true">
        {Array.from({ length: Math.min(of, MOST_DOTS) }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row of equal dots
          <i key={index} className={index < n ? 'qm-filled' : undefined} />
        ))}
      </span>
      <strong>{label.replace(/ .*/, '')}</strong> {label.replace(/^\S+ /, '')}
    </span>
  )
}
