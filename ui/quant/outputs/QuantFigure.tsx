import { formatValue, type QuantValue } from '../../../core/quant/model/figure-text'
import './outputs.css'

/** A headline figure, as reports show it too. */
export function QuantFigure({ value }: { value: QuantValue }) {
  const { value: text, ci, compare } = formatValue(value)
  const about = [ci, compare].filter(Boolean).join(' · ')
  return (
    <p className="qm-figure">
      <strong>{text}</strong>
      {about && <span className="qm-quiet-text">{about}</span>}
    </p>
  )
}

/** Whom an output is based on, and what else to know. */
export const OutputBase = ({ base, note }: { base: string | null; note: string | null }) =>
  (base || note) && (
    <dl className="qm-output-base">
      {base && (
        <div>
          <dt>Base</dt>
          <dd>{base}</dd>
        </div>
      )}
      {note && (
        <div>
          <dt>Note</dt>
          <dd>{note}</dd>
        </div>
      )}
    </dl>
  )

/** A chart as R drew it. */
export const PlotImage = ({
  svg,
  png,
  alt,
}: {
  svg?: string | undefined
  /** In base64. */
  png?: string | undefined
  alt: string
}) =>
  svg || png ? (
    <img
      className="qm-plot"
      alt={alt}
      src={
        svg
          ? `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
          : `data:image/png;base64,${png}`
      }
    />
  ) : (
    <p className="qm-output-warning">This plot is too large to show here.</p>
  )
