import { furthestEnd } from './left-edge'
import type { PrintedLine } from './printed-lines'

/** Full lines end at one place: all of Chinese and Japanese do, those of Thai and Korean where they are justified. */
const ALIGNED: [end: RegExp, share: number][] = [
  [/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]$/u, 0.15],
  [/[\p{Script=Thai}\p{Script=Hangul}]$/u, 0.4],
]
/** Of a letter's size: so close together. */
const CLOSE = 0.6
/** In letters: a line that ends within a sentence is text, and no label. */
const LONG = 20
/** In letters: full lines may end so far beyond the others. */
const FURTHER = 1.6
/** As many lines don't end there by chance. */
const ENOUGH = 3

/** The furthest place where several lines end, or any one does: a table may be wider than the text. */
export function raggedEdge(lines: readonly PrintedLine[]): number {
  const close = CLOSE * (lines[0]?.size ?? 0)
  for (const [sign, share] of ALIGNED) {
    const ends = lines
      // Such a search would look at each sign of the line.
      .filter(({ text }) => sign.test(text.slice(-2)))
      .sort((a, b) => b.end - a.end)
    if (ends.length <= lines.length / 2) continue
    const long = ends.find(({ x, end, size }) => end - x > LONG * size)?.end ?? 0
    const several = Math.max(ENOUGH, Math.ceil(share * ends.length))
    // Short lines may be as long as each other, too.
    const edge = ends
      .slice(0, ends.length / 2)
      .find(({ end }, at) => end - (ends[at + several - 1]?.end ?? 0) < close)?.end
    if (edge) return long > edge + FURTHER * lines[0]!.size ? long : edge
  }
  return furthestEnd(withoutOverfull(lines))
}

/** TeX may set one line of a ragged text beyond the edge: several full ones end further before it than they do apart. */
function withoutOverfull(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!haveBlanks(lines)) return lines
  const [overfull, next, ...others] = lines.toSorted((a, b) => b.end - a.end)
  const isAlone = (line: PrintedLine, other: PrintedLine | undefined) =>
    line.end - (other?.end ?? 0) > line.size
  return next && isAlone(overfull!, next) && !isAlone(next, others[ENOUGH - 2])
    ? [next, ...others]
    : lines
}

/** Of the texts that have blanks, since those of Asian languages end elsewhere. */
const SPACED = /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u
const haveBlanks = (lines: readonly PrintedLine[]): boolean =>
  lines.filter(({ text }) => SPACED.test(text)).length >= lines.length / 2

/** In points: hyphens and full stops may stand a little behind the edge. */
const EXACT = 2.2
/** Of a justified text's lines: all but the last ones of its paragraphs. */
const JUSTIFIED = 0.4

/** Where the lines of a justified text end: an address that has no place to part, or a table, may reach further. */
export function justifiedEdge(lines: readonly PrintedLine[]): number | null {
  if (!haveBlanks(lines)) return null
  const ends = lines.map(({ end }) => end).sort((a, b) => b - a)
  const least = Math.max(ENOUGH + 1, Math.ceil(JUSTIFIED * ends.length))
  return ends.find((end, at) => end - (ends[at + least - 1] ?? 0) < EXACT) ?? null
}

/** A table may be wider than the text: its rows tell only beside short lines. */
export function withoutRows(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const others = lines.filter(({ told }) => !told?.cell)
  const long = others.filter(({ x, end, size }) => end - x > LONG * size)
  return long.length < ENOUGH ? lines : others
}
