/*
 * Turns a section's Markdown into slide pieces, in the order of its blocks. List items come one by
 * one and are collected until another kind of block, another kind of list or the end closes the
 * list; every other block becomes a piece of its own, or none. The pieces measure themselves with
 * estimated line counts, and `draw` uses the same widths and sizes as `height`, as the room on the
 * slide is shared out by those heights.
 */
import type { InlineRun } from '../../../records/model/inline-runs'
import { sectionLinked } from '../../model/headings'
import { READING_W } from '../../model/slide-geometry'
import { readableColumns, tableHeight } from '../../model/table-columns'
import { lineHeight, wrappedLines } from '../../model/text-estimates'
import { INK, LINE, MONO, PAPER } from '../office-look'
import { withoutLoneWord } from '../office-text'
import { type SectionBlock, sectionBlocks } from '../section-blocks'
import { boldShare, styledRuns, textOfRuns } from './markdown-text'
import type { SlidePiece, TableCell } from './slide-canvas'
import { lightGround, type SlideLook } from './slide-look'
import { HEADING_PT, headingStyle, textHeight, textPiece } from './text-pieces'

/** `top`: see `sectionBlocks`. */
export function markdownPieces(
  markdown: string,
  look: SlideLook,
  top: number | null,
): SlidePiece[] {
  const pieces: SlidePiece[] = []
  let items: ItemBlock[] = []
  // Closes the list collected so far; does nothing if there is none. Only if every item leads to a
  // section does it become a summary; one plain item makes it an ordinary list.
  const endList = () => {
    const leads = items.every(({ runs }) => sectionLinked(runs))
    if (items.length > 0) pieces.push(leads ? summaryPiece(items, look) : listPiece(items, look))
    items = []
  }
  for (const block of sectionBlocks(markdown, top)) {
    if (block.kind === 'item') {
      // Steps below points are a list of their own.
      if (block.depth === 0 && items[0] && items[0].ordered !== block.ordered) endList()
      items.push(block)
      continue
    }
    endList()
    const piece = blockPiece(block, look)
    if (piece) pieces.push(piece)
  }
  // A list at the very end has no block after it to close it.
  endList()
  return pieces
}

type ItemBlock = Extract<SectionBlock, { kind: 'item' }>

const SMALL_HEADING_PT = 19

/**
 * Running text stops at a width that is comfortable to read; a narrow column is used in full.
 */
const measure = ({ narrow, w }: SlideLook): number => (narrow ? w : Math.min(w, READING_W))

function blockPiece(
  block: Exclude<SectionBlock, { kind: 'item' }>,
  look: SlideLook,
): SlidePiece | null {
  const { size, body, ink } = look
  switch (block.kind) {
    case 'heading': {
      const pt = HEADING_PT[block.level] ?? SMALL_HEADING_PT
      const after = block.level === 2 ? 0.05 : 0
      return textPiece(withoutLoneWord(block.runs), { style: headingStyle(look, pt), look, after })
    }
    case 'paragraph':
      return textPiece(block.runs, {
        style: { pt: size, font: body, color: ink },
        look,
        width: measure(look),
      })
    case 'quote':
      return asidePiece(block.runs, look)
    case 'code':
      return codePiece(block.runs.map(({ text }) => text).join(''), look)
    case 'table':
      return tablePiece(block.rows, look)
    case 'rule':
      // Nothing is drawn for it, but it has already closed the list before it.
      return null
  }
}

/** A mean letter's width in a font whose letters are all as wide, to other fonts'. */
const MONO_WIDTH = 0.6 / 0.53

/** Its line breaks are meant. */
const codePiece = (code: string, look: SlideLook): SlidePiece => {
  const pt = 0.85 * look.size
  // Only the wrapping is estimated with the wider letters, not the line height: at a `look.size`
  // of 20 the type is 17 points, and lines wrap as if it were about 19.2.
  const height = (scale: number) =>
    wrappedLines(code, pt * scale * MONO_WIDTH, look.w) * lineHeight(pt * scale)
  return {
    height,
    draw: (slide, y, scale) =>
      slide.text(
        { x: look.x, y, w: look.w, h: height(scale) },
        code.split('\n').map((line) => ({
          // An empty line has its height too.
          runs: [{ text: line || ' ', pt: pt * scale, font: MONO, color: look.ink }],
        })),
        { fromRight: false },
      ),
  }
}

const MOST_DEPTH = 3

