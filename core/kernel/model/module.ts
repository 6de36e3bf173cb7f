import type { EvidenceRef, EvidenceResolution } from './evidence'
import type { ExplorerItem, ExplorerPane } from './explorer'
import type { ParsedYaml } from './issues'
import type { FocusRecord, Target, View } from './navigation'
import type { ReadOnlyWorkspace, Workspace } from './workspace'

export interface EntityType {
  id: string
  label: string
  idPrefix: string
  rootFolder?: string
  format?: string
}

export interface IndexContext {
  path: string
  text: string
  entity(id: string, type: string, label?: string | null): void
  row(table: string, values: Record<string, string | number | null>): void
}

export interface Indexer {
  /** Raise it whenever rows change: the index then starts afresh. */
  version: number
  /** Table name → SQL column definitions. */
  tables: Record<string, string>
  matches(path: string): boolean
  index(context: IndexContext): void | Promise<void>
}

export interface IssuePlace {
  line?: number
  fix?: string
}

export interface FileCheck {
  path: string
  text: string
  ws: ReadOnlyWorkspace
  /** For the few checks that need more than files: an agent's hook opens all of it only then. */
  whole(): Promise<Workspace>
  error(message: string, where?: IssuePlace): void
  warning(message: string, where?: IssuePlace): void
  /** Null when the text doesn't parse; that is then reported already. */
  yaml(): ParsedYaml | null
}

export interface Validator {
  id: string
  matches(path: string): boolean
  check(file: FileCheck): void | Promise<void>
}

export interface CliIo {
  /** Writes a line of the result. */
  out(text: string): void
  /** Writes a message for whoever typed the command. */
  err(text: string): void
  /** The shell's folder, for paths typed relative to it. */
  cwd: string
}

/** A command of the `quillmoor` tool; `run` gives its exit code, 0 when nothing. */
export interface CliCommand {
  name: string
  summary: string
  /** Its arguments, as the help shows them. */
  usage: string
  run(
    workspace: Workspace,
    args: string[],
    io: CliIo,
  ): Promise<number | undefined> | number | undefined
}

export interface EvidenceVariant {
  type: string
  label: string
  /** The highest format version it reads; 1 when absent. */
  version?: number
  resolve(workspace: Workspace, ref: EvidenceRef): Promise<EvidenceResolution>
}

export interface ExplorerSectionSpec {
  id: string
  label: string
  order: number
  /** `library` when absent. */
  pane?: ExplorerPane
  empty?: string
  items(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]>
}

// biome-ignore lint/suspicious/noExplicitAny: each command has arguments of its own; callers are typed by the area's command table
export type Command = (workspace: Workspace, ...args: any[]) => unknown

/**
 * An area lists its commands as the page calls them (`model/commands.ts`) and
 * implements them with the Workspace in front (`commands.ts`).
 */
export type CommandsOf<Calls> = {
  [Name in keyof Calls]: Calls[Name] extends (...args: infer Args) => infer Result
    ? (workspace: Workspace, ...args: Args) => Result | Promise<Result>
    : never
}

/** Everything one area of work adds to a Workspace. */
export interface Module {
  id: string
  label: string
  entityTypes: EntityType[]
  folders: string[]
  starterFiles?: Record<string, string>
  /** What makes a folder a record, such as `study.yaml` in each folder of `studies`. */
  recordFiles?: readonly string[]
  /** How others name what a text holds besides records with an id, as regular expressions. */
  namedOtherwise?(path: string, text: string): string[]
  /** What other files begin with that the app makes. */
  fileStarts?: readonly string[]
  skills?: Record<string, string>
  /** SHA-256 digests of each skill's earlier texts. */
  skillVersions?: Record<string, string[]>
  agentInstructions?: string
  explorerSections?: ExplorerSectionSpec[]
  indexer?: Indexer
  commands?: Record<string, Command>
  validators?: Validator[]
  cli?: CliCommand[]
  evidence?: EvidenceVariant[]
  locate?(workspace: Workspace, target: string, time?: number): Promise<Target | null | undefined>
  describeView?(workspace: Workspace, view: View): Promise<FocusRecord | null | undefined>
}
