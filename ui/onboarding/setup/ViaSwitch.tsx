import { Segments } from '../../kit/Button'
import { TEAM_VIAS } from '../texts'

export type TeamVia = keyof typeof TEAM_VIAS

const VIAS = (Object.keys(TEAM_VIAS) as TeamVia[]).map((id) => ({ id, label: TEAM_VIAS[id] }))

export const ViaSwitch = ({ via, onChange }: { via: TeamVia; onChange(via: TeamVia): void }) => (
  <Segments label="Where the team space lives" options={VIAS} value={via} onChange={onChange} />
)
