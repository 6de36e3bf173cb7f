/** `12  I: words`, `012 I: words`, `(12) I: words`, `[12] I: words`, `12. I: words` */
const NUMBERED = /^[[(]?(\d{1,5})[\])]?[.)]?\s+(?=\S)/

/** Of lines, or of paragraphs where answers have several. */
const SHARE = 1 / 4
const FEWEST = 4
/** Lines of words that begin with a number, between two that are counted. */
const MOST_BETWEEN = 5

interface Numbered {
  number: number
  /** Of its line, from 0, also without counting empty ones. */
  index: number
  place: number
}

type Follows = (next: Numbered, one: Numbered) => boolean
const COUNTS: { step: number; follows: Follows }[] = [
  { step: 1, follows: (next, one) => next.number === one.number + 1 },
  {
    step: 5,
    follows: (next, one) =>
      next.number === one.number + 5 &&
      (next.place === one.place + 5 || next.index === one.index + 5),
  },
]

/** Lines without the numbers that programs put before each line, paragraph or turn, or every fifth line. */
export function withoutLineNumbers(lines: readonly string[]): readonly string[] {
  let filled = 0
  const found = lines.flatMap((line, index): Numbered[] => {
    const number = NUMBERED.exec(line)?.[1]
    if (line) filled++
    return number ? [{ number: Number(number), index, place: filled }] : []
  })
  for (const { step, follows } of COUNTS) {
    const own = found.filter((each, at) => {
      const above = found.slice(Math.max(0, at - MOST_BETWEEN), at)
      const below = found.slice(at + 1, at + 1 + MOST_BETWEEN)
      return above.some((one) => follows(each, one)) || below.some((next) => follows(next, each))
    })
    // "1 Ana" and "2 Bo" are people, and take turns.
    const inOrder = own.filter((each, at) => at > 0 && follows(each, own[at - 1]!)).length
    const areCounted = own.length >= FEWEST && inOrder * 4 >= own.length * 3 - 3
    if (!areCounted || own.length * step < filled * SHARE) continue
    const numbered = new Set(own.map(({ index }) => index))
    return lines.map((line, index) => (numbered.has(index) ? line.replace(NUMBERED, '') : line))
  }
  return lines
}
