import type { MergeConflict, MergePick } from '../../kernel/model/team'

export interface LargeFile {
  path: string
  bytes: number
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

export interface SyncFailure {
  ok: false
  kind:
    | 'merge'
    | 'failed'
    | 'no-remote'
    | 'too-big'
    | 'private'
    | 'network'
    | 'sign-in'
    | 'rejected'
  large: LargeFile[]
  files?: LargeFile[] | string[]
  hits?: { path: string; line: number }[]
  host?: string | null
  message: string
}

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

export type MergeFile =
  | { path: string; kind: 'deleted-here' | 'deleted-there' | 'both-changed' }
  | { path: string; kind: 'items'; conflicts: MergeConflict[] }

export type MergeFilePicks = Record<string, 'ours' | 'theirs' | Record<string, MergePick>>

export interface SyncView {
  step: 'waiting' | 'checking' | 'committing' | 'pulling' | 'pushing' | null
  status: SyncStatus | null
  last: SyncResult | null
  fetchProblem: { kind: string; message: string; host?: string | null } | null
  merge: { files: MergeFile[] } | null
  incoming: IncomingSummary[]
}

export interface LfsView {
  on: boolean
  installed: boolean
  host: string | null
}
