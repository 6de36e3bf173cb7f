import { isBlank, type Sign } from './drawn-signs'
import { LEAST_ABOVE, MOST_ABOVE, ONE_BLANK } from './late-pieces'
import { NOTE_FIGURE } from './raised-signs'

/** Of a list's item, from either side. */
const LABEL = /^(?:[^\p{L}\p{N}]|\p{N}{1,3}[.)]|[.)]\p{N}{1,3}|\p{L}[.)]|[.)]\p{L})$/u
/** Of the text's size. */
const OVER = 0.2
const ON_LINE = 0.1

/** Whether signs stand in a line: beside one of its words, and over none. */
function standIn(drawn: readonly Sign[], line: readonly Sign[]): boolean {
  // Few lines are as near.
  if (Math.abs(line[0]!.y - drawn[0]!.y) > line[0]!.size) return false
  const signs = drawn.filter((sign) => !isBlank(sign))
  if (signs.length === 0) return false
  const [{ y, size }] = signs as [Sign]
  const words = line.filter((sign) => !isBlank(sign))
  const near = words[0]
  if (!near) return false
  const above = (y - near.y) / near.size
  const isMark = size < 0.9 * near.size && signs.every(({ text }) => NOTE_FIGURE.test(text))
  if (isMark ? above < LEAST_ABOVE || above > MOST_ABOVE : Math.abs(above) > ON_LINE) return false
  const gaps = signs.flatMap((sign) =>
    words.map((word) => Math.max(word.x - sign.end, sign.x - word.end)),
  )
  const least = Math.min(...gaps)
  return least > -OVER * size && least < ONE_BLANK * size
}

/** The same as `withLatePieces`, for texts that are read from the right: a line's signs come into their order later. */
export function withLateSigns(
  lines: readonly Sign[][],
  areApart: (sign: Sign, other: Sign) => boolean,
): Sign[][] {
  const whole: Sign[][] = []
  for (const line of lines) {
    const text = line.map((sign) => sign.text).join('')
    if (LABEL.test(text.trim())) {
      whole.push(line)
      continue
    }
    const rest: Sign[] = []
    const blocks = new Set(line.map(({ block }) => block))
    for (const block of blocks) {
      const signs = line.filter((sign) => sign.block === block)
      const around = whole.find((above) => standIn(signs, above) && !areApart(signs[0]!, above[0]!))
      ;(around ?? rest).push(...signs)
    }
    if (rest.length > 0) whole.push(rest)
  }
  return whole
}
