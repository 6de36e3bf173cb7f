import type { Playable } from '../../../core/sessions/model/playable'
import type {
  CloneProgress,
  LfsView,
  MergeFilePicks,
  PrivateWord,
  SyncResult,
  SyncView,
  WaitingTable,
} from '../../../core/sharing/model/git-sync'
import { pushChannel, request } from './define'

/** What a file picker is for; anything else picks recordings and transcripts. */
export type PickKind = 'logo' | 'dataset' | 'source'

export interface SavedReport {
  file: string
  clips: number
  clipsFolder: string | null
  problems: string[]
}

export const sharingChannels = {
  'git:syncView': request<[], SyncView>(),
  'git:address': request<[], string | null>(),
  'git:sync': request<[], SyncResult>(),
  'git:syncAnyway': request<[], void>(),
  'git:keepOut': request<[path: string], SyncResult>(),
  'git:lfs': request<[], LfsView | null>(),
  'git:turnOnLfs': request<[], LfsView>(),
  'git:finishMerge': request<[picks: MergeFilePicks], void>(),
  /** What to type in a terminal to sign in at an address. */
  'git:signInCommand': request<[address: string], string>(),
  'git:undoPull': request<[], void>(),
  /** Says yes to the question of that id. */
  'git:allow': request<[question: string], void>(),
  /** What the last Sync stopped at, by word. */
  'git:privateWords': request<[], PrivateWord[]>(),
  /** Says of words, by their values, that they name nobody where they were found. */
  'git:nameNobody': request<[values: string[]], void>(),
  /** Survey exports that the last Sync stopped at, as far as nothing was said of them since. */
  'git:waitingTables': request<[], WaitingTable[]>(),
  /** Sends them whole, by what they hold. */
  'git:sendAsTheyAre': request<[hashes: string[]], void>(),
  /** Syncs no longer look for what these documents of the private store held. */
  'git:goOnWithout': request<[namespaces: string[]], void>(),
}

export const exportChannels = {
  'media:pick': request<[kind?: PickKind], string | null>(),
  'media:pickMany': request<[kind?: PickKind], string[]>(),
  /** The files that are still to come in, told again after each: who closes the window hears of them. */
  'media:awaited': request<[files: readonly string[]], void>(),
  /** What plays in the place of a Session's recording; `last` waits for the best copy. */
  'media:playable': request<[session: string, last?: boolean], Playable | null>(),
  'media:openRecording': request<[session: string], void>(),
  'media:openRecordingLink': request<[session: string], void>(),
  'report:save': request<[report: string, format: string], SavedReport | null>(),
  'analysis:saveOutput': request<
    [analysis: string, output: string, format: string],
    string | null
  >(),
  'synthesis:save': request<[study: string, format: 'html' | 'pdf'], string | null>(),
  'synthesis:copy': request<[study: string, as: 'rich' | 'markdown'], void>(),
}

export const sharingEvents = {
  'git:sync': pushChannel<[view: SyncView]>(),
  'git:cloneProgress': pushChannel<[progress: CloneProgress]>(),
}
