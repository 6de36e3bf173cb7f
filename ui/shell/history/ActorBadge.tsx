import type { Actor } from '../../../core/kernel/model/history'
import './history.css'

/** Who made a change. */
export const ActorBadge = ({ actor }: { actor: Actor }) => (
  <span className={`qm-actor qm-actor-${actor}`}>{actor === 'agent' ? 'Agent' : 'You'}</span>
)
