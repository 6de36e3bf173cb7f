import { isJoiner, type Sign } from './drawn-signs'

/** A sign as its font has it, and what the file says that it stands for. */
interface ToldSign {
  drawn: Sign
  text: string
}

/** In signs: of fewer, nobody can tell. */
const ENOUGH = 12
/** In signs: no program has moved them further. */
const FURTHEST = 8
/** Of a line's signs: a font calls some letters by others that look the same, or by those of such a line. */
const MOST = 0.65

/**
 * Where a line of Persian begins behind a letter with a hamza, browsers say of each letter that it stands for one that is
 * drawn a few places further on, and of the last ones that they are the first. What the font calls them tells how far.
 */
export function withShiftedTexts(signs: readonly Sign[]): Sign[] {
  const placed: Sign[] = []
  for (let first = 0, end = 0; first < signs.length; first = end) {
    while (signs[end]?.block === signs[first]!.block) end++
    const line = signs.slice(first, end)
    const others = line.filter(({ text, drawn }) => drawn && drawn[0]!.text !== text)
    const isOther = line.length >= ENOUGH && others.length > line.length / 2
    const told = isOther ? line.flatMap(toldSigns) : []
    const shift = shiftOf(told)
    if (shift === 0) placed.push(...line)
    else
      for (const [at, { drawn }] of told.entries()) {
        const { text } = told.at((at - shift) % told.length)!
        if (text) placed.push({ ...drawn, text, end: isJoiner({ text }) ? drawn.x : drawn.end })
      }
  }
  return placed
}

/** Several signs that stand for as many letters are drawn from the left. */
function toldSigns(sign: Sign): ToldSign[] {
  const { text, drawn = [sign] } = sign
  const letters = Array.from(text).reverse()
  if (letters.length === drawn.length)
    return drawn.map((each, at) => ({ drawn: each, text: letters[at]! }))
  // Nastaliq draws a letter's dots for themselves, and fonts have no names for them.
  return [{ drawn: { ...sign, text: drawn.find(hasName)?.text ?? UNNAMED }, text }]
}

const UNNAMED = '\0'
const hasName = ({ text }: Sign): boolean => text !== UNNAMED

/** By how many signs the texts that a file tells stand too early, or too late where it is negative. */
function shiftOf(told: readonly ToldSign[]): number {
  const named = told.filter(({ drawn }) => hasName(drawn)).length
  if (named < ENOUGH) return 0
  for (let shift = 1; shift <= FURTHEST; shift++)
    for (const way of [shift, -shift]) {
      const same = told.filter(
        ({ drawn }, at) => drawn.text === told.at((at - way) % told.length)!.text,
      )
      if (same.length > MOST * named) return way
    }
  return 0
}
