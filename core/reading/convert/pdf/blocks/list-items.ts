import { gapBelow } from '../line-spacing'
import type { PrintedLine } from '../printed-lines'
import { endsEarly } from '../tight-paragraphs'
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
 * In French, the items of a list begin with long dashes, further in than the text. So does what people say, but with a
 * capital.
 */
export function withDashLists(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const isDashed = (line: PrintedLine | undefined) =>
    line !== undefined && LONG_DASH.test(line.text) && line.x - line.left! > FURTHER * line.size
  if (!lines.some(isDashed)) return lines
  const places = new Map<number, number>()
  const placeOf = ({ x, left }: PrintedLine) => Math.round(x - left!)
  for (const line of lines)
    if (isDashed(line)) places.set(placeOf(line), (places.get(placeOf(line)) ?? 0) + 1)
  return lines.map((line) =>
    isDashed(line) && places.get(placeOf(line))! > 1
      ? { ...line, text: line.text.replace(LONG_DASH, '–') }
      : line,
  )
}

const numberOf = ({ text }: PrintedLine): number => Number(/^\d{1,3}(?=[.)] )/.exec(text)?.[0])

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
  if (indent === null) {
    const further = (line.x - line.left!) / line.size
    return away < -FURTHER || (away > FURTHER && Math.abs(further - paragraphs.indent) < SAME / 2)
  }
  if (indent < FURTHER) return false
  return isBelow ? Math.abs(away - indent) > SAME : away - indent < -SAME
}
