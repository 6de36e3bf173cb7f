/*
 * Offers the shared drive or git as a pair of segments; the caller holds the value and must pass
 * it back in.
 */
import { Segments } from '../../kit/Button'

export type TeamVia = 'drive' | 'git'

const VIAS: { id: TeamVia; label: string }[] = [
  { id: 'drive', label: 'Shared drive' },
  { id: 'git', label: 'Git repository' },
]

export const ViaSwitch = ({ via, onChange }: { via: TeamVia; onChange(via: TeamVia): void }) => (
  <Segments label="Where the team space lives" options={VIAS} value={via} onChange={onChange} />
)
