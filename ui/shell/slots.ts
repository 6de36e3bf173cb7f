import type { ComponentType } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import type { View } from '../../core/kernel/model/navigation'
import type { SkillInfo } from '../../core/kernel/model/skills'
import type { ConflictCopy, FeedLine } from '../../core/kernel/model/team'
import type { JourneyStage } from '../../core/records/model/journey-stages'
import type { JourneyStep } from '../../core/records/model/next-step'
import type { Study } from '../../core/records/model/records'
import type { SessionRecord } from '../../core/sessions/model/session'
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

/** A file to import, if one was dropped or picked already, and the Study it is for. */
export interface ImportRequest {
  source?: string
  study?: string
}

export interface DropRequest {
  /** Absolute paths. */
  paths: string[]
  study?: string
  /** The arrival in the Workspace that these are: they are moved, not copied. */
  sort?: string
}

export interface TableItem {
  kind: 'dataset'
  path: string
}

/** The part of a new Dataset that the window reads. */
export interface ImportedDataset {
  folder: string
  name: string
  study: Pick<Study, 'id' | 'name' | 'path'>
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
  ImportSessionDialog: ComponentType<
    Closing & {
      request: ImportRequest
      /** "in <drive>" or "via git": a shared Workspace always copies recordings in. */
      shared: string | null
      /** May come long after the dialog has closed. */
      onImported(session: SessionRecord): void
      onAsSource(source: string, study?: string): void
      onMany(paths: string[], study?: string): void
    }
  >
  AddSourceDialog: ComponentType<
    Closing & {
      request: ImportRequest
      onAdded(report: AddedReport): void
      onMany(paths: string[], study?: string): void
    }
  >
  DropImportDialog: ComponentType<
    Closing & {
      request: DropRequest
      shared: string | null
      /** One recording or transcript, with nothing to ask about the others. */
      onSingle(path: string, study?: string): void
      onTables(items: TableItem[], study: string, added: AddedTarget[]): void
      onDone(open: View | null, added: AddedReport | null): void
    }
  >
  DatasetImportDialog: ComponentType<
    Closing & {
      request: { study: string; path: string; move: boolean }
      onDone(dataset: ImportedDataset): void
    }
  >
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
    changes: readonly FeedLine[]
    now: number
  }>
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
