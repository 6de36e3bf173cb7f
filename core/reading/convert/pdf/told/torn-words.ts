import type { PrintedLine } from '../printed-lines'

/** Fewer lines may end in a blank by chance. */
const ENOUGH = 3

/** No other sign is torn off; what begins with a capital is a word of its own, as the name above an address. */
const REST = /^[\p{Ll}\p{Lo}\p{M}\p{N}.,:;!?%)/-]/u
/** Behind a hyphen, the other words of the text tell. */
const HYPHEN = /[-‐\u00ad]$/

const isNext = (above: PrintedLine, line: PrintedLine): boolean =>
  Boolean(above.told) && above.told!.id === line.told?.id

/**
 * Office programs tear a word or a figure that is wider than its cell, and draw no blank there, as they do at the ends
 * of all other lines. Gives what makes a paragraph's lines whole again.
 */
export function tornWords(
  all: readonly PrintedLine[],
): (lines: readonly PrintedLine[]) => readonly PrintedLine[] {
  const goOn = all.filter((line, at) => all[at + 1] && isNext(line, all[at + 1]!))
  const drawn = goOn.filter(({ endsInBlank }) => endsInBlank).length
  if (drawn < ENOUGH || drawn < goOn.length / 2) return (lines) => lines
  const isTorn = (above: PrintedLine, line: PrintedLine): boolean =>
    above.endsInBlank === false &&
    Boolean(above.told?.cell) &&
    isNext(above, line) &&
    above.edge! - above.end < above.size &&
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
