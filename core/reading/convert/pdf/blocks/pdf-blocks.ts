import { BULLET_SIGNS } from '../../../../base/bullet-signs'
import { hasLabel } from '../../../questionnaire-lines'
import { NOTE_SIZE } from '../across-pages'
import type { PrintedLine } from '../printed-lines'
import type { ToldPart } from '../told/told-parts'
import { beginsAnew, goesOnAnyway } from '../words/unspaced-lines'
import { endsInHyphen, goesOnWithWord } from '../words/whole-words'
import { isInAddress } from './address-lines'
import { beginsBelowItem, isBelowItems } from './below-items'
import { beginsWithDash, hasDash } from './dash-lines'
import { isNextOfHeading } from './heading-lines'
import { gapBelow } from './line-spacing'
import { leavesItem } from './list-items'
import { endsEarly, isItem } from './paragraph-indent'
import { beginsParagraph, isPageNumber, leaves, standsApart } from './paragraph-lines'
import { isHeading, marksBySize, type PdfBlock } from './pdf-block'
import type { Setting } from './text-setting'
import { beginsTightly } from './tight-paragraphs'

/**
 * But not the first of a scale, "○ ○ ○ ○", or of answers that stand side by side, nor what stands around a page's
 * number.
 */
const BULLET = new RegExp(`^([·${BULLET_SIGNS}])\\s+(?!.* (?![-–])\\1(?: |$)|\\d{1,3} [-–]$)`)

/** Office programs draw the second kind of bullet as a letter; "o preço" is text. */
const ROUND_BULLET = /^o\s+(?=[^\s\p{Ll}])/u

/** The number of a told item whose text follows without a blank: a tab parts them. */
const NARROW_LABEL = /^\(?(?:\d{1,3}(?:\)|\.(?!\d))|[a-z]\))(?=[^\s.)])/

