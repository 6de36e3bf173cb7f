import type { OutputKind } from './analysis-records'
import type { Formats } from './cell-text'
import type { QuantValue } from './figure-text'

/** Code to run as it is, or a script and one of its lines: the expression there runs. */
export type ConsoleRequest = { code: string } | { doc: string; line: number }

export type ConsoleTextKind = 'input' | 'out' | 'message' | 'warning' | 'error' | 'note'

export interface ConsoleText {
  kind: ConsoleTextKind
  text: string
}

/** Without either when the picture is too large to show. */
export interface ConsolePlot {
  kind: 'plot'
  svg?: string
  /** In base64. */
  png?: string
}

export interface ConsoleTable {
  kind: 'table'
  /** The expression that gave it. */
  label: string
  columns: string[]
  rows: string[][]
  /** How many rows it has in all. */
  total: number
  /** How many follow those here. */
  more: number
}

/** What the code would have saved in a run; the console saves nothing. */
export interface ConsoleOutput {
  kind: 'output'
  output: OutputKind
  title: string
  caption: string | null
  n: number | null
  base: string | null
  note: string | null
  columns?: string[]
  rows?: string[][]
  more?: number
  formats?: Formats
  svg?: string
  value?: QuantValue
}

export type ConsoleItem = ConsoleText | ConsolePlot | ConsoleTable | ConsoleOutput

export interface RSessionReply {
  items: ConsoleItem[]
  /** The script's lines that ran, both included; null for code that was given. */
  range: { first: number; last: number } | null
  ok: boolean
  /** R packages that the code needs and that aren't installed. */
  missing: string[]
}

export interface RSessionState {
  state: 'off' | 'starting' | 'busy' | 'ready'
  version: string | null
}

/** Each Analysis has an R of its own that keeps what it holds from one request to the next. */
export interface ConsoleCommands {
  rSessionRun(analysis: string, request: ConsoleRequest): RSessionReply
  rSessionState(analysis: string): RSessionState
  rSessionStop(analysis: string): void
  /** Keeps the console's text where the agent can read it, and gives the file's path. */
  saveConsole(analysis: string, text: string): string
}
