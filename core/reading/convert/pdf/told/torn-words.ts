import type { PrintedLine } from '../printed-lines'

/** Fewer lines may end in a blank by chance. */
const ENOUGH = 3

/** No other sign is torn off; what begins with a capital is a word of its own, as the name above an address. */
const REST = /^[\p{Ll}\p{Lo}\p{M}\p{N}.,:;!?%)/-]/u
/** Behind a hyphen, the other words of the text tell. */
const HYPHEN = /[-‐\u00ad]$/

const isNext = (above: PrintedLine, line: PrintedLine): boolean =>
  Boolean(above.told) && above.told!.id === line.told?.id

/** Of the text's size: what stands free on both sides of the line between two cells. */
const PADDING = 1.5

/** Up to where the cells have room, as far as the texts below and beside them show. */
function roomOfCells(lines: readonly PrintedLine[]): (line: PrintedLine) => number {
  const starts = new Map<string, number>()
  const ends = new Map<string, number>()
  const columnOf = ({ told, x }: PrintedLine) => `${told!.cell!.row.table} ${Math.round(x)}`
  for (const line of lines) {
    const { id, row } = line.told?.cell ?? {}
    if (!id) continue
    starts.set(id, Math.min(line.x, starts.get(id) ?? line.x))
    const isWide = row!.cells.some((cell) => cell.id === id && cell.columns > 1)
    if (!isWide) ends.set(columnOf(line), Math.max(line.end, ends.get(columnOf(line)) ?? 0))
  }
  return (line) => {
    const { id, row } = line.told!.cell!
    const next = row.cells[row.cells.findIndex((cell) => cell.id === id) + 1]
    const beside = starts.get(next?.id ?? '') ?? 0
    return Math.max(ends.get(columnOf(line)) ?? line.end, beside - PADDING * line.size)
  }
}

/**
 * Office programs tear a word or a figure that is wider than its cell, and draw no blank there, as they do at the ends
 * of all other lines. Gives what makes a paragraph's lines whole again.
 */
export function tornWords(
  all: readonly PrintedLine[],
): (lines: readonly PrintedLine[]) => readonly PrintedLine[] {
  const goOn = all.filter(
    (line, at) => all[at + 1] && isNext(line, all[at + 1]!) && !HYPHEN.test(line.text),
  )
  const drawn = goOn.filter(({ endsInBlank }) => endsInBlank).length
  if (drawn < ENOUGH || drawn < goOn.length / 2) return (lines) => lines
  const roomOf = roomOfCells(all)
  const isTorn = (above: PrintedLine, line: PrintedLine): boolean =>
    above.endsInBlank === false &&
    Boolean(above.told?.cell) &&
    isNext(above, line) &&
    roomOf(above) - above.end < above.size &&
    /^\S+$/.test(above.text) &&
    !HYPHEN.test(above.text) &&
    REST.test(line.text)
  return (lines) => {
    const whole: PrintedLine[] = []
    for (const line of lines) {
      const above = whole.at(-1)
      if (above && isTorn(above, line))
        whole[whole.length - 1] = { ...line, text: above.text + line.text }
      else whole.push(line)
    }
    return whole
  }
}
