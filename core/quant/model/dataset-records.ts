import type { StudyName } from '../../records/model/records'

/** The folder of a Study's Datasets, and the files of each. */
export const DATASET_AREA = 'surveys'
export const DATASET_FILE = 'dataset.yaml'
export const SCHEMA_FILE = 'schema.yaml'
export const DATA_FILE = 'data.csv'

/** The first column of `data.csv`. */
export const RESPONDENT_COLUMN = 'respondent'

export const DATASET_ID = /^ds-[0-9a-z]{10}$/
export const VARIABLE_ID = /^var-[0-9a-z]{10}$/
export const RESPONDENT_ID = /^R\d{4,}$/

export const VARIABLE_TYPES = [
  'single',
  'multiple',
  'ordinal',
  'numeric',
  'date',
  'text',
  'id',
  'metadata',
] as const
export type VariableType = (typeof VARIABLE_TYPES)[number]

export const LEVELS = ['nominal', 'ordinal', 'scale'] as const
export type Level = (typeof LEVELS)[number]

const LEVEL_OF: Partial<Record<VariableType, Level>> = {
  single: 'nominal',
  multiple: 'nominal',
  ordinal: 'ordinal',
  numeric: 'scale',
  date: 'scale',
}

/** What can be calculated with a type's answers; null for those that are only read. */
export const levelOf = (type: VariableType): Level | null => LEVEL_OF[type] ?? null

/** What stands before a number's decimals; the other one parts its thousands. */
export const DECIMAL_SIGNS = ['.', ','] as const
export type DecimalSign = (typeof DECIMAL_SIGNS)[number]

/** What stands first in `3/11/2026`. */
export const DATE_ORDERS = ['day first', 'month first'] as const
export type DateOrder = (typeof DATE_ORDERS)[number]

export interface DatasetVariable {
  /** `var-…` */
  id: string
  /** Its column in `data.csv`; null for personal data, which has none. */
  name: string | null
  /** As it was asked. */
  question: string
  type: VariableType
  level: Level | null
  /** The answer options in their order. */
  values?: readonly string[]
  /** What its numbers stand for, as an SPSS file says: those of its answers or of its ends. */
  labels?: Readonly<Record<string, string>>
  /** Codes among the answers that stand for a missing one. */
  missing?: string[]
  /** Between the options in one cell. */
  separator?: string
  /** In numbers. Datasets of earlier versions lack it, and their numbers tell by themselves. */
  decimal?: DecimalSign
  /** What stands beside its numbers, as `kr` or `,-`, in the order in which it is taken away. */
  units?: readonly string[]
  /** In dates. Where it is absent, they tell by themselves, or the day stands first. */
  dates?: DateOrder
  /** Personal data, kept outside the Workspace. */
  pii: boolean
}

export interface DatasetRecord {
  /** `ds-…`; empty when its file has none. */
  id: string
  name: string
  folder: string
  study: StudyName
  /** Name of the imported file. */
  original: string | null
  /** ISO time. */
  imported: string | null
  respondents: number
  variables: DatasetVariable[]
  /** The imported file is kept outside the Workspace. */
  rawKept: boolean
}

export interface StudyDatasets {
  study: StudyName
  datasets: DatasetRecord[]
}