/** Office programs don't raise the number at which a footnote begins, and may draw no blank behind it. */
const NOTE = /^\d{1,3}(?: [\p{L}“"«„(]|[\p{Lo}「『])/u

/** In a table of contents, dots lead to the page's number. */
const LEADER = / ?\.{5,} ?(?=\d{1,4}$)/

/** The headings, paragraphs and items that a text's lines make. */
export function pdfBlocks(lines: readonly PrintedLine[], setting: Setting): readonly PdfBlock[] {
  const text = new OpenBlocks(lines, setting)
  for (const [index, line] of lines.entries())
    if (line.told) text.addTold(line, line.told)
    else text.addSeen(line, index)
  return text.blocks
}

class OpenBlocks {
  readonly blocks: PdfBlock[] = []
  /** The block that further lines may go on. */
  private open: PdfBlock | null = null
  /** Those that the file tells of: they may go on behind the footer of a page. */
  private readonly told = new Map<string, PdfBlock>()
  /** The items of lists that have begun, as the file tells. */
  private readonly items = new Set<string>()

  constructor(
    private readonly lines: readonly PrintedLine[],
    private readonly setting: Setting,
  ) {}

  /** A line of which the file says what it belongs to. */
  addTold(printed: PrintedLine, { id, cell, ...part }: ToldPart): void {
    this.open = null
    const line = { ...printed, text: printed.text.replace(LEADER, ' ') }
    const block = this.told.get(id)
    const above = block?.lines.at(-1)
    const isApart =
      above?.page === line.page &&
      gapBelow(above, line) > this.setting.widestTold &&
      endsEarly(above, line)
    if (block && (cell || !isApart)) block.lines.push(line)
    else this.told.set(id, this.beginTold(line, { id, cell, ...part }))
  }

  private beginTold(printed: PrintedLine, { level, items: [item], cell }: ToldPart): PdfBlock {
    const isFirst = item !== undefined && !this.items.has(item)
    if (isFirst) this.items.add(item)
    if (level > 0) return this.begin(printed, `${'#'.repeat(level)} `)
    if (cell) return this.begin(printed)
    const line = isFirst ? { ...printed, text: printed.text.replace(NARROW_LABEL, '$& ') } : printed
    // Browsers draw no sign for the mark of an item. Hungarian dates begin with the year: "2024. május".
    const hasNone = isFirst && (!hasLabel(line.text) || /^\d{4}\. /.test(line.text))
    const sign = BULLET.exec(line.text) ?? (isFirst ? ROUND_BULLET.exec(line.text) : null)
    const bullet = sign?.[0] ?? (hasNone ? '' : undefined)
    if (bullet !== undefined) return this.beginItem(line, bullet)
    const marks = item ? null : marksBySize(line, this.setting.bodySize)
    // Office programs don't tell of a title that it is one.
    return this.begin(line, marks && line.size > this.setting.toldHeading ? '# ' : (marks ?? ''))
  }

  /** A line that shows by its place and size what it belongs to. */
  addSeen(line: PrintedLine, index: number): void {
    const { text } = line
    const isWithin = /^[–-] /.test(text) && this.goesOnWithDash(index)
    const bullet = isWithin ? undefined : BULLET.exec(text)?.[0]
    const { bodySize, boldHeadings } = this.setting
    const marks = marksBySize(line, bodySize) ?? (boldHeadings.has(line) ? '## ' : null)
    const above = line.follows && this.blockOf(line.follows)
    const next = this.lines[index + 1]
    const followed = above && !leavesItem(above, line, next, this.setting) ? above : null
    if (marks) {
      this.addHeading(line, marks, this.lines[index - 1])
      this.open = null
    } else if (bullet) this.open = this.beginItem(line, bullet)
    else if (followed) {
      this.open = followed
      followed.lines.push(line)
    } else if (this.open && this.goesOn(this.open, line, index)) this.open.lines.push(line)
    else this.open = this.begin(line)
  }

  private begin(line: PrintedLine, marks = '', bullet: PrintedLine | null = null): PdfBlock {
    const block = { marks, lines: [line], bullet }
    this.blocks.push(block)
    return block
  }

  private beginItem(line: PrintedLine, bullet: string): PdfBlock {
    return this.begin({ ...line, text: line.text.slice(bullet.length) }, '- ', line)
  }

  private addHeading(line: PrintedLine, marks: string, previous: PrintedLine | undefined): void {
    const last = this.blocks.at(-1)
    const above = last && isHeading(last) ? last.lines.at(-1)! : null
    if (
      above &&
      (endsInHyphen(above.text) || isNextOfHeading(above, line, this.setting, previous!.edge!))
    )
      last!.lines.push(line)
    else this.begin(line, marks)
  }

  private goesOn(open: PdfBlock, line: PrintedLine, index: number): boolean {
    const [previous, next] = [this.lines[index - 1]!, this.lines[index + 1]]
    const { areJoined, areGapsKnown, indent, items } = this.setting
    // Markdown has no item below a text, but for the first one.
    const isInList = open.lines.some((each) => items.numbered.has(each))
    if (items.numbered.has(line) && !isInList && !/^1[.)]/.test(line.text)) return false
    if (this.isRunning(index) || this.isRunning(index - 1)) return false
    // In the next column, two names beside each other, or what the next one says.
    const isTurn = /:$/.test(line.firstCell?.text ?? '')
    if (previous.y < line.y && line.cell !== undefined && (isTurn || !line.isInCell)) return false
    if (isInAddress(previous, line)) return true
    if (NOTE.test(line.text) && line.size < NOTE_SIZE * previous.size) return false
    const before = this.lines[index - 2]
    // A list above the paragraph may be set more closely.
    const isFirst = open.lines.length === 1 && before && isItem(before) && !isItem(previous)
    if (isBelowItems(this.lines, index)) return false
    if (!isFirst && standsApart(before, previous, line)) return false
    const isApart = beginsParagraph(open, line, previous, this.setting)
    if (isApart && !goesOnAnyway(previous, line, areJoined, areGapsKnown)) return false
    if ((leaves(open, line) || this.isHeader(index)) && !goesOnWithWord(previous.text, line.text))
      return false
    if (leavesItem(open, line, next, this.setting) || isPageNumber(line, previous, next))
      return false
    return open.bullet
      ? !beginsAnew(previous, line) && !beginsBelowItem(open.bullet, previous, line, next, indent)
      : !beginsTightly(open.lines, line, next, indent)
  }

  /** Some programs draw it behind the page's text, or the footer before that. */
  private isHeader(index: number): boolean {
    const [line, next] = [this.lines[index]!, this.lines[index + 1]]
    const { page, y, size } = line
    if (y < this.lines[index - 1]!.y) return false
    if (this.lines[index - 2]?.page !== page) return true
    const gap = next?.page === page ? gapBelow(line, next) : 0
    // The first line of a column has others below it.
    if (gap > 0 && gap <= this.setting.widest) return false
    let at = index - 1
    while (this.lines[at]?.page === page && this.lines[at]!.y < y - size / 2) at--
    return this.lines[at]?.page !== page
  }

  /** Whether a line is a header or footer: further lines of these may stand between it and the page's edge. */
  private isRunning(index: number): boolean {
    const { running } = this.setting
    const { page } = this.lines[index]!
    const reachesEdge = (step: number) => {
      let at = index
      while (this.lines[at]?.page === page && running.has(this.lines[at]!)) at += step
      return this.lines[at]?.page !== page
    }
    return running.has(this.lines[index]!) && (reachesEdge(1) || reachesEdge(-1))
  }

  private blockOf(line: PrintedLine): PdfBlock | undefined {
    return this.blocks.findLast(({ lines, bullet }) => bullet === line || lines.includes(line))
  }

  /** Between a sentence and its dash may stand a page's end, with notes, footer and header. */
  private goesOnWithDash(index: number): boolean {
    const { lines, open } = this
    const { width, running } = this.setting
    const line = lines[index]!
    if (line.follows && !beginsWithDash(this.blockOf(line.follows))) return true
    const previous = lines[index - 1]
    const isBelow = previous?.page === line.page && previous.y > line.y
    if (open && isBelow && hasDash(open, previous, line, width)) return true
    let at = index - 1
    while (at >= 0 && (running.has(lines[at]!) || lines[at]!.size < NOTE_SIZE * line.size)) at--
    const above = lines[at]
    if (!above) return false
    const isNext = above.page === line.page && above.y > line.y
    if (isNext) return open !== null && at === index - 1 && hasDash(open, above, line, width)
    const block = this.blockOf(above)
    const moved = line.left! - above.left!
    const below = { ...line, x: line.x - moved, end: line.end - moved }
    return block !== undefined && !isHeading(block) && hasDash(block, above, below, width)
  }
}
