import type { PrintedLine } from './printed-lines'

const LETTER = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー々、，。・]`
/** Chinese and Japanese have no blanks between words, so a line ends anywhere, also beside `12` or `PC`. */
const UNSPACED = new RegExp(`${LETTER}$|^${LETTER}`, 'u')
const SENTENCE_END = /[。！？：」』）]$/u

/** In letters: shorter ones are lists, or the questions of a form. */
const SHORTEST = 12
/** So many letters may be left free at a line's end, as no comma begins the next one. */
const MOST_FREE = 3

/** A paragraph's lines, with those in one that only the page's width has parted. */
export function withUnspacedLines(lines: readonly PrintedLine[]): string[] {
  const edge = lines.reduce((most, { end }) => Math.max(most, end), 0)
  const isFull = ({ end, size }: PrintedLine) => edge - end < MOST_FREE * size
  const isText = lines.every(
    (line, at) => at === lines.length - 1 || isFull(line) || SENTENCE_END.test(line.text),
  )
  const texts: string[] = []
  for (const [at, { text }] of lines.entries()) {
    const above = lines[at - 1]
    const isParted =
      above &&
      isText &&
      isFull(above) &&
      above.end - above.x >= SHORTEST * above.size &&
      (UNSPACED.test(above.text.slice(-1)) || UNSPACED.test(text.slice(0, 1)))
    if (isParted) texts.push(texts.pop() + text)
    else texts.push(text)
  }
  return texts
}
