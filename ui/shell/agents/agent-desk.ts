import type { ReactNode } from 'react'
import type { AgentStatus, KnownAgent, WorkspaceInfo } from '../../../app/bridge/channels'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import type { Notices } from '../state/use-notices'

/** The researcher's terminal agents, as far as they are known. */
export interface Agents {
  /** As last looked for; null until the first look has ended. */
  all: readonly KnownAgent[] | null
  /** Without looking for them: no paths. */
  known: readonly KnownAgent[]
  /** Those found, the preferred one first. */
  installed: readonly KnownAgent[]
  status: AgentStatus
  /** The running one, else the first installed. */
  primary: KnownAgent | null
  preferred: string | null
  /** Looks again. */
  recheck(): Promise<readonly KnownAgent[]>
}

/** What the window tells the terminals and the agent in them. */
export interface AgentDeskInput {
  workspace: WorkspaceInfo | null
  /** The last Workspace is still being opened. */
  opening: boolean
  skills: readonly SkillInfo[]
  notices: Notices
  /** The terminal pane is in sight, with what it says of the agent. */
  paneShown: boolean
  /** Unfolds the terminal pane; where the window is narrow, only when somebody `pressed` something. */
  onShowPane(pressed?: boolean): void
}

/** Everything that the window asks of the terminals and the agent in them. */
export interface AgentDesk {
  agents: Agents
  /** How many terminals are open. */
  terminals: number
  /** An agent is installed and chosen: no set-up is needed before a skill runs. */
  setUp: boolean
  newShell(): void
  /** Types a command into a new terminal; the researcher presses Return. */
  prepareInstall(command: string): void
  /** Its terminal's id once it is ready. */
  launchAgent(agent: string): Promise<number | undefined>
  /** Types into the agent, which is started first if need be. False: nothing was typed. */
  typeForAgent(text: (agent: string) => string, submit?: boolean): Promise<boolean>
  askAgent(path: string): void
  /** By name or path; the context is typed after its prompt. */
  runSkill(skill: string, context?: string): Promise<void>
  sayHello(): void
  /** Brings the running agent's terminal forward. */
  showAgent(): void
  /** Opens "Connect an agent". */
  openSetup(): void
  /** Shows the introduction to working with the agent. */
  howItWorks(): void
  /** Types dropped files' paths into the terminal in front, as shell words. */
  typePaths(paths: readonly string[]): void
  /** Another Workspace is open: its main process has ended every terminal. */
  reset(): void
  /** The status bar's chip. */
  status: ReactNode
  /** The agent's dialogs, while they are open. */
  dialogs: ReactNode
  /** The terminal pane, folded to a bar or not. */
  pane(place: PanePlace): ReactNode
}

export interface PanePlace {
  dock: 'right' | 'bottom'
  folded: boolean
  onToggleDock(): void
  onFold(folded: boolean): void
}
