import type { MergeConflict, MergePick, Written } from '../../kernel/model/team'
import type { PersonalColumn } from '../../quant/model/dataset-import'
import { isDatasetFile } from '../../reading/model/formats'
import type { GitQuestion } from './git-question'

export interface LargeFile {
  path: string
  bytes: number
  /** The team has an earlier version: kept out of git, the file goes for them, too. */
  isWithTeam?: true
}

export interface SyncDone {
  ok: true
  /** The commit message, or null when nothing was committed. */
  committed: string | null
  pulled: number
  pushed: number
  large: LargeFile[]
  message: string
}

/** A value of the private store in what would go out. */
export interface PrivateHit {
  path: string
  /** Null when it stands in the name itself. */
  line: number | null
  /** In a document, which has no lines to go to: `in the header`. */
  place?: string
}

/** Where a private value stands, and what stands around it in the same sentence. */
export interface PrivatePlace extends PrivateHit {
  /** In a commit that would go along, and perhaps in no file any more. */
  inCommit?: true
  before: string
  word: string
  after: string
}

/** A private value that a Sync found, for the researcher to say whether it names somebody. */
export interface PrivateWord {
  /** What the answer goes by. */
  value: string
  /** Somebody is called so. The answer holds for these places; that about other words everywhere. */
  isName: boolean
  /** The first of them. */
  places: PrivatePlace[]
  /** In how many places it stands. */
  count: number
}

/** A survey whose private answers can't be read: no Sync can look for them. */
export interface LostAnswers {
  /** Of the survey's document in the private store. */
  namespace: string
  /** Null when the Workspace has the survey no longer. */
  dataset: { folder: string; name: string } | null
  /** Its export is kept on this machine, too. */
  hasExport: boolean
}

/** A survey export that would go out before anybody has said what is private in it. */
export interface WaitingTable {
  path: string
  /** Of what it holds: what the answer goes by. */
  hash: string
  /** Those that its import would keep private; null where it can't be read here. */
  columns: PersonalColumn[] | null
}

/** Whether an import would keep private what is private in it. */
export const canBeImported = ({ path, columns }: WaitingTable): boolean =>
  isDatasetFile(path) && !columns?.some(({ isBeyond }) => isBeyond)

/** Why a Sync ended early. */
export type SyncProblem = { message: string } & (
  | { kind: 'failed' | 'no-remote' | 'network' | 'rejected' }
  /** The files that wait for picks. */
  | { kind: 'merge'; files: string[] }
  | { kind: 'too-big'; files: LargeFile[] }
  /** The first hits, and how many there are. */
  | { kind: 'private'; hits: PrivateHit[]; count: number }
  | { kind: 'lost-answers'; surveys: LostAnswers[] }
  | { kind: 'exports'; tables: WaitingTable[] }
  | { kind: 'sign-in'; host: string | null }
)

export type SyncFailure = SyncProblem & { ok: false; large: LargeFile[] }

export type SyncResult = SyncDone | SyncFailure

export interface SyncStatus {
  remote: string | null
  incoming: number
  toSend: number
  merging: boolean
}

/** A teammate's commits that wait to be pulled. */
export interface IncomingSummary {
  name: string
  email: string
  count: number
  at: number
  studies: string[]
}

export type MergeFile = {
  path: string
  /** What the Study, Session or other record is called, of which this is the own file or folder. */
  name?: string
  /** Each side's, where it is known: when it was changed here, and who of the team sent theirs. */
  written: { ours?: Written; theirs?: Written }
} & MergeFileKind

export type MergeFileKind =
  | { kind: 'deleted-here' | 'deleted-there' | 'both-changed' }
  | { kind: 'items'; conflicts: MergeConflict[] }

export type MergeFilePicks = Record<string, 'ours' | 'theirs' | Record<string, MergePick>>

export type SyncStep = 'checking' | 'committing' | 'pulling' | 'pushing'

/** Why the last look at the remote failed. */
export type FetchProblem =
  | { kind: 'failed' | 'no-remote' | 'network' | 'rejected'; message: string }
  | { kind: 'sign-in'; host: string | null; message: string }

export interface SyncView {
  /** What the researcher has to agree to first; git runs no foreign program before. */
  question: GitQuestion | null
  step: 'waiting' | SyncStep | null
  status: SyncStatus | null
  last: SyncResult | null
  fetchProblem: FetchProblem | null
  merge: { files: MergeFile[] } | null
  incoming: IncomingSummary[]
}

export interface LfsView {
  on: boolean
  installed: boolean
  host: string | null
}

/** How far joining a team has come, from 0 to 1 over all its steps. */
export interface CloneProgress {
  step: string
  fraction: number
}
