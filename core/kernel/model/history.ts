export type Actor = 'you' | 'agent'

/** The most entries that are kept, and for how long. */
export const HISTORY_LIMIT = 200
export const HISTORY_DAYS = 30

/**
 * Whose a change is that the app made in the researcher's name. `upkeep` is what follows from other
 * files, such as where in a Document a Note's words stand by now: nobody did it, or takes it back.
 */
export type Owner = 'app' | 'teammate' | 'upkeep'

export interface HistoryHeader {
  id: string
  /** ISO time at which the action opened. */
  at: string
  actor: Actor
  /** For people; `owner` tells whose it is. */
  label: string
  /** Absent when the change is the actor's own. */
  owner?: Owner
  /** The entry that this one took back. */
  undoes?: string
  /** The agent session whose request made it. */
  run?: string
}

export interface HistoryFile {
  path: string
  kind: 'added' | 'changed' | 'deleted'
  /** Hash of the kept version; null where there was no file. */
  before: string | null
  /** Missing when no version was kept after the change. */
  after?: string | null
}

export interface HistoryMove {
  from: string
  to: string
}

export interface HistoryEntry extends HistoryHeader {
  undoneBy?: string
  files: HistoryFile[]
  moves: HistoryMove[]
}

/** What somebody did, and can look for in a list. */
export const isListed = ({ owner }: HistoryEntry): boolean => owner !== 'upkeep'

export type HistoryEvent = (
  | {
      path: string
      before: string | null
      /** The absolute path of what was copied there, such as a recording. */
      copyOf?: string
    }
  /** `unmade`: an announced change that changed nothing. What stands there now may be somebody else's. */
  | { path: string; after: string | null; unmade?: true }
  | HistoryMove
  | { undoneBy: string }
) & {
  /** ISO time; logs of earlier versions have none. */
  at?: string
  /** What makes records of the folders that something was taken out of: they were still there. */
  stayed?: string[]
  /** The records that the entry first met here, by folder, with what this is on the disk. */
  folders?: Record<string, string>
  /** Their own ids, by folder. */
  ids?: Record<string, string>
}

/** What an entry knew to stand at a path. */
export interface VersionAt {
  actor: Actor
  /** The entry put it there; else it stood there before that. */
  isWritten: boolean
  /** Null where there was no file. */
  hash: string | null
  /** In milliseconds. */
  at: number
}

export interface ActionRequest {
  /** An entry to go on with. */
  id?: string
  actor: Actor
  label: string
  owner?: Owner
  undoes?: string
  run?: string
}

/** One request to an agent; all it changes lands in the entry of this id. */
export interface AgentRun {
  id: string
  label: string
  run: string
  /** When it said so; an interrupted one never does. */
  ended?: string
}

export interface UndoConflict {
  path: string
  /** Labels of the later entries that touched it, newest first; empty when only something outside did. */
  by: string[]
  /** Why the researcher is asked, where it hasn't changed since. */
  reason?: UndoReason
}

/**
 * `only-copy`: what was copied in, such as a recording, isn't where it was copied from any more.
 * `in-use`: it names what would go, or stands in a folder that would.
 * `unknown`: it stands there, too, but is a recording, of which the History doesn't know who brought it.
 * `trashed`: it is in the Trash, where no undo reaches it.
 * `away`: a record that it changed isn't there any more, as after it was undone or deleted in the Finder.
 * `gone`: its folder isn't there any more, as after it was deleted in the Finder or by a teammate.
 */
export type UndoReason = 'only-copy' | 'in-use' | 'unknown' | 'trashed' | 'away' | 'gone'

export type UndoOutcome =
  | {
      undone: true
      entry: HistoryEntry
      /** Recordings that only the History has now. */
      onlyCopies?: string[]
    }
  | { undone: false; conflicts: UndoConflict[] }

export type LastStep = (step: () => void) => Promise<void>

export interface History {
  /** Null while the folder is no Workspace yet. */
  dir(): Promise<string | null>
  list(since?: number): Promise<HistoryEntry[]>
  /** Also merges of a drive's copies that the list no longer holds, of the last month. */
  listWithMerges(): Promise<HistoryEntry[]>
  ids(since?: number): Promise<string[]>
  entry(id: string): Promise<HistoryEntry | null>
  events(id: string): Promise<HistoryEvent[]>
  /** Grows with every event: an entry of the same size is the same. */
  sizeOf(id: string): Promise<number>
  /** All that entries of late saw, by path, the oldest first: those that somebody wrote into since then. */
  lately(since: number): Promise<ReadonlyMap<string, VersionAt[]>>
  blob(hash: string): Promise<Uint8Array>
  hashOf(path: string): Promise<string | null>
  markUndone(id: string, by: string): Promise<void>
  action<T>(request: ActionRequest, work: () => T | Promise<T>): Promise<T>
  within<T>(label: string, work: () => T | Promise<T>): Promise<T>
  /**
   * Records into the entry that last changed the file, as if it had done this too;
   * not when that was undone, or somebody outside has changed the file since.
   */
  completing<T>(path: string, work: () => T | Promise<T>): Promise<T>
  before(path: string, force?: boolean): Promise<void>
  after(path: string): Promise<void>
  /**
   * Records the versions before and after `work`; `force` keeps the first whatever its size or
   * type. `written` is a file that holds what `work` will put there, or null when it takes away.
   */
  change<T>(
    paths: string | string[],
    work: () => T | Promise<T>,
    options?: { force?: boolean; written?: string | null },
  ): Promise<T>
  /**
   * Records what `work` copies to `path`, from its first byte on: who undoes the import of a recording
   * meanwhile hears that it is under way. `work` hands over the step that gives the copy its name, which
   * fails once another program has undone it.
   */
  copying<T>(path: string, copyOf: string, work: (last: LastStep) => Promise<T>): Promise<T>
  moved(from: string, to: string): Promise<void>
  /** `work` moves it to the Trash, which is no entry: until it is back, no undo brings back a part of it. */
  trashing(path: string, work: () => Promise<void>): Promise<void>
  /** The entries of which all is there, or in records that are gone: none can be undone. */
  outOfReach(): Promise<string[]>
  currentId(): string | undefined
  agentRun(session: string, prompt?: string): Promise<AgentRun>
  endAgentRun(session: string): Promise<void>
  agentRequestOpen(now: number): Promise<boolean>
  latestAgentRun(): Promise<AgentRun | null>
}
