/*
 * Builds the Word blocks for images and for the outputs of an analysis. outputBlocks frames an
 * output with its title, caption and footnote, and contentOf fills the middle with a table, a
 * large figure or a picture. Tables are cut to the number of columns that Word accepts, and the
 * cut is told in the writer's problems. Pictures are looked up in the visuals, by path for an
 * image and by id for an output, and a missing one leaves just the words around it.
 */
import type { Table } from 'docx'
import { basename } from '../../../base/text'
import { chartAlt } from '../../../quant/model/analysis-records'
import { formatValue } from '../../../quant/model/figure-text'
import { figureLines, outputCaption, outputCells, outputFootnote } from '../../model/part-texts'
import type { ImagePart, OutputPart, ReportTable } from '../../model/report-model'
import { MUTED, PAPER, toneStyle } from '../office-look'
import type { OfficeImage, Visuals } from '../office-media'
import type { Block } from './text-blocks'
import { PICTURE_H, TEXT_W } from './word-page'
import { pageOf } from './word-runs'
import { cellLayout, grid, wordColumns } from './word-tables'
import type { ParagraphLayout, WordWriter } from './word-text'

export function imageBlocks(
  { path, caption }: ImagePart,
  visuals: Visuals,
  word: WordWriter,
): Block[] {
  const image = visuals.get(path)
  // Undefined without a picture, so that the caption below still stands alone; with neither, the
  // result is empty. The picture keeps with the next paragraph only if a caption follows.
  const shown = image && [
    word.picture(
      image,
      { width: TEXT_W, height: 5.4 },
      { name: basename(path), description: caption },
      { keepNext: caption !== '', before: 200, after: 60 },
    ),
  ]
  return [
    ...(shown ?? []),
    ...(caption ? [word.paragraph([{ text: caption, color: MUTED, pt: 9 }], { after: 200 })] : []),
  ]
}

export function outputBlocks(output: OutputPart, visuals: Visuals, word: WordWriter): Block[] {
  const { heading, primary } = word.look
  const caption = outputCaption(output, { slides: false })
  // Undefined for an output without a table. The page is named in the caption's paragraph, so it
  // shows only where there is a caption.
  const appendix = output.table?.appendixSlide
  const footnote = outputFootnote(output)
  const title = { text: output.title, bold: true, font: heading, color: primary }
  // Title and caption keep with what follows, so they aren't parted from the content. Without a
  // footnote a gap closes the output, which also puts a paragraph between its table and the next
  // block.
  return [
    ...(output.repeats
      ? []
      : [word.paragraph([title], { keepNext: true, before: 200, after: caption ? 20 : 80 })]),
    ...(caption
      ? [
          word.paragraph(
            [
              { text: caption, color: MUTED, pt: 9.5 },
              // The cover is slide 1 of the deck that this is made from.
              ...(appendix ? [pageOf(appendix - 1)] : []),
            ],
            { keepNext: true, after: 80 },
          ),
        ]
      : []),
    ...contentOf(output, visuals.get(output.id), word, footnote !== ''),
    footnote
      ? word.paragraph([{ text: footnote, color: MUTED, pt: 8.5 }], {
          before: output.table ? 60 : 0,
          after: 200,
        })
      : word.gap(),
  ]
}

function contentOf(
  output: OutputPart,
  picture: OfficeImage | undefined,
  word: WordWriter,
  keepNext: boolean,
): Block[] {
  // The first that is there wins: a table before a value, a value before a picture.
  const { id, title, value, table, size } = output
  if (table) return [tableOf(table, title, word)]
  if (value) {
    const { heading, tones } = word.look
    const figure = { text: formatValue(value).value, pt: 40, bold: true }
    return [
      word.paragraph([{ ...figure, font: heading, color: tones.accentInk }], {
        keepNext: true,
        after: 60,
      }),
      ...figureLines(output).map((text) =>
        word.paragraph([{ text, pt: 10.5 }], { keepNext: true, after: 40 }),
      ),
    ]
  }
  if (!picture) return []
  // An output's own size can only make the room smaller. A size of 3 by 2 stays as it is if the
  // page has that much, while no size gives the full text width and at most 4.6 of height.
  const room = {
    width: Math.min(TEXT_W, size?.width ?? TEXT_W),
    height: Math.min(PICTURE_H, size?.height ?? 4.6),
  }
  return [
    word.picture(
      picture,
      room,
      { name: id, description: chartAlt(output), title },
      { keepNext, after: 60 },
    ),
  ]
}

/** Word can't open a file with a wider table. */
const MOST_COLUMNS = 63

function tableOf(whole: ReportTable, title: string, word: WordWriter): Table {
  // Cut before anything is worked out from the columns, so that cells, widths and alignment all
  // follow the same set. The message counts the whole table: with 70 columns it says 70 and shows
  // 63.
  const table = { ...whole, columns: whole.columns.slice(0, MOST_COLUMNS) }
  if (whole.columns.length > MOST_COLUMNS)
    word.problems.push(
      `“${title}” has ${whole.columns.length} columns, and Word shows the first ${MOST_COLUMNS}. Save a narrower table for the report.`,
    )
  const { rows, numeric, tones, sig } = outputCells(table)
  // The head is row 0 here, so the first row of data is row 1; placed takes rows in this count.
  const all = [table.columns, ...rows]
  const columns = wordColumns(all, 10)
  const { pt } = columns
  // The sig columns are centred, and that is checked before numeric, so a column that is both is
  // centred too.
  const placed = (row: number, column: number): ParagraphLayout => ({
    ...cellLayout(word, row, all),
    align: sig[column] ? 'center' : numeric[column] ? 'end' : 'start',
  })
  const head = table.columns.map((text, column) => ({
    content: word.paragraph([{ text, pt, bold: true }], placed(0, column)),
    fill: PAPER,
  }))
  // Two counts of rows meet here: tones has no head and is read with at, while placed counts the
  // head and needs at + 1.
  const body = rows.map((row, at) =>
    row.map((text, column) => {
      const toned = toneStyle(word.look.tones, tones[at]?.[column] ?? null, sig[column] ?? false)
      return { content: word.paragraph([{ text, pt, ...toned }], placed(at + 1, column)) }
    }),
  )
  return grid([head, ...body], columns, word.look.mirrored)
}
