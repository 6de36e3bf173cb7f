import type { EvidenceRef, EvidenceResolution } from '../../../core/kernel/model/evidence'
import type { ExplorerSection } from '../../../core/kernel/model/explorer'
import type { Arrival, ChangeEvent, TreeNode } from '../../../core/kernel/model/files'
import type { HistoryEntry, UndoOutcome } from '../../../core/kernel/model/history'
import type { Job } from '../../../core/kernel/model/jobs'
import type { Target } from '../../../core/kernel/model/navigation'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import type {
  ConflictCopy,
  FeedLine,
  MergePick,
  PresenceRecord,
} from '../../../core/kernel/model/team'
import type { RenumberedSession } from '../../../core/records/model/note-records'
import type { SyncResult } from '../../../core/sharing/model/git-sync'
import type { ShareChoice, Sharing } from '../../../core/sharing/model/sharing'
import { oneWay, pushChannel, request } from './define'

export interface WorkspaceInfo {
  root: string
  /** What this machine knows it by, also once its folder has moved; the path until it is set up. */
  known: string
  name: string
  /** Whether the folder was set up as a Workspace. */
  scaffolded: boolean
  /** Null when it is on this machine only. */
  shared: Sharing | null
}

export interface RecentWorkspace {
  root: string
  name: string
  missing: boolean
}

export interface WorkspaceLocations {
  documents: string
  team: { folder: string; drive: string | null }
}

/** What a row's context menu leaves to the page. */
export type ItemAction = 'new-file' | 'new-folder' | 'run-skill' | 'ask-agent' | 'rename' | 'delete'

export const workspaceChannels = {
  'workspace:current': request<[], WorkspaceInfo | null>(),
  'workspace:openDialog': request<[where?: 'team'], WorkspaceInfo | null>(),
  'workspace:createDialog': request<[where?: 'team'], WorkspaceInfo | null>(),
  'workspace:googleDrive': request<[], { folder: string; sharedDrives: boolean } | null>(),
  'workspace:locations': request<[], WorkspaceLocations>(),
  'workspace:chooseLocation': request<[from: string], string | null>(),
  'workspace:create': request<
    [parent: string, name: string, study: string | null],
    WorkspaceInfo
  >(),
  'workspace:openSample': request<[], WorkspaceInfo>(),
  'workspace:openPath': request<[root: string], WorkspaceInfo>(),
  'workspace:recent': request<[], RecentWorkspace[]>(),
  'workspace:shareDialog': request<[], ShareChoice | null>(),
  'workspace:share': request<[folder: string], WorkspaceInfo>(),
  'workspace:startWithGit': request<
    [name: string, address: string, study: string | null],
    { workspace: WorkspaceInfo; sync: SyncResult }
  >(),
  'workspace:joinWithGit': request<[address: string], WorkspaceInfo>(),
  'workspace:shareWithGit': request<
    [address: string],
    { workspace: WorkspaceInfo; sync: SyncResult }
  >(),
  /** Without a path, the Workspace itself. */
  'workspace:showInFinder': request<[path?: string], void>(),
  'workspace:scaffold': request<[], WorkspaceInfo>(),
  /** The window has the focus again. */
  'workspace:lookThrough': oneWay<[]>(),
  'workspace:tree': request<[], TreeNode>(),
  'workspace:explorer': request<[], ExplorerSection[]>(),
  'workspace:skills': request<[], SkillInfo[]>(),
  'workspace:builtInSkill': request<[path: string], string | null>(),
  'workspace:resetSkill': request<[path: string], void>(),
  'workspace:evidence': request<[refs: EvidenceRef[]], EvidenceResolution[]>(),
  'workspace:readFile': request<[path: string], string>(),
  'workspace:writeFile': request<[path: string, content: string], void>(),
  'workspace:editFile': request<
    [path: string, content: string, stretch: string | null, over?: string],
    string | null
  >(),
  'workspace:leaveFile': request<
    [path: string, typed: string, stretch: string | null, earlier: string[]],
    string | null
  >(),
  /** Whether the agent made one text from the other, in words that it named. */
  'workspace:wasEdited': request<[path: string, from: string, to: string], boolean>(),
  'workspace:setFocus': request<[target: Target | null], void>(),
  'workspace:presence': request<[], PresenceRecord[]>(),
  'workspace:teamChanges': request<[], FeedLine[]>(),
  'workspace:conflicts': request<[], ConflictCopy[]>(),
  'workspace:resolveConflict': request<
    [copy: string, resolutions: Record<string, MergePick>, merge?: boolean],
    ConflictCopy | null
  >(),
  'workspace:discardConflictCopy': request<[copy: string], void>(),
  'workspace:keepConflictCopy': request<[copy: string], void>(),
  'workspace:renumberSessions': request<[], RenumberedSession[]>(),
  'workspace:arrivals': request<[], Arrival[]>(),
  'workspace:dismissArrival': request<[path: string, sorted?: boolean], void>(),
  'workspace:createFile': request<[path: string], void>(),
  'workspace:createFolder': request<[path: string], void>(),
  'workspace:rename': request<[from: string, to: string], void>(),
  'workspace:trash': request<[path: string], number | null>(),
  'workspace:itemMenu': request<[path: string, kind: 'dir' | 'file'], ItemAction | null>(),
  'history:list': request<[], HistoryEntry[]>(),
  'history:outOfReach': request<[], string[]>(),
  'history:undo': request<[id: string, force?: boolean], UndoOutcome>(),
  'history:nativeUndo': request<[], void>(),
  'jobs:list': request<[], Job[]>(),
  'jobs:logs': request<[id: string], string[]>(),
  'jobs:cancel': request<[id: string], boolean>(),
  'jobs:clearFinished': request<[], void>(),
  'jobs:sample': request<[], void>(),
  /** The page calls it through its typed `run`. */
  'module:run': request<[module: string, command: string, ...args: unknown[]], unknown>(),
}

export const workspaceEvents = {
  'workspace:opened': pushChannel<[info: WorkspaceInfo]>(),
  'workspace:updated': pushChannel<[info: WorkspaceInfo]>(),
  'workspace:changed': pushChannel<[batch: ChangeEvent[]]>(),
  'workspace:conflicts': pushChannel<[]>(),
  'workspace:arrivals': pushChannel<[]>(),
  'jobs:changed': pushChannel<[jobs: Job[]]>(),
}
