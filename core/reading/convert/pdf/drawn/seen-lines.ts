import { ARABIC, FROM_RIGHT, isBlank, isJoiner, isMark, isUntold, type Sign } from './drawn-signs'
import { leads, withVowelsBehind } from './leading-vowels'

/** A line's signs from left to right, each letter with its accents. */
export interface SeenLine {
  signs: Sign[]
  /** Where most of it stands. */
  y: number
  size: number
  isFromRight: boolean
}

export function seenLine(
  line: readonly Sign[],
  isFromLeft: boolean,
  isFromRight: boolean,
): SeenLine | null {
  const written = line.filter((sign) => !isBlank(sign))
  if (written.length === 0) return null
  const size = written.reduce((most, sign) => Math.max(most, sign.size), 0)
  const large = written.filter((sign) => sign.size > 0.9 * size && !isMark(sign))
  const ys = large.map((sign) => sign.y).sort((a, b) => a - b)
  const y = ys[Math.floor(ys.length / 2)] ?? written[0]!.y
  return {
    signs: withVowelsBehind(asSeen(withMarks(line, isFromLeft), isFromRight)),
    y,
    size,
    isFromRight,
  }
}

/** Whether the letters that are read from the right were drawn from the left. */
export function isDrawnFromLeft(signs: readonly Sign[]): boolean {
  const letters = signs.filter((sign) => !isMark(sign))
  let more = 0
  for (const [at, sign] of letters.entries()) {
    const before = letters[at - 1]
    if (before && FROM_RIGHT.test(before.text) && FROM_RIGHT.test(sign.text))
      more += Math.sign(sign.x - before.x)
  }
  return more > 0
}

/** The lower half of two joined letters, which has no room of its own. */
const isDrawnOver = (sign: Sign): boolean =>
  sign.end - sign.x < 0.01 && /^\p{M}+\p{L}/u.test(sign.text)

/** As many signs may widen a word between an accent and its letter. */
const MOST_WIDENING = 50

/** Each letter with its accents: from the right, a line that is drawn from the left has them before it. */
function withMarks(signs: readonly Sign[], isFromLeft: boolean): Sign[] {
  const whole: Sign[] = []
  let waiting = ''
  let start = Number.POSITIVE_INFINITY
  const letters = signs.filter((sign) => !isMark(sign))
  let drawn = 0
  for (const sign of signs) {
    const above = whole.at(-1)
    if (above && isDrawnOver(sign)) {
      above.text += sign.text
      continue
    }
    if (!isMark(sign)) {
      // What widens the word may stand between both.
      const isLetter = !waiting || FROM_RIGHT.test(sign.text)
      // A half blank may take some room.
      const x = Math.min(sign.x, start)
      whole.push(isLetter ? { ...sign, x, text: sign.text + waiting } : { ...sign })
      if (isLetter) [waiting, start] = ['', Number.POSITIVE_INFINITY]
      drawn++
      continue
    }
    const before = whole.at(-1)
    // Or the other half of لا, where the font tells neither.
    if (leads(sign, before) || (before && isUntold(sign) && isUntold(before))) {
      whole.push({ ...sign })
      continue
    }
    const next = letters
      .slice(drawn, drawn + MOST_WIDENING)
      .find(({ text }) => FROM_RIGHT.test(text))
    if (isFromLeft && next && Math.abs(next.x - sign.x) < 2 * sign.size)
      [waiting, start] = [sign.text + waiting, isJoiner(sign) ? sign.x : start]
    else if (before) {
      before.text += sign.text
      before.end = Math.max(before.end, sign.end)
    }
  }
  return whole
}

/**
 * From left to right: letters that lie above each other stay in the order in which they were drawn. So does what is
 * drawn over others, where the line is read from the left.
 */
function asSeen(signs: readonly Sign[], isFromRight: boolean): Sign[] {
  let place = Number.NEGATIVE_INFINITY
  const isOver = (sign: Sign, at: number) => {
    const middle = (sign.x + sign.end) / 2
    return signs
      .slice(Math.max(0, at - MOST_BEFORE), at)
      .some((other) => !isBlank(other) && other.x < middle && other.end > middle)
  }
  /** Where the last sign stands of all that were drawn in one go. */
  let furthest = Number.NEGATIVE_INFINITY
  const placed = signs.map((sign, at) => {
    // The next ones may begin a little before that, when they have another font.
    if (!isFromRight && sign.block !== signs[at - 1]?.block) [place, furthest] = [furthest, sign.x]
    const isNext = sign.x > place - sign.size / 4 && sign.end > place + sign.size / 50
    if (isNext || (!isFromRight && !isBlank(sign) && isOver(sign, at)))
      place = Math.max(place, sign.x)
    else place = sign.x
    furthest = Math.max(furthest, place)
    if (!isFromRight) return { sign, place }
    const letter = letterBelow(sign, signs)
    if (letter) return { sign, place: letter.x + sign.size / 50 }
    const moved = isBlank(sign) ? inFreePlace(sign, signs) : null
    return moved ? { sign: moved, place: moved.x } : { sign, place }
  })
  // What parts the letters of a Persian word may be drawn as a blank that the next one lies over, however narrow.
  const room = ({ sign }: { sign: Sign }) => (isBlank(sign) ? 0 : sign.end - sign.x)
  const isSame = (one: number, other: number) => Math.abs(one - other) < 0.05
  return placed
    .sort((a, b) =>
      isSame(a.place, b.place) ? (isFromRight ? room(a) - room(b) : 0) : a.place - b.place,
    )
    .map(({ sign }) => sign)
}

/**
 * The letter that a quote or bracket is drawn over from where it begins: LibreOffice does so before لا, which it takes
 * from another font. It belongs on the right of that.
 */
const letterBelow = ({ text, x, size }: Sign, signs: readonly Sign[]): Sign | undefined =>
  /^["'“”‘’«»()]$/.test(text)
    ? signs.find((sign) => ARABIC.test(sign.text) && Math.abs(sign.x - x) < size / 40)
    : undefined

/** LibreOffice may draw a blank from where the letter on its left begins, and leave its own place free. */
function inFreePlace(blank: Sign, signs: readonly Sign[]): Sign | null {
  const letter = signs.find(
    (sign) => !isBlank(sign) && Math.abs(sign.x - blank.x) < blank.size / 40,
  )
  if (!letter) return null
  const width = blank.end - blank.x
  const isFree = signs.every(
    ({ x, end }) => end < letter.end + 0.05 || x > letter.end + 0.9 * width,
  )
  return isFree ? { ...blank, x: letter.end, end: letter.end + width } : null
}

/** As many signs before one may lie below it. */
const MOST_BEFORE = 60
