import type { History } from './model/history'
import type { FocusRecord, Target } from './model/navigation'
import type { SkillInfo } from './model/skills'
import type { ConflictCopy, FeedLine, MergePick, PresenceMark, PresenceRecord } from './model/team'
import type { Manifest, ModuleRegistry, ReadOnlyWorkspace, Workspace } from './model/workspace'

/**
 * What the kernel asks of areas that build on it. `core/workspaces.ts` hands them
 * over when a Workspace opens, so that no import runs in a circle.
 */
export interface Neighbours {
  sharing: SharingNeighbour
  setUp: SetUpNeighbour
}

export interface SharingNeighbour {
  /** The synced drive a Workspace lies in, by its path alone. */
  driveOf(root: string): string | null
  /** The drive of any folder, other providers included. */
  teamDrive(folder: string): string | null
  repoOf(folder: string, home: string): Promise<string | null>
  authorName(dataRoot: string, root: string): Promise<string>
  readMe(dataRoot: string): Promise<{ name: string; email: string }>
  presenceId(dataRoot: string): Promise<string>
  recentWrites(history: History, now: number): Promise<PresenceMark[]>
  presenceFor(
    who: { id: string; name: string; email: string },
    target: Target | null,
    focus: FocusRecord | null,
    at: number,
    changes: PresenceMark[],
  ): PresenceRecord
  writePresence(root: string, record: PresenceRecord): Promise<void>
  removePresence(root: string, id: string): Promise<void>
  readPresence(root: string, ownId: string | null, now: number): Promise<PresenceRecord[]>
  conflictCopies?(host: ConflictHost): ConflictCopies
  teamChanges?(host: { root: string; history: History; me: () => Promise<string> }): TeamChanges
}

export interface ConflictHost {
  root: string
  history: History
  stateDir(): Promise<string | null>
  writeFile(path: string, content: string, options?: { over?: string }): Promise<void>
  remove(path: string, options?: { over?: string }): Promise<void>
  teammates?(): Promise<PresenceRecord[]>
  /** Merge without being asked. */
  auto: boolean
  othersWaitMs?: number
  drive: string | null
  /** `before` is null for a file that was there before anybody looked. */
  onSeen?(path: string, before: string | null, after: string): Promise<void>
}

export interface SeenFile {
  path: string
  removed?: boolean
  added?: boolean
}

export interface ConflictCopies {
  look(files: SeenFile[]): Promise<void>
  list(): Promise<ConflictCopy[]>
  resolve(
    copy: string,
    resolutions: Record<string, MergePick>,
    merge?: boolean,
  ): Promise<ConflictCopy | null>
  discard(copy: string): Promise<void>
  onChange(listener: () => void): () => void
  idle(): Promise<void>
  close(): void
}

export interface TeamChanges {
  saw(path: string, before: string | null, after: string): Promise<void>
  list(present: PresenceRecord[]): Promise<FeedLine[]>
}

export interface SetUpNeighbour {
  migrateLegacyWorkspace(root: string, registry: ModuleRegistry): Promise<string[]>
  scaffold(
    root: string,
    registry: ModuleRegistry,
    options: { privateStoreRoot?: string; git: boolean },
  ): Promise<{ manifest: Manifest; created: string[] }>
  listSkills(workspace: ReadOnlyWorkspace, registry: ModuleRegistry): Promise<SkillInfo[]>
  builtInSkillText(registry: ModuleRegistry, path: string): string | null
  resetSkill(workspace: Workspace, registry: ModuleRegistry, path: string): Promise<void>
}
