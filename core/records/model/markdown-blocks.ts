import { InlineReader, type InlineRun } from './inline-runs'

interface Span {
  /** Of its first line, in UTF-16 code units. */
  start: number
  /** Of its last line, without the line break. */
  end: number
}

interface TextBlock extends Span {
  runs: InlineRun[]
}

export type MarkdownBlock =
  | ({ kind: 'heading'; level: number } & TextBlock)
  | ({ kind: 'paragraph' } & TextBlock)
  | ({ kind: 'item'; ordered: boolean; depth: number } & TextBlock)
  | ({ kind: 'quote' } & TextBlock)
  | ({ kind: 'code' } & TextBlock)
  | ({ kind: 'rule' } & Span)
  | ({ kind: 'table'; rows: InlineRun[][][] } & Span)

/** All of a block's text in order, a table's cells row by row. */
export const blockRuns = (block: MarkdownBlock): InlineRun[] =>
  block.kind === 'rule' ? [] : block.kind === 'table' ? block.rows.flat(2) : block.runs

/** Where a block's own text begins and ends; undefined when it has none. */
export const runRange = (block: MarkdownBlock): Span | undefined => rangeOfRuns(blockRuns(block))

/** What a Note can be taken on without a quote: in a table each row, as a transcript's has who said what there. */
export function paragraphsOf(block: MarkdownBlock): Span[] {
  const texts = block.kind === 'table' ? block.rows.map((row) => row.flat()) : [blockRuns(block)]
  return texts.flatMap((runs) => rangeOfRuns(runs) ?? [])
}

export function rangeOfRuns(runs: readonly InlineRun[]): Span | undefined {
  const [first] = runs
  const last = runs.at(-1)
  return first && last && { start: first.start, end: last.start + last.text.length }
}

