/*
 * Asks whether to start a team space or join one, and reports the answer through onPick without
 * keeping it. Moving on is up to the caller.
 */
import { DriveLogos } from '../DriveLogos'
import { BackButton, Screen } from './Screen'
import { WayCard } from './WayCard'

/**
 * Decides more than the wording later: in the git step "start" creates and sends a Workspace,
 * while "join" clones one and asks for no names.
 */
export type TeamPick = 'start' | 'join'

/** Whether the team's Workspace is there already. */
export const TeamStep = ({ onPick, onBack }: { onPick(way: TeamPick): void; onBack(): void }) => (
  <Screen
    side={
      <>
        <h2>Your shared drive or repository</h2>
        <DriveLogos />
        <p className="qm-quiet-text">
          Your drive app keeps the workspace folder in sync with your team; in a git repository,
          Sync does.
        </p>
      </>
    }
    actions={<BackButton onPress={onBack} />}
  >
    <div className="qm-setup-cards">
      <WayCard
        icon="plus"
        title="Start a team space"
        text="Make a new workspace in your shared drive or a git repository"
        onPress={() => onPick('start')}
      />
      <WayCard
        icon="stakeholder"
        title="Join your team’s space"
        text="Open the workspace a teammate started"
        onPress={() => onPick('join')}
      />
    </div>
  </Screen>
)
