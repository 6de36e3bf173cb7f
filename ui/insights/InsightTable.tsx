/*
 * Draws the board's Insights as a table, one row each, in the order they come in. Tags are stored
 * as ids, so a lookup built from the dimensions turns them into chips. A row opens its Insight on
 * a click, or on Enter when it has the focus.
 */
import { impactText } from '../../core/records/model/insight-impact'
import type { InsightBoard, InsightRecord } from '../../core/records/model/insight-records'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { WithDays } from '../kit/WithDays'
import { GeneralChip } from '../research/notes/TagChip'

/** The same Insights in rows, to be compared. */
export function InsightTable({
  board: { insights, options },
  onOpen,
}: {
  board: InsightBoard
  onOpen(insight: InsightRecord): void
}) {
  // Maps a tag's id to its code and the name of its dimension, which together are the props of a
  // chip. An id that occurred in two dimensions would take the later one.
  const values = new Map(
    options.dimensions.flatMap(({ name, values }) =>
      values.map((code) => [code.id, { code, dimension: name }]),
    ),
  )
  // The heading and the cells of the tag column must follow the same flag, or the columns after it
  // would shift against their headings.
  const hasTags = options.dimensions.length > 0
  return (
    <table className="qm-insight-table">
      <thead>
        <tr>
          <th scope="col">Insight</th>
          {hasTags && <th scope="col">Tags</th>}
          <th scope="col">Status</th>
          <th scope="col">Impact</th>
          <th scope="col" className="qm-number">
            Sessions
          </th>
          <th scope="col" className="qm-number">
            Studies
          </th>
          <th scope="col">Latest evidence</th>
          <th scope="col">Quant</th>
        </tr>
      </thead>
      <tbody>
        {insights.map((insight) => {
          const { id, statement, tags, status, impact, strength } = insight
          // The latest evidence may be missing, which shows as a dash; ageing and quant leave
          // their place empty when they don't hold.
          const { sessions, studies, latest, ageing, quant } = strength
          return (
            <tr
              key={id}
              tabIndex={0}
              onClick={() => onOpen(insight)}
              onKeyDown={({ key }) => key === 'Enter' && onOpen(insight)}
            >
              <td>{statement || 'Untitled insight'}</td>
              {hasTags && (
                <td>
                  {tags.map((tag) => {
                    // A tag that no dimension holds has no entry and draws nothing; the row and
                    // its other tags are unaffected.
                    const value = values.get(tag)
                    return value && <GeneralChip key={tag} {...value} />
                  })}
                </td>
              )}
              <td>{STATUS_LABELS[status]}</td>
              <td className={impact ? undefined : 'qm-quiet-text'}>{impactText(impact)}</td>
              <td className="qm-number">{sessions}</td>
              <td className="qm-number">{studies}</td>
              <td>
                <WithDays>{latest ?? '–'}</WithDays>
                {ageing && (
                  <span className="qm-ageing" title="Over 18 months old">
                    {' · ageing'}
                  </span>
                )}
              </td>
              <td>{quant && 'Yes'}</td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}
