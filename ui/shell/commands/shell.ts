import type { WorkspaceInfo } from '../../../app/bridge/channels'
import type { SectionId } from '../../../app/bridge/channels/commands'
import type { JourneyStep } from '../../../core/records/model/next-step'
import type { PromptRequest } from '../../kit/view'
import type { AgentDesk } from '../agents/agent-desk'
import type { Undo } from '../history/use-undo'
import type { Imports } from '../incoming/use-imports'
import type { Tab } from '../navigation/tabs'
import type { Slots } from '../slots'
import type { Layout } from '../state/use-layout'
import type { Notices } from '../state/use-notices'
import type { TabActions } from '../state/use-tabs'

/**
 * Everything the window can do, as its buttons, the palette, the menu and the
 * views' own commands call it.
 */
export interface Shell {
  workspace: WorkspaceInfo | null
  /** The open folder is set up as a Workspace. */
  ready: boolean
  front: Tab | undefined
  slots: Slots
  tabs: TabActions
  layout: Layout
  notices: Notices
  imports: Imports
  undo: Undo
  desk: AgentDesk
  prompt(request: PromptRequest): void

  newWorkspace(): void
  openFolder(): void
  openSample(): void
  openRecent(root: string): void
  setUpFolder(): void
  newStudy(): void
  openPalette(): void
  showSection(section: SectionId): void
  toggleSidebar(): void
  toggleTerminal(): void
  showHistory(): void
  showSettings(): void
  showUpdates(): void
  openMachineRoom(): void
  share(): void
  showTeamGuide(): void
  showOnboarding(start: 'welcome' | 'privacy'): void
  /** Saves the editor in front. */
  save(): void
  /** Shows a path in the sidebar's Files. */
  reveal(path: string): void
  takeStep(step: JourneyStep): void
  runCommand(id: string, arg?: string): void
}
