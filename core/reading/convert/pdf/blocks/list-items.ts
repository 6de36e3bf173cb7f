import type { PrintedLine } from '../printed-lines'
import { gapBelow } from './line-spacing'
import { endsEarly } from './paragraph-indent'
import { BEGINS_WITH_BULLET, type PdfBlock } from './pdf-block'
import type { Setting } from './text-setting'

const LONG_DASH = /^—(?= ?\p{Ll})/u
const SMALL = /^\p{Ll}/u
const BEGINNING = /^[^\p{L}]*\p{Lu}/u
const UNCASED = /^[^\p{L}]*\p{Lo}/u

/** Of the text's size: a list stands further in, and what belongs to an item begins below its words. */
const FURTHER = 0.8
const SAME = 0.5
const FURTHEST = 4

/**
 * In French, the items of a list begin with long dashes, further in than the text or than their other lines. So does
 * what people say, but with a capital.
 */
export function withDashLists(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const dashed = lines.filter(({ text }) => LONG_DASH.test(text))
  if (dashed.length === 0) return lines
  const hanging = new Set(
    lines.filter((line, at) => {
      const next = lines[at + 1]
      return next?.page === line.page && next.y < line.y && next.x - line.x > FURTHER * line.size
    }),
  )
  const isFurther = (line: PrintedLine) => line.x - line.left! > FURTHER * line.size
  const isItem = (line: PrintedLine) =>
    hanging.has(line) ||
    dashed.some((other) => {
      // Also in the next column.
      const isAlike = Math.abs(other.x - other.left! - line.x + line.left!) < 1
      return other !== line && isAlike && (isFurther(other) || hanging.has(other))
    })
  return lines.map((line) =>
    dashed.includes(line) && isItem(line)
      ? { ...line, text: line.text.replace(LONG_DASH, '–') }
      : line,
  )
}

/** Its number, or the place of its letter in the alphabet. */
function numberOf({ text }: PrintedLine): number {
  const [label = ''] = /^(?:\d{1,3}|[a-z])(?=[.)] )/.exec(text) ?? []
  return /^[a-z]/.test(label) ? label.charCodeAt(0) - 96 : Number(label)
}

/** Lines with a number that counts items: "9. Tag" may begin any line of a German text, but no "8." stands above it. */
function numberedItems(lines: readonly PrintedLine[]): ReadonlySet<PrintedLine> {
  const items = new Set<PrintedLine>()
  const numbered = lines.filter((line) => numberOf(line) > 0)
  const isNext = (one: PrintedLine, other: PrintedLine) =>
    numberOf(other) === numberOf(one) + 1 &&
    Math.abs(one.x - one.left! - other.x + other.left!) < SAME * one.size
  for (const [at, line] of numbered.slice(1).entries()) {
    const above = numbered[at]!
    if ((items.has(above) || numberOf(above) === 1) && isNext(above, line))
      items.add(above).add(line)
  }
  return items
}

/** How the items of a text's lists are set. */
export interface ItemSetting {
  numbered: ReadonlySet<PrintedLine>
  /** How much further in their lines stand than their number or bullet, of their size; null where none shows it. */
  indent: number | null
}

export function itemSetting(lines: readonly PrintedLine[]): ItemSetting {
  const numbered = numberedItems(lines)
  const isItem = (line: PrintedLine) => numbered.has(line) || BEGINS_WITH_BULLET.test(line.text)
  const indents = lines.flatMap((line, at) => {
    const above = lines[at - 1]
    if (!above || !isItem(above) || !SMALL.test(line.text) || above.page !== line.page) return []
    const indent = (line.x - above.x) / line.size
    const isBelow = gapBelow(above, line) > 0 && gapBelow(above, line) < 2
    return isBelow && indent > -FURTHEST && indent < FURTHEST ? indent : []
  })
  return { numbered, indent: indents.sort((a, b) => a - b)[Math.floor(indents.length / 2)] ?? null }
}

/** Whether a line stands where the text's paragraphs begin, though its first word had room in the item above it. */
function beginsParagraphBelow(
  item: PrintedLine,
  above: PrintedLine,
  line: PrintedLine,
  { indent }: Pick<Setting, 'indent'>,
): boolean {
  if (above.page !== line.page || above.y < line.y || !endsEarly(above, line)) return false
  const further = (line.x - line.left!) / line.size
  return indent > 0 && Math.abs(further - indent) < SAME / 2 && item.x < line.x
}

/** In letters: shorter lines below a question may be its answers. */
const TEXT = 40

/** Whether a text below an item, or in the next column, begins elsewhere than the item's other lines would. */
export function leavesItem(
  { bullet, lines }: PdfBlock,
  line: PrintedLine,
  next: PrintedLine | undefined,
  { items: { numbered, indent }, ...paragraphs }: Pick<Setting, 'items' | 'indent'>,
): boolean {
  const item = bullet ?? lines.findLast((each) => numbered.has(each))
  if (!item || line.isInCell) return false
  if (UNCASED.test(line.text)) return beginsParagraphBelow(item, lines.at(-1)!, line, paragraphs)
  if (!BEGINNING.test(line.text)) return false
  if (line.text.length <= TEXT && !SMALL.test(next?.text ?? '')) return false
  const isBelow = item.page === line.page && item.y > line.y
  const moved = isBelow ? 0 : item.left! - line.left!
  const away = (line.x + moved - item.x) / line.size
  if (away < -SAME) return true
  if (indent === null) {
    const further = (line.x - line.left!) / line.size
    return away > FURTHER && Math.abs(further - paragraphs.indent) < SAME / 2
  }
  return isBelow ? Math.abs(away - indent) > SAME : away - indent < -SAME
}
