import { extensionOf } from '../../base/text'
import type { OutputKind, QuantResult } from './analysis-records'

export type OutputFormat = 'png' | 'svg' | 'csv' | 'xlsx'

interface FormatWords {
  /** In menus and messages. */
  name: string
  /** The output's file that it is made from. */
  from: 'png' | 'svg' | 'csv'
  /** In the save dialog. */
  file: string
  /** Below its menu entry. */
  hint: string
}

export const OUTPUT_FORMATS: Readonly<Record<OutputFormat, FormatWords>> = {
  png: {
    name: 'PNG',
    from: 'png',
    file: 'PNG image',
    hint: 'An image for slides and documents',
  },
  svg: {
    name: 'SVG',
    from: 'svg',
    file: 'SVG image',
    hint: 'Sharp at any size, editable in Figma or Illustrator',
  },
  csv: { name: 'CSV', from: 'csv', file: 'CSV', hint: "The table's values, for any tool" },
  xlsx: {
    name: 'Excel',
    from: 'csv',
    file: 'Excel workbook',
    hint: 'One sheet, numbers as numbers',
  },
}

const KIND_FORMATS: Readonly<Record<OutputKind, OutputFormat[]>> = {
  chart: ['png', 'svg'],
  table: ['csv', 'xlsx'],
  value: [],
}

export const isOutputFormat = (format: string): format is OutputFormat =>
  Object.hasOwn(OUTPUT_FORMATS, format)

/** What an output can be saved as, by the files it has. */
export const outputFormats = ({ kind, files }: QuantResult): OutputFormat[] =>
  KIND_FORMATS[kind].filter((format) =>
    files.some((file) => extensionOf(file) === `.${OUTPUT_FORMATS[format].from}`),
  )
