import { ago, type Teammate, where, who } from './presence'
import './presence.css'

/** Names the teammates at a place, the last active first. */
export function PresenceTag({ people, now }: { people: readonly Teammate[]; now: number }) {
  const [first] = people
  if (!first) return null
  const away = people.every(({ stale }) => stale)
  return (
    <span
      className={`qm-presence${away ? ' qm-away' : ''}`}
      title={people.map((each) => `${who(each)}: ${where(each)}, ${ago(each.at, now)}`).join('\n')}
    >
      {people.map(({ name }) => name).join(', ')} · {ago(first.at, now)}
    </span>
  )
}

/** Over the view in front: who else has it open. */
export const PresenceBar = ({ people, now }: { people: readonly Teammate[]; now: number }) =>
  people.length > 0 && (
    <div className="qm-presence-bar" role="status">
      Also here: <PresenceTag people={people} now={now} />
    </div>
  )
