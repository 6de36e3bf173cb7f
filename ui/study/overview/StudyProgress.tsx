/*
 * Lists a set of tracks with their stages in order, and marks a stage's status three ways: by
 * class, by `aria-current`, and by a word after its label.
 */
import type { StageStatus, Track } from '../../../core/records/model/overview-records'

/**
 * The word directly follows the label in the list item, so it brings its own leading space.
 */
const SPOKEN: Record<StageStatus, string> = {
  done: ' (done)',
  current: ' (current)',
  todo: ' (todo)',
}

/** How far each side of the research is; only the Study's own track says its name. */
export const StudyProgress = ({ tracks }: { tracks: readonly Track[] }) => (
  <section className="qm-tracks" aria-label="Progress">
    {tracks.map(({ id, label, side, stages }) => (
      <div key={id} className="qm-track">
        {!side && <h2>{label}</h2>}
        <ol>
          {stages.map(({ id, label, status }) => (
            <li
              key={id}
              className={`qm-stage-${status}`}
              aria-current={status === 'current' ? 'step' : undefined}
            >
              {label}
              <span className="qm-spoken">{SPOKEN[status]}</span>
            </li>
          ))}
        </ol>
      </div>
    ))}
  </section>
)