const FENCE = /^\s{0,3}(```|~~~)/
const HEADING = /^(#{1,6})[ \t]+/
const RULE = /^\s{0,3}([-*_])(?:[ \t]*\1){2,}[ \t]*$/
const ITEM = /^([ \t]*)([-*+]|\d{1,9}[.)])[ \t]+/
const ITEM_GOES_ON = /^[ \t]+\S/
const QUOTE = /^\s{0,3}>[ \t]?/
const TABLE_ROW = /^\s*\|/
/** For a trimmed line. */
const TABLE_RULE = /^\|?\s*:?-{2,}:?\s*(?:\|\s*:?-{2,}:?\s*)*\|?$/
const VISIBLE = /\S/

/** Most lines are text: one look tells. */
const MAY_START_BLOCK = /^\s*[`~#*_+\-\d>|]/

const startsBlock = (line: string): boolean =>
  MAY_START_BLOCK.test(line) &&
  (FENCE.test(line) ||
    HEADING.test(line) ||
    RULE.test(line) ||
    ITEM.test(line) ||
    QUOTE.test(line) ||
    TABLE_ROW.test(line))

interface Line extends Span {
  text: string
}

/** Walks a text line by line; a carriage return before the line break belongs to no line. */
class Lines {
  /** The line that is next, or null at the end. */
  next: Line | null

  constructor(private readonly md: string) {
    this.next = this.lineAt(0)
  }

  take(): Line {
    const line = this.next!
    const lineBreak = this.md.indexOf('\n', line.end)
    this.next = lineBreak < 0 ? null : this.lineAt(lineBreak + 1)
    return line
  }

  /** Takes the lines that pass; gives the last one taken, or `first`. */
  takeWhile(first: Line, passes: (text: string) => boolean, each?: (line: Line) => void): Line {
    let last = first
    while (this.next && passes(this.next.text)) {
      last = this.take()
      each?.(last)
    }
    return last
  }

  private lineAt(start: number): Line {
    const lineBreak = this.md.indexOf('\n', start)
    let end = lineBreak < 0 ? this.md.length : lineBreak
    if (end > start && this.md[end - 1] === '\r') end--
    return { start, end, text: this.md.slice(start, end) }
  }
}

/**
 * A Markdown text as a flat list of blocks that know where they stand in it.
 * Stored anchors of Notes depend on these offsets.
 */
export function parseMarkdown(md: string): MarkdownBlock[] {
  const lines = new Lines(md)
  const inline = new InlineReader(md)
  const blocks: MarkdownBlock[] = []
  while (lines.next) {
    const line = lines.take()
    if (VISIBLE.test(line.text)) blocks.push(blockAt(line, lines, inline, md))
  }
  return blocks
}

function blockAt(line: Line, lines: Lines, inline: InlineReader, md: string): MarkdownBlock {
  const { start, text } = line
  if (!MAY_START_BLOCK.test(text)) return paragraph(line, lines, inline)

  const fence = FENCE.exec(text)?.[1]
  if (fence) return codeBlock(line, fence, lines, md)

  const heading = HEADING.exec(text)
  if (heading) {
    const from = heading[0].length
    const runs = inline.runs(start + from, start + headingEnd(text, from))
    return { kind: 'heading', level: heading[1]!.length, start, end: line.end, runs }
  }

  if (RULE.test(text)) return { kind: 'rule', start, end: line.end }

  const item = ITEM.exec(text)
  if (item) {
    const [marker, indent, sign] = item
    const { end } = lines.takeWhile(line, (next) => ITEM_GOES_ON.test(next) && !ITEM.test(next))
    return {
      kind: 'item',
      ordered: sign!.length > 1,
      depth: Math.floor(indent!.replaceAll('\t', '  ').length / 2),
      start,
      end,
      runs: inline.runs(start + marker.length, end),
    }
  }

  if (QUOTE.test(text)) {
    const runs: InlineRun[] = []
    const add = (each: Line) => {
      if (each !== line) runs.push({ text: '\n', start: each.start - 1 })
      inline.runs(each.start + QUOTE.exec(each.text)![0].length, each.end, runs)
    }
    add(line)
    const { end } = lines.takeWhile(line, (next) => QUOTE.test(next), add)
    return { kind: 'quote', start, end, runs }
  }

  if (TABLE_ROW.test(text)) {
    const rows: InlineRun[][][] = []
    const add = (each: Line) => {
      if (!TABLE_RULE.test(each.text.trim())) rows.push(cellsOf(each, inline))
    }
    add(line)
    const { end } = lines.takeWhile(line, (next) => TABLE_ROW.test(next), add)
    return { kind: 'table', start, end, rows }
  }

  return paragraph(line, lines, inline)
}

function paragraph(line: Line, lines: Lines, inline: InlineReader): MarkdownBlock {
  const { end } = lines.takeWhile(line, (next) => VISIBLE.test(next) && !startsBlock(next))
  const runs = inline.runs(line.start + line.text.search(VISIBLE), end)
  return { kind: 'paragraph', start: line.start, end, runs }
}

/** Without spaces at the end, and without closing hashes that stand apart: `## Title ##`. */
function headingEnd(text: string, from: number): number {
  const before = (signs: string, end: number) => {
    while (end > from && signs.includes(text[end - 1]!)) end--
    return end
  }
  const end = before(' \t', text.length)
  const hashes = before('#', end)
  const words = before(' \t', hashes)
  return words < hashes ? words : end
}

function codeBlock(opening: Line, fence: string, lines: Lines, md: string): MarkdownBlock {
  const from = lines.next?.start ?? opening.end
  const last = lines.takeWhile(opening, (text) => !text.trimStart().startsWith(fence))
  const runs: InlineRun[] =
    last !== opening ? [{ text: md.slice(from, last.end), start: from, code: true }] : []
  const { end } = lines.next ? lines.take() : last
  return { kind: 'code', start: opening.start, end, runs }
}

/** The cells of a table line, split at each `|` that isn't escaped. */
function cellsOf({ start, text }: Line, inline: InlineReader): InlineRun[][] {
  const cells: InlineRun[][] = []
  let from = text.indexOf('|') + 1
  for (let at = from; at <= text.length; at++) {
    const ends = at === text.length
    if (!ends && (text[at] !== '|' || text[at - 1] === '\\')) continue
    const cell = text.slice(from, at)
    if (!ends || VISIBLE.test(cell)) {
      const lead = cell.length - cell.trimStart().length
      cells.push(
        inline.runs(start + from + lead, start + from + Math.max(lead, cell.trimEnd().length)),
      )
    }
    from = at + 1
  }
  return cells
}
