import type { PrintedLine } from '../printed-lines'
import { isAsian } from '../words/asian-words'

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

/** In letters: a full stop may stand beyond the edge of other lines. */
const FULL = 2
/** Within a word or an address in small letters, a word in capitals, or a number. */
const WITHIN =
  /(?:\p{Lu}\n[\p{Lu}\p{Ll}]|[\p{Ll}@/]\.?\n[\p{Ll}@/]|\p{L}\n-\p{L}|\p{Nd}[.,:]?\n\p{Nd}|\p{Nd}\n[.,]\p{Nd}|\p{L}\n[.,] )$/u
const FROM_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u

const isWithin = (above: string, line: string): boolean =>
  WITHIN.test(`${above.slice(-2)}\n${line.slice(0, /^[.,-]/.test(line) ? 2 : 1)}`)

/** No address ends there: browsers may tear those that are wider than a line. */
const CUT_ADDRESS = /@(?:[\w-]*\w)?(?:\.\w?)?$/
const WHOLE_DOMAIN = /\.(?:com|org|net|info|edu|gov|example)$/
const DOMAINS = /[\w-]+(?:\.[\w-]+)+/g

/** Also one of whose end the other addresses of the text tell. */
function cutAddresses(all: readonly PrintedLine[]) {
  let domains: ReadonlySet<string> | undefined
  return (above: PrintedLine, line: PrintedLine): boolean => {
    const [, start] = /@([\w.-]+)$/.exec(above.text) ?? []
    const [rest] = /^\w+/.exec(line.text) ?? []
    if (start === undefined || !rest || !isNext(above, line)) return false
    domains ??= new Set(all.flatMap(({ text }) => text.match(DOMAINS) ?? []))
    const isKnown = (domain: string) => domains!.has(domain) || domains!.has(`www.${domain}`)
    const isWhole = WHOLE_DOMAIN.test(start + rest) && !WHOLE_DOMAIN.test(start)
    return CUT_ADDRESS.test(above.text) || isWhole || isKnown(start + rest)
  }
}

/** LibreOffice may hyphen an address behind a point, where none has a hyphen of its own. */
const HYPHENED_ADDRESS = /(?<=(?:www|[@:]\S+)\.) ?-$/

/** In letters: so much further may the next line go, which those of an address do. */
const FURTHER = 0.6
/** Chinese has its full stop beyond the edge, as wide as a letter. */
const WITH_STOP = FURTHER + 1

/** The lines of a quote have an edge of their own; single words below each other may be a list of them. */
const isFull = (above: PrintedLine, line: PrintedLine, lines: readonly PrintedLine[]): boolean => {
  const { text, x, left = x, end, edge = end, size } = above
  if (FROM_RIGHT.test(text) && x - left < FULL * size && x - line.x < FURTHER * size) return true
  const widest = lines.reduce((most, each) => Math.max(most, each.end), 0)
  const own = /\s/.test(text) || isAsian(text) ? Math.min(edge, widest) : edge
  return own - end < FULL * size && line.end - end < (isAsian(text) ? WITH_STOP : FURTHER) * size
}

/** Of a number that a line tears, Hebrew has the comma or point before the rest, which looks like one behind it. */
const restOfNumber = (above: string, line: string): string =>
  /\d$/.test(above) && FROM_RIGHT.test(above) ? line.replace(/^(\d+)([.,])(?=\s)/, '$2$1') : line

/**
 * Office programs tear a word or a figure that is wider than its cell, and draw no blank there, as they do at the ends
 * of all other lines. Gives what makes a paragraph's lines whole again.
 */
export function tornWords(
  all: readonly PrintedLine[],
  program = '',
): (lines: readonly PrintedLine[]) => readonly PrintedLine[] {
  const goOn = all.filter(
    (line, at) => all[at + 1] && isNext(line, all[at + 1]!) && !HYPHEN.test(line.text),
  )
  const drawn = goOn.filter(({ endsInBlank }) => endsInBlank).length
  const areDrawn = drawn >= ENOUGH && drawn >= goOn.length / 2
  const isCutAddress = cutAddresses(all)
  const isLibreOffice = /LibreOffice/.test(program)
  const roomOf = areDrawn || isLibreOffice ? roomOfCells(all) : () => 0
  const isTorn = (above: PrintedLine, line: PrintedLine): boolean =>
    above.endsInBlank === false &&
    Boolean(above.told?.cell) &&
    isNext(above, line) &&
    roomOf(above) - above.end < above.size &&
    /^\S+$/.test(above.text) &&
    !HYPHEN.test(above.text) &&
    REST.test(line.text)
  /** Also in texts: beside Chinese and the like, or Hebrew, it tears any word, and elsewhere what is wider than a line. */
  const isTornAnywhere = (
    above: PrintedLine,
    line: PrintedLine,
    lines: readonly PrintedLine[],
  ): boolean =>
    isNext(above, line) &&
    above.endsInBlank === false &&
    (/^\S+$/.test(above.text) || FROM_RIGHT.test(above.text) || isAsian(above.text)) &&
    isWithin(above.text, line.text) &&
    (above.told?.cell ? roomOf(above) - above.end < FULL * above.size : isFull(above, line, lines))
  return (lines) => {
    const whole: PrintedLine[] = []
    for (const line of lines) {
      const above = whole.at(-1)
      const isRest =
        above &&
        (isCutAddress(above, line) ||
          (isNext(above, line) && HYPHENED_ADDRESS.test(above.text)) ||
          (areDrawn && isTorn(above, line)) ||
          (isLibreOffice && isTornAnywhere(above, line, lines)))
      if (isRest)
        whole[whole.length - 1] = {
          ...line,
          text: above.text.replace(HYPHENED_ADDRESS, '') + restOfNumber(above.text, line.text),
        }
      else whole.push(line)
    }
    return whole
  }
}
