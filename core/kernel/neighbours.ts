import type { ChangeEvent } from './model/files'
import type { History } from './model/history'
import type { FocusRecord, Target } from './model/navigation'
import type { SkillInfo } from './model/skills'
import type { Manifest, ModuleRegistry, ReadOnlyWorkspace, Workspace } from './model/workspace'

/**
 * What the kernel asks of areas that build on it. `core/workspaces.ts` hands them
 * over when a Workspace opens, so that no import runs in a circle.
 */
export interface Neighbours {
  team(host: TeamHost): Team
  setUp: SetUpNeighbour
}

export interface TeamHost extends Pick<Workspace, 'root' | 'stateDir' | 'manifest'> {
  dataRoot: string
  history: History
  files: Pick<Workspace, 'writeFile' | 'remove' | 'rename'>
  /** Whether somebody sits before the app; absent where teammates aren't told. */
  isHere?(): Promise<boolean>
  /** Conflict copies are merged without being asked. */
  merges: boolean
  mergeWaitMs?: number
  toldWithinMs?: number
  /** The synced drive the folder lies in; decided from its path when absent. */
  drive?: string | null
}

/** What a shared Workspace has to do with teammates: who is where, and clashing copies. */
export interface Team {
  members: Pick<
    Workspace,
    | 'researcher'
    | 'isPresent'
    | 'presence'
    | 'touchPresence'
    | 'teamChanges'
    | 'conflicts'
    | 'resolveConflict'
    | 'discardConflictCopy'
    | 'keepConflictCopy'
    | 'onConflicts'
  >
  focused(target: Target | null, record: FocusRecord | null): Promise<void>
  /** Gives the end of merging what a drive put beside files, when there is such a thing. */
  changed(batch: readonly ChangeEvent[]): Promise<void> | null
  /** Looks at every file once: drives also bring things while the app is closed. */
  lookAt(files: readonly string[]): void
  idle(): Promise<void>
  /** Teammates no longer see this machine. */
  leave(): Promise<void>
  /** The same when the process is ending, and can't wait. */
  leaveAtOnce(): void
  close(): void
}

export interface SetUpNeighbour {
  migrateLegacyWorkspace(root: string, registry: ModuleRegistry): Promise<string[]>
  scaffold(
    root: string,
    registry: ModuleRegistry,
    options: { privateStoreRoot?: string; ownId?(sent: string): Promise<string> },
  ): Promise<{ manifest: Manifest; created: string[] }>
  listSkills(workspace: ReadOnlyWorkspace, registry: ModuleRegistry): Promise<SkillInfo[]>
  builtInSkillText(registry: ModuleRegistry, path: string): string | null
  resetSkill(workspace: Workspace, registry: ModuleRegistry, path: string): Promise<void>
}
