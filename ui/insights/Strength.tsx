/*
 * Shows an Insight's evidence strength as a row of figures, with the names and sessions behind
 * them in tooltips. It counts nothing itself: the numbers come ready in the strength, and only
 * their wording is chosen here. Marks for quant backing and for cited items that are no longer
 * available appear only when they apply.
 */
import { figure } from '../../core/base/text'
import type { EvidenceStrength } from '../../core/records/model/insight-records'
import { spelledDay } from '../kit/days'

/** How much stands behind an Insight. */
export function Strength({ strength }: { strength: EvidenceStrength }) {
  // A null respondents means that there is no figure and shows a dash, whereas 0 would be shown as
  // a number. The session tooltip skips studies without sessions; the study tooltip names them
  // all.
  const { sessions, byStudy, respondents, studies, latest, ageing, quant, unavailable } = strength
  return (
    <section className="qm-strength" aria-label="Evidence strength">
      <Stat
        value={sessions}
        label={sessions === 1 ? 'Session' : 'Sessions'}
        title={byStudy
          .filter((study) => study.sessions.length > 0)
          .map((study) => `${study.name}: ${study.sessions.join(', ')}`)
          .join('\n')}
      />
      <Stat
        value={respondents === null ? '–' : figure(respondents)}
        label="Respondents"
        title={
          respondents === null
            ? ''
            : 'From the Quant Results cited: the largest n in each Study, summed over Studies.'
        }
      />
      <Stat
        value={studies}
        label={studies === 1 ? 'Study' : 'Studies'}
        title={byStudy.map(({ name }) => name).join('\n')}
      />
      <Stat
        value={latest ? spelledDay(latest) : '–'}
        label="Latest evidence"
        note={ageing ? 'ageing' : undefined}
        title={ageing ? 'The most recent evidence is over 18 months old.' : ''}
      />
      {quant && (
        <span className="qm-mark" title="Cites a Quant Result, or a Finding that does">
          Backed by quant
        </span>
      )}
      {unavailable > 0 && (
        <p className="qm-quiet-text">
          {unavailable === 1
            ? '1 cited item is no longer available'
            : `${unavailable} cited items are no longer available`}
        </p>
      )}
    </section>
  )
}

const Stat = ({
  value,
  label,
  note,
  title,
}: {
  value: number | string
  label: string
  note?: string | undefined
  /**
   * Required, but may be empty: an empty text becomes undefined, so the element gets no title
   * attribute.
   */
  title: string
}) => (
  <div title={title || undefined}>
    <strong>{value}</strong>
    {note && <span className="qm-ageing">{` ${note}`}</span>}
    <span className="qm-quiet-text">{label}</span>
  </div>
)
