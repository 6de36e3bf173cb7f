import { withoutMarks } from '../lines/marks'
import { withSaidColons } from '../lines/said-colons'
import { turnOn } from '../lines/turn'

const FEWEST = 4
const MOST = 0.75
const HALF = 0.5
/** What a name with a digit more moves. */
const LEAST = 2
const TAB_WIDTH = 8

/** A line's number stands at its edge, whatever comes behind it. */
const MARGIN = /^\s*(?:[[(]?\d{1,5}[\])]?[.):]?(?=\s))?\s*/

/** In "2. Shopping", a number begins what is said. */
const FURTHER_IN = /\s{2}$|\t$/

function widthOf(margin: string): number {
  let width = 0
  for (const sign of margin) width += sign === '\t' ? TAB_WIDTH - (width % TAB_WIDTH) : 1
  return width
}

/**
 * Those that begin further in than the names do: they go on with the words above, so that "And he said: …"
 * is nobody's turn there.
 *
 *     01  A:  well,
 *     02      I asked him.
 */
export function insetLines(lines: readonly string[]): ReadonlySet<number> {
  const margins = lines.map((line) => MARGIN.exec(line)![0])
  if (margins.filter((margin) => margin.length > LEAST).length < FEWEST) return new Set()
  const widths = margins.map(widthOf)
  const turns = lines.flatMap((line, index) =>
    turnOn(withoutMarks(line.slice(margins[index]!.length)), index) ? [index] : [],
  )
  const ofNames = turns.map((index) => widths[index]!).sort((one, other) => one - other)
  const usual = ofNames[Math.ceil(MOST * ofNames.length) - 1] ?? 0
  const isInset = (index: number) =>
    widths[index]! >= usual + LEAST && FURTHER_IN.test(margins[index]!)
  const inset = [...lines.keys()].filter((index) => lines[index]!.trim() && isInset(index))
  const named = turns.filter(isInset).length
  return new Set(inset.length >= FEWEST && named < HALF * inset.length ? inset : [])
}

export function withInsetSaid(
  lines: readonly string[],
  inset: ReadonlySet<number>,
): readonly string[] {
  return inset.size > 0
    ? lines.map((line, index) => (inset.has(index) ? withSaidColons(line) : line))
    : lines
}
