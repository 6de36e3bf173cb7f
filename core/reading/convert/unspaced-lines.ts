import { hasLabel } from '../questionnaire-lines'
import type { PrintedLine } from './printed-lines'

const LETTER = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー々、，。・]`
/** Chinese and Japanese have no blanks between words, so a line ends anywhere, also beside `12` or `PC`. */
const UNSPACED = new RegExp(`${LETTER}$|^${LETTER}`, 'u')
/** These end a line behind a word. */
const WHOLE_WORDS = /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]{2}$/u
const OWN_LETTER = /(?!\p{Script=Latin})\p{L}/u
const SENTENCE_END = /[。！？：」』）]$/u

/** In letters: shorter ones are lists, or the questions of a form. */
const SHORTEST = 12
/** No word begins with these. */
const WITHIN = /^[ーッャュョァィゥェォっゃゅょぁぃぅぇぉ、。，．]/

/** Letters of Thai and its like are narrower. */
const shortest = ({ text }: PrintedLine): number =>
  WITHIN.test(text) ? 0 : WHOLE_WORDS.test(text.slice(0, 2)) ? (2 / 3) * SHORTEST : SHORTEST

/** So many letters may be left free at a line's end, as no comma begins the next one. */
const MOST_FREE = 3
/** Of a letter's size: what a Latin letter takes. */
const LATIN = 0.6
/** As long as a word of the others may be. */
const LONGEST_WORD = 6

/** How much a full line may leave free, as the next one begins with a word that isn't parted. */
const mostFree = ({ text, size }: PrintedLine): number =>
  size *
  (MOST_FREE +
    (WHOLE_WORDS.test(text.slice(0, 2))
      ? LONGEST_WORD
      : LATIN * (/^[\p{Script=Latin}\d.,%-]*/u.exec(text)?.[0].length ?? 0)))

/** Whether no blank is missing where one line of text goes on in the next. */
export function isUnspaced(above: string, line: string): boolean {
  const [last, first] = [above.slice(-1), line.slice(0, 1)]
  return UNSPACED.test(last) || UNSPACED.test(first) || WHOLE_WORDS.test(last + first)
}

const APART = new RegExp(`(?<=${LETTER}) (?=${LETTER})`, 'gu')
const TOGETHER = new RegExp(`${LETTER}(?=${LETTER})`, 'gu')

/** A justified line of few words is stretched between its letters, which look like words then. */
export function withoutStretching(text: string): string {
  const apart = text.match(APART)?.length ?? 0
  return apart > (text.match(TOGETHER)?.length ?? 0) ? text.replace(APART, '') : text
}

/** How far right the text goes around each line: a paragraph may go on at the top of the next column. */
export function columnEdges(lines: readonly PrintedLine[]): number[] {
  const edges: number[] = []
  let first = 0
  for (const [at, line] of lines.entries()) {
    const next = lines[at + 1]
    if (next && next.y <= line.y) continue
    const column = lines.slice(first, at + 1)
    const edge = column.reduce((most, { end }) => Math.max(most, end), 0)
    edges.push(...column.map(() => edge))
    first = at + 1
  }
  return edges
}

/** A paragraph's lines, with those in one that only the page's width has parted. */
export function withUnspacedLines(
  lines: readonly PrintedLine[],
  isPartedKorean: (above: string, line: string) => boolean,
  isHeading = false,
): string[] {
  const edges = columnEdges(lines)
  const isFull = (at: number) => edges[at]! - lines[at]!.end < mostFree(lines[at + 1]!)
  // Items of a list, and sentences of their own, may end anywhere.
  const ends = lines
    .slice(1)
    .flatMap(({ text }, at) =>
      hasLabel(text) || (!isFull(at) && SENTENCE_END.test(lines[at]!.text)) ? [] : at,
    )
  const isText = ends.length === 0 || ends.filter(isFull).length > ends.length / 2
  const texts: string[] = []
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    const isParted =
      above &&
      isUnspaced(above.text, line.text) &&
      (isHeading ||
        (isText &&
          isFull(at - 1) &&
          !hasLabel(line.text) &&
          // Else one is a table's row of figures.
          OWN_LETTER.test(above.text) &&
          (OWN_LETTER.test(line.text) || WITHIN.test(line.text)) &&
          above.end - above.x >= shortest(line) * above.size))
    if (isParted) texts.push(texts.pop() + line.text)
    else if (above && isText && isPartedKorean(above.text, line.text)) {
      const [rest = ''] = line.text.split(' ', 1)
      texts.push(texts.pop() + rest)
      if (rest.length < line.text.length) texts.push(line.text.slice(rest.length + 1))
    } else texts.push(line.text)
  }
  return texts
}
