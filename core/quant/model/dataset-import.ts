import type { DecimalSign, VariableType } from './dataset-records'

/** How the numbers of a column are written. */
export interface Decimals {
  sign: DecimalSign
  /** An answer that would be another number with the other sign, where no answer decides. */
  unsure?: string
}

/** What a column of a survey export seems to hold. */
export interface ColumnGuess {
  header: string
  /** As it was asked; the header when the file doesn't say. */
  question: string
  type: VariableType
  /** It holds personal data. */
  pii: boolean
  /** The kind of personal data, such as "Email addresses". */
  piiReason: string | null
  /** Its answers could as well be these: only the researcher knows, and says where it goes. */
  mayHold?: 'names' | 'phones'
  /** What somebody wrote in which such data stands, or may stand, where most answers have none. */
  telling?: string
  /** The first three different answers. */
  samples: string[]
  /** Absent where digits alone make its numbers. */
  decimals?: Decimals
  /**
   * The ready-made scales that its answers fit, each from low to high with the points that nobody
   * chose. Several are a question for the researcher, and so are none. Absent where its answers
   * tell their order by themselves, as numbers do.
   */
  scales?: string[][]
  /** Its different answers, where the researcher is asked; none where they are too many. */
  answers?: string[]
  /** Answers as "Not sure", which say nothing: on a scale or among numbers they count as missing. */
  noPoints?: string[]
  /** How many different answers there are. */
  distinct: number
  /** How many respondents left it blank. */
  empty: number
}

/** A column that the import would keep private, and why. */
export interface PersonalColumn {
  header: string
  reason: string
  /** On a further sheet, which an import doesn't read. */
  isBeyond?: true
}

/** What stands in a table beside the answers: a title, the questions below their codes, sums and means. */
export type AsideKind = 'title' | 'questions' | 'figures' | 'notes'

/** Rows that seem to be no respondent's, and so aren't imported unless the researcher says so. */
export interface AsideRows {
  kind: AsideKind
  /** What they hold, as far as that tells. */
  text: string
}

export interface DatasetPreview {
  /** Absolute path, as it was asked for. */
  file: string
  /** Proposed for the Dataset. */
  name: string
  /** The reader that read the file. */
  adapter: string
  respondents: number
  columns: ColumnGuess[]
  /** Also those that were asked for as answers. */
  asides?: AsideRows[]
  /** Only the first of the sheets that one sees in the workbook is imported. */
  hasFurtherSheets?: boolean
}

/** Where a column goes: into `data.csv`, into the private store, or nowhere. */
export const KEEPS = ['data', 'private', 'skip'] as const
export type Keep = (typeof KEEPS)[number]

export interface ColumnChoice {
  keep: Keep
  type: VariableType
  question: string
  /** Before the decimals of its numbers. */
  decimal?: DecimalSign
  /** The points of its scale from low to high, also those that nobody chose. */
  points?: readonly string[]
  /** Other answers that are no points of it. */
  noPoints?: readonly string[]
}

export interface DatasetImportRequest {
  /** Id or folder. */
  study: string
  /** Absolute path. */
  source: string
  name?: string
  /** By the columns' positions; what is left out goes by the guess, and what may be names is private. */
  columns?: Partial<ColumnChoice>[]
  /** Rows that are answers, though they seem to be none. */
  asAnswers?: readonly AsideKind[]
  /** Keeps a copy of the file in the private store. */
  keepRaw?: boolean
  /** The file lies in the Workspace and leaves its place there. */
  move?: boolean
}
