import type { ComponentType, ReactNode } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import type { View } from '../../core/kernel/model/navigation'
import type { SkillInfo } from '../../core/kernel/model/skills'
import type { ConflictCopy, FeedLine } from '../../core/kernel/model/team'
import type { JourneyStage } from '../../core/records/model/journey-stages'
import type { JourneyStep } from '../../core/records/model/next-step'
import type { Study } from '../../core/records/model/records'
import type { SyncView } from '../../core/sharing/model/git-sync'

/** Something that an import added, and where it shows. */
export type AddedTarget = View | { file: string }

/** What an import brought in, for the notice that says so. */
export interface AddedReport {
  count: number
  /** The Study's name. */
  study: string
  show: AddedTarget
}

/** One file to take in; without one, its dialog asks for it. */
export interface FileRequest {
  kind: 'recording' | 'document'
  source: string | undefined
  study: string | undefined
}

/** Many files and folders, each as what it is. */
export interface FilesRequest {
  kind: 'files'
  /** Absolute. */
  paths: string[]
  study: string | undefined
  /** The arrival in the Workspace that these are: they are moved, not copied. */
  arrival?: string
}

/** A survey export, to become a Dataset. */
interface TableRequest extends Pick<FilesRequest, 'arrival'> {
  kind: 'table'
  /** Absolute. */
  path: string
  study: string
}

export type ImportRequest = FileRequest | FilesRequest | TableRequest

export interface ImportDialogsInput {
  /** "in <drive>" or "via git": a shared Workspace always copies recordings in. */
  shared: string | null
  onOpen(what: AddedTarget): void
  /** May come long after the dialog has closed. */
  onAdded(report: AddedReport): void
  onError(problem: unknown): void
}

export interface ImportDialogs {
  ask(request: ImportRequest): void
  /** One of them is open. */
  busy: boolean
  dialogs: ReactNode
}

export interface SkillsPaneProps {
  studies: readonly Study[]
  /** Folder of the Study in use; empty for none. */
  forStudy: string
  /** Null while they are being read. */
  stages: readonly JourneyStage[] | null
  next: JourneyStep | null
  skills: readonly SkillInfo[]
  /** An agent is chosen and installed. */
  agentSetUp: boolean
  onFor(study: string): void
  onStep(step: JourneyStep): void
  onRunSkill(path: string): void
  onSetup(): void
  onEditSkills(): void
}

type Closing = { onClose(): void }

/**
 * Dialogs and bars that the window opens but that belong to other areas: the
 * entry point hands them in (`ui/slots.ts`).
 */
export interface Slots {
  useImportDialogs(input: ImportDialogsInput): ImportDialogs
  /** The first-run set-up, or the page on what stays where. */
  Onboarding: ComponentType<{ start: 'welcome' | 'privacy'; onDone(): void }>
  /** Asks for a name on the first visit to a shared Workspace. */
  JoinDialog: ComponentType<Closing & { workspace: WorkspaceInfo }>
  ShareDialog: ComponentType<
    Closing & { workspace: WorkspaceInfo; onTerminal(command: string): void }
  >
  TeamGuide: ComponentType<Closing>
  SharingChip: ComponentType<{
    workspace: WorkspaceInfo
    onShare(): void
    onTerminal(command: string): void
    /** A Sync begun there has found what may name respondents. */
    onNames(): void
    changes: readonly FeedLine[]
    now: number
  }>
  NamesBar: ComponentType<
    Closing & {
      view: SyncView | null
      open: boolean
      onOpen(): void
      onOpenFile(path: string, line: number | null): void
      /** Takes a table of the Workspace into a Study. */
      onImport(path: string): void
    }
  >
  SharingBar: ComponentType<{ workspace: WorkspaceInfo }>
  ConflictBar: ComponentType<{ copies: readonly ConflictCopy[]; onOpen(): void }>
  ConflictDialog: ComponentType<Closing & { copies: readonly ConflictCopy[]; onChanged(): void }>
  GitMergeBar: ComponentType<{ merge: SyncView['merge']; onOpen(): void }>
  GitMergeDialog: ComponentType<Closing & { merge: SyncView['merge'] }>
  /** The sidebar's Skills section. */
  SkillsPane: ComponentType<SkillsPaneProps>
  /** Whether R is there, in Settings. */
  RSetup: ComponentType
}
