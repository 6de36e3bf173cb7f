import type { ColumnFormat } from './cell-text'

/** The folder of a Study's Analyses, and the files of each. */
export const ANALYSIS_AREA = 'analyses'
export const SCRIPT_FILE = 'analysis.R'
export const ANALYSIS_FILE = 'analysis.yaml'

export const ANALYSIS_ID = /^an-[0-9a-z]{10}$/
export const RESULT_ID = /^qr-[0-9a-z]{10}$/

export const OUTPUT_KINDS = ['table', 'chart', 'value'] as const
export type OutputKind = (typeof OUTPUT_KINDS)[number]

/** What scripts and records leave out, or write in a way nobody knows, is a table. */
export const outputKind = (value: unknown): OutputKind =>
  value === 'chart' || value === 'value' ? value : 'table'

/** One saved output of an Analysis; Findings and reports cite it by its id. */
export interface QuantResult {
  /** `qr-…`, the same in every run that saves it under its name. */
  id: string
  /** What the script calls it, or its title; unique in its Analysis. */
  name: string
  kind: OutputKind
  title: string
  caption: string | null
  description: string | null
  /** The output's hash when the description was written. */
  described: string | null
  /** How many respondents it is based on. */
  n: number | null
  /** The same in words. */
  base: string | null
  note: string | null
  /** Relative to the Analysis. */
  files: string[]
  /** Of all its files, one after the other. */
  hash: string
  /** A table's, by column name. */
  formats?: Record<string, ColumnFormat>
  /** A table's rows below its header. */
  rows?: number
  /** A table's column names. */
  columns?: string[]
  /** A chart's, as text, for whoever doesn't see it. */
  numbers?: string
  /** A chart's size in inches; only together with its height. */
  width?: number
  height?: number
}

/** What a chart says to whoever doesn't see it. */
export const chartAlt = ({ title, numbers }: Pick<QuantResult, 'title' | 'numbers'>): string =>
  numbers ? `${title}${/[\p{STerm}…]$/u.test(title) ? '' : '.'} ${numbers}` : title

export const OUTCOMES = ['ok', 'failed', 'missing-packages', 'no-r'] as const
export type Outcome = (typeof OUTCOMES)[number]

export interface LastRun {
  /** When it started, as ISO time. */
  at: string
  outcome: Outcome
  /** Absent when R never started. */
  seconds?: number
  error?: string
  /** R packages that it needs and that aren't installed. */
  missing?: string[]
}

/** A Dataset file that a run read. */
export interface DataRead {
  /** `ds-…`; empty when the Dataset has none. */
  dataset: string
  /** In the Workspace. */
  file: string
  hash: string
}

/**
 * An Analysis as its runs left it. All but `run` tells of the last run that
 * succeeded.
 */
export interface AnalysisRecord {
  /** `an-…`; empty before the first run. */
  id: string
  folder: string
  /** The folder's own. */
  name: string
  /** The script's hash; null until a run succeeds. */
  script: string | null
  data: DataRead[]
  run: LastRun | null
  /** The report brand its charts were drawn in; null when it has none. */
  brand: { id: string; look: string } | null
  outputs: QuantResult[]
  /** Why the outputs are out of date. */
  stale: string[]
}

export interface RunOutcome {
  analysis: AnalysisRecord
  ok: boolean
  error?: string
  /** Ids of outputs that are new. */
  added: string[]
  /** Outputs that the script no longer saves. */
  removed: QuantResult[]
  /** What R printed. */
  console: string
}
