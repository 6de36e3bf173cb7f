/*
 * Lists one count for each value of a Session detail, with the Sessions that contradict. For the
 * attribute "role", n 2, of 5 and exception S03 read "2/5", the value, then ≠ S03; a row without a
 * value reads "no role".
 */
import type { SplitRow } from '../../core/records/model/finding-counts'
import { NotEqual } from './NotEqual'

/** A Finding's count apart for each value of a Session detail. */
export const SplitCounts = ({
  rows,
  attribute,
}: {
  rows: readonly SplitRow[]
  attribute: string
}) => (
  <ul className="qm-split-counts" aria-label={`Count by ${attribute}`}>
    {rows.map(({ value, n, of, exceptions }) => (
      <li
        key={value}
        title={exceptions.length > 0 ? `Contradicted by ${exceptions.join(', ')}` : undefined}
      >
        <strong>{`${n}/${of}`}</strong> {value || `no ${attribute}`}
        {exceptions.length > 0 && (
          <>
            {' '}
            <NotEqual /> {exceptions.join(', ')}
          </>
        )}
      </li>
    ))}
  </ul>
)
