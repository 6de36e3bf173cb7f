import type { Chain } from '../core/base/chain'
import type { Workspace } from '../core/kernel/model/workspace'
import type { ClipCache } from '../core/reports/clips/clip-cache'
import type { PlayerCopies } from '../core/sessions/media/player-copies'
import type { AgentLookup } from './agents/agent-lookup'
import type { AppState } from './app-state'
import type { AgentStatus, EventArgs, EventName } from './bridge/channels'
import type { GitSyncer } from './git/git-syncer'
import type { AppWindow, Platform } from './platform/platform'
import type { TerminalHost } from './terminals/terminal-host'
import type { UnfinishedImports } from './unfinished-imports'
import type { UpdateService } from './updates/update-service'

/** What the parts of the main process share while it runs. */
export interface App {
  readonly platform: Platform
  /** Everything this machine keeps for the app. */
  readonly dataFolder: string
  readonly privateStore: string
  /** What reports and their pages play. */
  readonly clips: ClipCache
  /** What plays in the place of recordings whose moments no player finds. */
  readonly copies: PlayerCopies
  readonly state: AppState
  readonly unfinishedImports: UnfinishedImports
  /** Syncs, and what the page shows of git. */
  readonly git: GitSyncer
  /** The git program; null when there is none. */
  findGit(): Promise<string | null>
  /** The `quillmoor` command of this start; null when it couldn't be written. */
  cliLauncher: Promise<string | null>
  updates: UpdateService
  /** They end with the Workspace in whose folder they run. */
  readonly terminals: TerminalHost
  readonly agentLookup: AgentLookup
  agentStatus: AgentStatus
  window: AppWindow | null
  /** At most one is open at a time. */
  workspace: Workspace | null
  /** Resolves once the window's last Workspace is open, or can't be. */
  reopened: Promise<void>
  /** Counts the Workspaces opened, so that a request meant for an earlier one is refused. */
  workspaceNumber: number
  /** Opening one takes several steps: another opens after it. */
  readonly switches: Chain
  /** Tells the page; dropped while there is no window. */
  push<E extends EventName>(event: E, ...args: EventArgs<E>): void
  /** Has the page save what is being written; soon resolves, also when the page doesn't answer. */
  lastSaves(): Promise<void>
  /** Builds the menu bar with the Workspaces opened lately. */
  showMenus(): Promise<void>
}
