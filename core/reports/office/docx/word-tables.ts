import {
  BorderStyle,
  type IBorderOptions,
  type Paragraph,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  VerticalAlignTable,
  WidthType,
} from 'docx'
import { readableColumns } from '../../model/table-columns'
import { LINE } from '../office-look'
import { TEXT_W, twips } from './word-page'
import { shade } from './word-runs'
import { line, type ParagraphLayout, type WordWriter } from './word-text'

const NONE: IBorderOptions = { style: BorderStyle.NONE, size: 0, color: 'auto' }
const SIDES = ['top', 'bottom', 'left', 'right'] as const
const INSIDE = ['insideHorizontal', 'insideVertical'] as const

const borders = <Side extends string>(sides: readonly Side[], border: IBorderOptions) =>
  Object.fromEntries(sides.map((side) => [side, border])) as Record<Side, IBorderOptions>

export interface BoxCell {
  /** In inches. */
  width: number
  content: readonly Paragraph[]
  fill: string
  /** In inches. */
  margins: { top: number; bottom: number; sides: number }
  /** The side that the text begins on, and the one it ends on. */
  start?: IBorderOptions
  end?: IBorderOptions
  centred?: boolean
}

/** Cells beside each other that stay on one page. */
export const box = (cells: readonly BoxCell[], mirrored: boolean): Table =>
  new Table({
    width: { size: twips(TEXT_W), type: WidthType.DXA },
    layout: TableLayoutType.FIXED,
    columnWidths: cells.map(({ width }) => twips(width)),
    borders: borders([...SIDES, ...INSIDE], NONE),
    visuallyRightToLeft: mirrored || undefined,
    rows: [
      new TableRow({
        cantSplit: true,
        children: cells.map(
          ({ width, content, fill, margins, start = NONE, end = NONE, centred }) =>
            new TableCell({
              width: { size: twips(width), type: WidthType.DXA },
              children: [...content],
              shading: shade(fill),
              margins: {
                marginUnitType: WidthType.DXA,
                top: twips(margins.top),
                bottom: twips(margins.bottom),
                left: twips(margins.sides),
                right: twips(margins.sides),
              },
              borders: { top: NONE, bottom: NONE, left: start, right: end },
              ...(centred && { verticalAlign: VerticalAlignTable.CENTER }),
            }),
        ),
      }),
    ],
  })

type Columns = ReturnType<typeof readableColumns>

/** Of a table whose type is usually `pt`. */
export const wordColumns = (rows: readonly (readonly string[])[], pt: number): Columns =>
  readableColumns(rows, TEXT_W, [pt, 9, 8, 7, 6.5, 6])

/** With its head: a longer table would leave most of a page empty to stay whole. */
const WHOLE_ROWS = 12

/**
 * How a cell's paragraph stands: on its column's side, whichever way its own words run.
 * A short table stays on one page, and no head stands alone at the foot of one.
 */
export const cellLayout = (
  { look }: WordWriter,
  row: number,
  rows: readonly unknown[],
): ParagraphLayout => ({
  fromRight: look.mirrored,
  after: 0,
  keepNext: row === 0 || (rows.length <= WHOLE_ROWS && row < rows.length - 1),
})

/** Its first row comes again on every page. */
export function grid(
  rows: readonly (readonly { content: Paragraph; fill?: string }[])[],
  { shares }: Columns,
  mirrored: boolean,
): Table {
  const widths = shares.map((share) => twips(TEXT_W * share))
  return new Table({
    width: { size: 100, type: WidthType.PERCENTAGE },
    // Otherwise a long word would push the table off the page.
    layout: TableLayoutType.FIXED,
    columnWidths: widths,
    borders: borders([...SIDES, ...INSIDE], line(LINE, 4, 0)),
    visuallyRightToLeft: mirrored || undefined,
    rows: rows.map(
      (row, index) =>
        new TableRow({
          tableHeader: index === 0,
          cantSplit: true,
          children: row.map(
            ({ content, fill }, column) =>
              new TableCell({
                width: { size: widths[column]!, type: WidthType.DXA },
                children: [content],
                margins: { marginUnitType: WidthType.DXA, left: twips(0.06), right: twips(0.06) },
                ...(fill && { shading: shade(fill) }),
              }),
          ),
        }),
    ),
  })
}
