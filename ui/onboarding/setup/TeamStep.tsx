import { DriveLogos } from '../DriveLogos'
import { TEAM_SYNC_LINE, TEAM_WAYS } from '../texts'
import { BackButton, Screen } from './Screen'
import { WayCard } from './WayCard'

export type TeamPick = 'start' | 'join'

/** Whether the team's Workspace is there already. */
export const TeamStep = ({ onPick, onBack }: { onPick(way: TeamPick): void; onBack(): void }) => (
  <Screen
    side={
      <>
        <h2>Your shared drive or repository</h2>
        <DriveLogos />
        <p className="qm-quiet-text">{TEAM_SYNC_LINE}</p>
      </>
    }
    actions={<BackButton onPress={onBack} />}
  >
    <div className="qm-setup-cards">
      <WayCard icon="plus" {...TEAM_WAYS.start} onPress={() => onPick('start')} />
      <WayCard icon="stakeholder" {...TEAM_WAYS.join} onPress={() => onPick('join')} />
    </div>
  </Screen>
)
