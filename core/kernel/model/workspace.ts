import type { EvidenceResolution } from './evidence'
import type { ExplorerSection } from './explorer'
import type { Arrival, ChangeEvent, TreeNode } from './files'
import type { History, UndoOutcome } from './history'
import type { ValidationResult } from './issues'
import type { JobRunner } from './jobs'
import type { EntityType, EvidenceVariant, Module } from './module'
import type { FocusRecord, Target } from './navigation'
import type { SkillInfo } from './skills'
import type { ConflictCopy, FeedLine, MergePick, PresenceRecord } from './team'

/** What builders of the Explorer and the skill list may use: reading, nothing else. */
export interface ReadOnlyWorkspace {
  /** Absolute real path of the folder. */
  readonly root: string
  /** Where this machine keeps the app's data. */
  readonly dataRoot: string
  exists(path: string): Promise<boolean>
  list(folder: string): Promise<TreeNode[]>
  readFile(path: string): Promise<string>
}

export interface Manifest {
  id: string
  format: number
}

export interface IndexEntity {
  id: string
  type: string
  path: string
  label: string | null
}

export interface PrivateStore {
  get(namespace: string): Promise<unknown>
  /** Bytes are a document's JSON text. */
  set(namespace: string, value: unknown): Promise<void>
  documents(): Promise<unknown[]>
  /** The same, and the namespaces whose documents are there but can't be read. */
  readAll(): Promise<{ documents: unknown[]; unreadable: string[] }>
  keepFile(namespace: string, from: string): Promise<string>
  keptFiles(namespace: string): Promise<string[]>
  remove(namespace: string): Promise<void>
  /** What the researcher has said of the documents; undefined before, or when it can't be read. */
  answers(): Promise<unknown>
  setAnswers(answers: unknown): Promise<void>
}

export interface ModuleRegistry {
  /** The app's own number: the modules bring the texts of this release. */
  readonly release: string
  readonly modules: readonly Module[]
  readonly types: ReadonlyMap<string, EntityType>
  readonly evidence: EvidenceRegistry
  entityType(id: string): EntityType | undefined
  typeOfId(id: string): EntityType | undefined
}

export interface EvidenceRegistry {
  types(): string[]
  resolve(workspace: Workspace, refs: readonly unknown[]): Promise<EvidenceResolution[]>
  resolveOne(workspace: Workspace, value: unknown): Promise<EvidenceResolution>
  variant(type: string): EvidenceVariant | undefined
}

/** The one handle on an open Workspace folder. */
export interface Workspace extends ReadOnlyWorkspace {
  readonly registry: ModuleRegistry
  readonly jobs: JobRunner
  readonly history: History
  /** Runs a module's command as one History action of the researcher. */
  run(module: string, command: string, ...args: unknown[]): Promise<unknown>
  undo(entry: string, options?: { force?: boolean }): Promise<UndoOutcome>
  manifest(): Promise<Manifest | null>
  resolveEvidence(refs: unknown): Promise<EvidenceResolution[]>
  locate(target: string, time?: number): Promise<Target>
  setFocus(target: Target | null): Promise<void>
  researcher(): Promise<string>
  /** Teammates in a synced drive are told who is where. */
  readonly isPresent: boolean
  presence(): Promise<PresenceRecord[]>
  touchPresence(): Promise<void>
  teamChanges(): Promise<FeedLine[]>
  focus(): Promise<FocusRecord | null>
  /** Where this machine keeps what it knows of the Workspace; null until it is set up. */
  stateDir(): Promise<string | null>
  service(name: string): unknown
  privateStore(): Promise<PrivateStore>
  scaffold(): Promise<{ manifest: Manifest; created: string[] }>
  indexIdle(): Promise<void>
  conflicts(): Promise<ConflictCopy[]>
  resolveConflict(
    copy: string,
    resolutions: Record<string, MergePick>,
    options?: { merge?: boolean },
  ): Promise<ConflictCopy | null>
  discardConflictCopy(copy: string): Promise<void>
  /** It is a file of its own, and stays one. */
  keepConflictCopy(copy: string): Promise<void>
  onConflicts(listener: () => void): () => void
  arrivals(): Arrival[]
  onArrivals(listener: () => void): () => void
  dismissArrival(path: string, options?: { sorted?: boolean }): Promise<void>
  entity(id: string): IndexEntity | null
  entities(type?: string): IndexEntity[]
  indexRows(
    module: string,
    table: string,
    where?: string,
    params?: (string | number | null)[],
  ): Record<string, unknown>[]
  explorer(): Promise<ExplorerSection[]>
  skills(): Promise<SkillInfo[]>
  builtInSkill(path: string): string | null
  resetSkill(path: string): Promise<void>
  validate(paths?: string[]): Promise<ValidationResult>
  newId(entityType: string): string
  /** Where a path leads. Fails for one that leads out of the Workspace. */
  absolutePath(path: string): Promise<string>
  tree(): Promise<TreeNode>
  /**
   * With `over`, the text that the content was made from: fails with an
   * `OvertakenError` when the file holds another by now. `serially` then runs
   * the step again.
   */
  writeFile(path: string, content: string | Uint8Array, options?: { over?: string }): Promise<void>
  /**
   * An editor's save. Gives the History entry that the next save of the same stretch
   * passes back. Fails when the file holds neither `over`, the text that was typed
   * into, nor nothing.
   */
  editFile(
    path: string,
    content: string,
    stretch: string | null,
    over?: string,
  ): Promise<string | null>
  createFile(path: string, content?: string): Promise<void>
  createFolder(path: string): Promise<void>
  rename(from: string, to: string): Promise<void>
  /**
   * `keep` keeps every version, recordings included, so that undoing brings them
   * back. `over` is for a text, as in `writeFile`: one that holds another by now stays.
   */
  remove(path: string, options?: { keep?: boolean; over?: string }): Promise<void>
  onChange(listener: (batch: ChangeEvent[]) => void): () => void
  /** Has `onChange` tell what the system kept to itself. */
  lookThrough(): Promise<void>
  onClose(listener: () => void | Promise<void>): () => void
  close(): Promise<void>
  /** Takes away the files that say what is open here, and by whom, when the process can't wait. */
  leaveAtOnce(): void
}
