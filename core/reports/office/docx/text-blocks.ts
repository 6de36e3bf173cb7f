/*
 * Turns markdown into the paragraphs and tables of a Word document. `textBlocks` takes a section's
 * blocks in order, works out from each one's neighbours which list it counts in and whether that
 * list ends, and hands it to `blocksOf`, which picks the form for its kind. `plainBlocks` skips
 * all that and gives at most one paragraph for each block. Both write through the caller's
 * `WordWriter`, which also gives out the list numbers.
 */
import type { Paragraph, Table } from 'docx'
import type { InlineRun } from '../../../records/model/inline-runs'
import { blockRuns, parseMarkdown } from '../../../records/model/markdown-blocks'
import { sectionLinked } from '../../model/headings'
import { LINE, MONO, MUTED, PAPER } from '../office-look'
import { withoutLoneWord } from '../office-text'
import { type SectionBlock, sectionBlocks } from '../section-blocks'
import type { WordStyle } from './word-runs'
import { cellLayout, grid, wordColumns } from './word-tables'
import { line, type ParagraphLayout, type WordWriter } from './word-text'

export type Block = Paragraph | Table

const CODE_FILL = 'F3F0EA'

/** `top` is the section's highest heading level. */
export function textBlocks(markdown: string, top: number | null, word: WordWriter): Block[] {
  let list: number | null = null
  return sectionBlocks(markdown, top).flatMap((block, index, blocks) => {
    // Any other kind of block ends the list, so the next ordered item takes a new number and
    // counts from 1 again. A bullet leaves `list` alone: bullets nested under item 1 don't keep
    // the next item from being 2.
    if (block.kind !== 'item') list = null
    else if (block.ordered) list ??= word.nextList()
    const next = blocks[index + 1]
    // True before another kind of block, at the end of the text, and where top-level items change
    // between numbers and bullets.
    const endsList =
      next?.kind !== 'item' ||
      (block.kind === 'item' &&
        next.depth === 0 &&
        next.ordered !== block.ordered &&
        block.depth === 0)
    const made = blocksOf(block, { list, endsList }, word)
    const endsSummary = block.kind === 'item' && sectionLinked(block.runs) && next?.kind !== 'item'
    return endsSummary ? [...made, word.gap()] : made
  })
}

/** Each of its blocks as a paragraph. */
export const plainBlocks = (
  markdown: string,
  word: WordWriter,
  layout: ParagraphLayout,
  style?: WordStyle,
): Paragraph[] =>
  parseMarkdown(markdown).flatMap((block) => {
    const runs = blockRuns(block)
    if (runs.length === 0) return []
    // Without a `list`, ordered items get a bullet here too.
    const item = block.kind === 'item' ? { level: block.depth } : undefined
    return [word.paragraph(word.markdown(runs, style), { ...layout, item })]
  })

interface Place {
  /** Counts an ordered item's own list. */
  list: number | null
  /** Whether an item is its list's last. */
  endsList: boolean
}

function blocksOf(block: SectionBlock, place: Place, word: WordWriter): Block[] {
  switch (block.kind) {
    case 'heading': {
      const style = block.level === 2 ? 'Heading1' : block.level === 3 ? 'Heading2' : 'Heading3'
      return [word.paragraph(word.markdown(withoutLoneWord(block.runs)), { style })]
    }
    case 'paragraph':
      return [word.paragraph(word.markdown(block.runs))]
    case 'quote':
      return [
        word.paragraph(word.markdown(block.runs, { italic: true, color: MUTED }), {
          side: line(LINE, 12, 8),
          indent: 0.12,
        }),
      ]
    case 'code':
      return codeLines(block.runs, word)
    case 'item':
      return [word.paragraph(...itemOf(block, place, word))]
    case 'table':
      // Word would join two tables that have no paragraph between them.
      return [tableOf(block.rows, word), word.gap()]
    case 'rule':
      return [word.paragraph([], { bottom: line(LINE, 4) })]
  }
}

function codeLines(runs: readonly InlineRun[], word: WordWriter): Paragraph[] {
  // Joined before splitting, as a line of code may run across several runs.
  const lines = runs
    .map(({ text }) => text)
    .join('')
    .replaceAll('\t', '    ')
    .split(/\r?\n/)
  // Only the last line has room below it, so that the fill shows as one block.
  return lines.map((text, index) =>
    word.paragraph([{ text, font: MONO, pt: 9.5 }], {
      fill: CODE_FILL,
      after: index === lines.length - 1 ? 140 : 0,
    }),
  )
}

function itemOf(
  { runs, ordered, depth }: SectionBlock & { kind: 'item' },
  { list, endsList }: Place,
  word: WordWriter,
): Parameters<WordWriter['paragraph']> {
  if (sectionLinked(runs)) {
    // A row of a summary, which leads to the section that says more.
    const rule = line(LINE, 4, 4)
    return [
      word.markdown(runs, { bold: true }),
      { after: 100, top: rule, between: rule, bottom: rule },
    ]
  }
  // Compared with null because the first list's number is 0.
  const item = { level: depth, ...(ordered && list !== null && { list }) }
  return [word.markdown(runs), { after: endsList ? 140 : 60, item }]
}

function tableOf(rows: readonly InlineRun[][][], word: WordWriter): Table {
  const texts = rows.map((row) => row.map((cell) => cell.map(({ text }) => text).join('')))
  const columns = wordColumns(texts, 11)
  const { pt, shares } = columns
  // Cells follow `shares`, not the row: in a table of three columns, a row with two cells gets an
  // empty third.
  return grid(
    rows.map((row, index) =>
      shares.map((_, column) => {
        const style = { pt, ...(index === 0 && { bold: true }) }
        return {
          content: word.paragraph(
            word.markdown(row[column] ?? [], style),
            cellLayout(word, index, rows),
          ),
          ...(index === 0 && { fill: PAPER }),
        }
      }),
    ),
    columns,
    word.look.mirrored,
  )
}
