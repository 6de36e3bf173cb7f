/*
 * Draws the board as columns of cards. Columns hold only the ids of their insights, so each id is
 * resolved against the board's own list before a card is drawn. A click on a card hands the whole
 * record to `onOpen`.
 */
import { memo } from 'react'
import { strengthParts } from '../../core/records/model/evidence-strength-text'
import { impactText } from '../../core/records/model/insight-impact'
import type { InsightBoard, InsightRecord } from '../../core/records/model/insight-records'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { Chip } from '../kit/Chip'
import { WithDays } from '../kit/WithDays'

interface BoardColumnsProps {
  board: InsightBoard
  /** Not while the columns say it. */
  showStatus: boolean
  onOpen(insight: InsightRecord): void
}

export function BoardColumns({ board, showStatus, onOpen }: BoardColumnsProps) {
  // Built once per render, so that the columns needn't search the list for every card.
  const byId = new Map(board.insights.map((insight) => [insight.id, insight]))
  return (
    <div className="qm-board-columns qm-wide-part">
      {board.columns.map(({ key, label, colour, insights }) => (
        <section key={key} aria-label={label}>
          <header>
            {colour ? (
              <Chip look="tag" colour={colour}>
                {label}
              </Chip>
            ) : (
              <strong>{label}</strong>
            )}
            <span className="qm-quiet-text">{insights.length}</span>
          </header>
          {insights.map((id) => {
            const insight = byId.get(id)
            // An id without a record draws nothing, and the other cards of the column are
            // unaffected.
            return (
              insight && <Card key={id} insight={insight} showStatus={showStatus} onOpen={onOpen} />
            )
          })}
        </section>
      ))}
    </div>
  )
}

/**
 * Memoised: a card is drawn again only when its insight, `showStatus` or `onOpen` changes
 * identity. A caller that passes a new `onOpen` on each render loses that benefit for all cards.
 */
const Card = memo(function Card({
  insight,
  showStatus,
  onOpen,
}: { insight: InsightRecord } & Pick<BoardColumnsProps, 'showStatus' | 'onOpen'>) {
  const { statement, impact, status, strength, provenance } = insight
  // Both must hold: a draft from another source, or an agent's insight past the draft status,
  // looks like an ordinary card.
  const isProposal = status === 'draft' && provenance.source === 'agent'
  // The "Quant" mark stands on its own, so `quant` is set to false for the strength line. In that
  // line the ageing style depends on the text "(ageing)" within a part: rewording it in
  // `strengthParts` would silently drop the style and its tooltip.
  return (
    <button
      type="button"
      className={`qm-insight-card${isProposal ? ' qm-proposal' : ''}`}
      title="Open the Insight"
      onClick={() => onOpen(insight)}
    >
      <span className="qm-insight-statement">{statement || 'Untitled insight'}</span>
      <span>
        <span className={impact ? 'qm-impact' : 'qm-quiet-text'}>{impactText(impact)}</span>{' '}
        {showStatus && <span className="qm-mark">{STATUS_LABELS[status]}</span>}{' '}
        {strength.quant && <span className="qm-mark">Quant</span>}
      </span>
      <span className="qm-quiet-text">
        {strengthParts({ ...strength, quant: false }).map((part, index) => (
          <span
            key={part}
            {...(part.includes('(ageing)') && {
              className: 'qm-ageing',
              title: 'The most recent evidence is over 18 months old',
            })}
          >
            {index > 0 && ' · '}
            <WithDays>{part}</WithDays>
          </span>
        ))}
      </span>
    </button>
  )
})
