import { extensionOf } from '../../base/text'

/** What a Document's `format` may say: how its original was read. */
export const SOURCE_FORMATS = ['md', 'txt', 'docx', 'html', 'pdf', 'csv', 'xlsx'] as const

export type SourceFormat = (typeof SOURCE_FORMATS)[number]

/** Offered by the file picker for Documents. */
export const SOURCE_EXTENSIONS: readonly string[] = [
  'md',
  'markdown',
  'txt',
  'text',
  'docx',
  'html',
  'htm',
  'pdf',
  'csv',
  'tsv',
  'xlsx',
]

export const TABLE_EXTENSIONS: readonly string[] = ['csv', 'tsv', 'xlsx']

export const SPSS_EXTENSIONS: readonly string[] = ['sav', 'zsav']

/** In lower case and without its dot; empty when there is none. */
export const bareExtension = (file: string): string => extensionOf(file).slice(1)

export const isTable = (file: string): boolean => TABLE_EXTENSIONS.includes(bareExtension(file))

/** What can become a Dataset. */
export const isDatasetFile = (file: string): boolean =>
  isTable(file) || SPSS_EXTENSIONS.includes(bareExtension(file))

/** What may hold a table that somebody has to unpack or save anew before it can become a Dataset. */
const AROUND_TABLES: readonly string[] = ['zip', 'xls', 'xlsm', 'xlsb', 'ods', 'numbers']

export const mayHoldTable = (file: string): boolean =>
  isDatasetFile(file) || AROUND_TABLES.includes(bareExtension(file))
