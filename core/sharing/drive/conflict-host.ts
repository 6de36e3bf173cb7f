import type { History } from '../../kernel/model/history'
import type { PresenceRecord } from '../../kernel/model/team'
import type { OriginRecord } from './origin-record'

export interface SeenFile {
  path: string
  removed?: boolean
  added?: boolean
}

/** What finding and merging a drive's copies asks of the open Workspace. */
export interface ConflictHost {
  root: string
  history: History
  stateDir(): Promise<string | null>
  writeFile(path: string, content: string, options?: { over?: string }): Promise<void>
  remove(path: string, options?: { over?: string; keep?: boolean }): Promise<void>
  rename(from: string, to: string): Promise<void>
  teammates(): Promise<PresenceRecord[]>
  origins: OriginRecord
  /** Merge without being asked. */
  auto: boolean
  othersWaitMs?: number
  drive: string | null
  /** `before` is null for a file that was there before anybody looked. */
  onSeen?(path: string, before: string | null, after: string): Promise<void>
}
