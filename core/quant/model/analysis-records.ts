/** One saved output of an Analysis: a Quant Result. */
export interface AnalysisOutput {
  /** `qr-…`, the same in every run that saves it under its name. */
  id: string
  kind: 'table' | 'chart' | 'value'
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
  hash: string
}

export const OUTCOMES = ['ok', 'failed', 'missing-packages', 'no-r'] as const

export interface AnalysisRecord {
  /** `an-…`; empty before the first run. */
  id: string
  folder: string
  /** The folder's own. */
  name: string
  run: {
    /** ISO time. */
    at: string
    outcome: (typeof OUTCOMES)[number]
    seconds?: number
    error?: string
  } | null
  /** Dataset files that the last successful run read. */
  data: { file: string }[]
  outputs: AnalysisOutput[]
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
  removed: AnalysisOutput[]
  /** What R printed. */
  console: string
}
