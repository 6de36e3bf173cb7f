import { withPlainDigits } from '../../../base/digits'
import { withoutMarks } from '../lines/marks'
import { withSaidColons } from '../lines/said-colons'
import { mayBeName, turnOn } from '../lines/turn'
import { asAside } from './asides'

/** `12  I: words`, `(12) I: words`, `[12] I: words`, `12. I: words` */
const NUMBERED = /^\s*([[(]?)(\p{Nd}{1,5})([\])]?[.):]?)\s+(?=\S)/u

const FEWEST = 4
const NEARLY_ALL = 0.9
/** Of lines, or of paragraphs where answers have several. */
const SHARE = 1 / 4
/** Lines that tell who was there, and when, may have no numbers. */
const MOST_ABOVE = 15
/** Some begin anew on each page, which has more lines. */
const SHORTEST_PAGE = 10

interface Numbered {
  index: number
  /** Of its line, without empty ones. */
  place: number
  number: number
  isTurn: boolean
}

interface Counted extends Numbered {
  before: Counted | null
  length: number
  /** Of all up to here: in "3. Ana: words", the number counts turns, not the items of somebody's list. */
  weight: number
}

/** `Ana: words`, or with a tab */
const beginsTurn = (line: string, index: number): boolean => {
  const [name = '', words] = line.split('\t')
  return words ? mayBeName(name) : turnOn(line, index) !== null
}

/** Lines without the numbers that programs put before each line, paragraph or turn, or every fifth line. */
export function withoutLineNumbers(lines: readonly string[]): readonly string[] {
  if (lines.filter((line) => NUMBERED.test(line)).length < FEWEST) return lines
  let place = 0
  const places: number[] = []
  /** By the signs around them: `7. ` may be an item within turn `[7]`. */
  const found = new Map<string, Numbered[]>()
  const turns = new Set<number>()
  for (const [index, line] of lines.entries()) {
    if (line.trim()) place++
    places.push(place)
    const [start = '', open, number, close] = NUMBERED.exec(line) ?? []
    const isTurn = beginsTurn(withoutMarks(line.slice(start.length)).trim(), index)
    if (isTurn) turns.add(index)
    if (!number) continue
    const form = `${open}${close}`
    found.set(form, found.get(form) ?? [])
    found.get(form)!.push({ index, place, number: Number(withPlainDigits(number)), isTurn })
  }
  for (const numbered of found.values())
    for (const step of [1, 5]) {
      const own = countedBy(step, numbered)
      const spoken = own.filter(({ isTurn }) => isTurn).length
      const [first] = own
      const below = place - (first?.place ?? 0) + 1
      const areAll = own.length * step >= below * NEARLY_ALL
      const isWhole =
        own.length >= FEWEST &&
        (first!.place <= MOST_ABOVE || areAll) &&
        own.length * step >= below * SHARE
      const others = [...turns].filter((index) => index >= first!.index).length
      if (!isWhole || (step === 1 && spoken * 2 < others)) continue
      const counted = new Set(own.map(({ index }) => index))
      // Where turns are counted, a line without a number goes on with one.
      const areTurns = step === 1 && spoken >= own.length * NEARLY_ALL
      const rest = (line: string) => (areTurns ? withSaidColons(line) : line)
      return lines.map((line, index) => {
        if (counted.has(index)) return line.replace(NUMBERED, '')
        const isAbove = places[index]! < first!.place - (step === 1 ? 0 : step - 1)
        return areAll && isAbove ? asAside(withoutMarks(line)) : rest(line)
      })
    }
  return lines
}

/** Those that count on, from first to last. */
function countedBy(step: number, found: readonly Numbered[]): Counted[] {
  const ends = new Map<number, Counted>()
  let above = null as Counted | null
  let last = null as Counted | null
  for (const each of found) {
    const { number, place, isTurn } = each
    const next = ends.get(number - step)
    const isNext = next && (step === 1 || place === next.place + step)
    const isPage = number === step && above?.place === place - step && above.length >= SHORTEST_PAGE
    const before: Counted | null = isNext ? next : isPage ? above : null
    const weight = (before?.weight ?? 0) + (isTurn ? 2 : 1)
    above = { ...each, before, weight, length: (before?.length ?? 0) + 1 }
    if (weight > (ends.get(number)?.weight ?? 0)) ends.set(number, above)
    if (weight > (last?.weight ?? 0)) last = above
  }
  const counted: Counted[] = []
  for (; last; last = last.before) counted.unshift(last)
  return counted
}