function listPiece(items: readonly ItemBlock[], look: SlideLook): SlidePiece {
  const w = measure(look)
  const { size, body, ink } = look
  // Deeper items are drawn at the third level: one at depth 5 has w - 0.3 - 0.9 for its text.
  const depthOf = ({ depth }: ItemBlock) => Math.min(MOST_DEPTH, depth)
  const height = (scale: number) =>
    items.reduce((sum, item) => {
      const room = w - 0.3 - 0.3 * depthOf(item)
      const bold = boldShare(item.runs)
      // The 0.08 allows for the 6 points that `draw` puts before every item but the first.
      return sum + textHeight(textOfRuns(item.runs), size * scale, room, { bold }) + 0.08 * scale
    }, 0)
  return {
    height,
    // `below` is extra room that the caller can give the text box; it doesn't count in `height`.
    draw: (slide, y, scale, below = 0) =>
      slide.text(
        { x: look.x, y, w, h: height(scale) + below },
        items.map((item, index) => {
          // Within a mixed list, an item that leads to a section is bold and has no bullet.
          const leads = sectionLinked(item.runs)
          const style = { pt: size * scale, font: body, color: ink, bold: leads }
          const indent = (item.ordered ? 24 : 18) * scale
          const bullet = { numbered: item.ordered, indent, level: depthOf(item) }
          return {
            runs: styledRuns(item.runs, style, look, scale),
            ...(index > 0 && { before: 6 * scale }),
            ...(!leads && { bullet }),
          }
        }),
      ),
  }
}

/** Each row leads to the section that says more. */
function summaryPiece(items: readonly ItemBlock[], look: SlideLook): SlidePiece {
  // A table of one column. The padding is counted twice a row, above and below the text, and has
  // to match the table's `margin`.
  const w = measure(look)
  const pad = 0.1
  return {
    height: (scale) =>
      items.reduce(
        (sum, { runs }) =>
          sum +
          textHeight(textOfRuns(runs), look.size * scale, w, { bold: true }) +
          2 * pad * scale,
        0,
      ),
    draw(slide, y, scale) {
      const pt = look.size * scale
      const style = { pt, font: look.body, color: look.ink, bold: true }
      slide.table(
        { x: look.x, y, widths: [w], line: look.line, sides: false, pt, margin: [pad * scale, 0] },
        items.map(({ runs }) => [{ runs: styledRuns(runs, style, look, scale) }]),
      )
    },
  }
}

function asidePiece(runs: readonly InlineRun[], look: SlideLook): SlidePiece {
  const w = measure(look)
  const text = textOfRuns(runs)
  // The 0.25 is the space that the line at the left and its gap take; the text box is narrowed by
  // the same amount.
  const height = (scale: number) => textHeight(text, look.size * scale, w - 0.25)
  return {
    height,
    draw(slide, y, scale) {
      const { x, size, body: font, muted: color, line } = look
      const h = height(scale)
      slide.rectangle({ x, y, w: 0.035, h }, line)
      const style = { pt: size * scale, font, color, italic: true }
      slide.text({ x: x + 0.25, y, w: w - 0.25, h }, [
        { runs: styledRuns(runs, style, look, scale) },
      ])
    },
  }
}

function tablePiece(rows: readonly InlineRun[][][], look: SlideLook): SlidePiece {
  const texts = rows.map((row) => row.map(textOfRuns))
  // The sizes to choose from start with the look's own and go down to 8. Tables may use the full
  // width, not just the reading width.
  const { pt, shares } = readableColumns(texts, look.w, [look.tableSize, 11, 10, 9, 8])
  // Fixed for all scales: shrinking a slide makes the type smaller but not the columns. Shares of
  // 0.25 and 0.75 on a width of 12 give 3 and 9.
  const widths = shares.map((share) => share * look.w)
  return {
    height: (scale) => tableHeight(texts, pt * scale, widths),
    draw(slide, y, scale) {
      const style = { pt: pt * scale, font: look.body, color: INK }
      // Goes by the columns, not by the row's own cells, so that a row with too few is filled up
      // with empty ones.
      const cells = rows.map((row, index) =>
        widths.map((_, column): TableCell => {
          const bold = index === 0
          const runs = styledRuns(row[column] ?? [], { ...style, bold }, lightGround(look), scale)
          // The first row is the header, on a fill of its own; the others take the slide's ground,
          // or no fill if it has none.
          const fill = bold ? PAPER : look.ground
          return { runs, ...(fill && { fill }) }
        }),
      )
      slide.table({ x: look.x, y, widths, line: LINE, pt: pt * scale, margin: [0.05, 0.08] }, cells)
    },
  }
}
