import type { DatasetRecord, DatasetVariable } from './dataset-records'

export interface AnswerCount {
  value: string
  /** What a number stands for. */
  label?: string
  /** Respondents. */
  n: number
  /** The data dictionary doesn't list this option. */
  unlisted?: true
}

export interface NumberSummary {
  min: number
  max: number
  mean: number
  median: number
  /** Answers that are no numbers. */
  other: number
}

/** The earliest and the latest, as they are written. */
export interface DateSummary {
  first: string
  last: string
  /** Answers that are no dates. */
  other: number
}

export interface TextSummary {
  distinct: number
  examples: string[]
}

export interface VariableSummary
  extends Pick<DatasetVariable, 'id' | 'name' | 'question' | 'type' | 'level'> {
  /** It has no column in `data.csv`. */
  private: boolean
  answered: number
  /** Blank cells and missing codes. */
  missing: number
  missingCodes?: AnswerCount[]
  /** For choices and scales. */
  counts?: AnswerCount[]
  numbers?: NumberSummary
  dates?: DateSummary
  /** For what is only read: open answers, ids and metadata. */
  text?: TextSummary
}

export interface DatasetPage {
  dataset: DatasetRecord
  variables: VariableSummary[]
  /** Where `data.csv` and `schema.yaml` disagree. */
  problems: string[]
}
