/** A line's last word with the hyphen at which it was parted; some files hold that as a soft one. */
const PARTED = /([\p{L}\p{N}][\p{L}\p{N}'’-]*)([-‐\u00ad])$/u
const WORD = /[\p{L}\p{N}]+(?:[-‐'’][\p{L}\p{N}]+)*/gu

/** Behind these the hyphen stands for a word that comes later: "pre- and post-test". */
const AND = new Set(
  'and or to und oder bzw bis sowie et ou y o u e ed og och eller en of oraz lub i a nebo ve veya és vagy ja'.split(
    ' ',
  ),
)

/** Two letters may as well be a word's end, where the text has no such word. */
const isAnd = (word: string, words: ReadonlySet<string>): boolean =>
  AND.has(word) && (word.length !== 2 || words.has(word))

/** Whether a line goes on with the word that the one above it ends in. */
export const goesOnWithWord = (above: string, line: string): boolean =>
  PARTED.test(above) && /^\p{Ll}/u.test(line)

/** Tells the words of a text, but for those that its lines part. */
export function unpartedWords(lines: readonly string[]): ReadonlySet<string> {
  const words = new Set<string>()
  let isParted = false
  for (const line of lines) {
    const found = line.match(WORD) ?? []
    if (isParted) found.shift()
    isParted = PARTED.test(line)
    if (isParted) found.pop()
    for (const word of found) words.add(word)
  }
  return words
}

/**
 * A paragraph's lines with the words whole that were parted at a line's end. `words` are those of the whole
 * text: they tell "self-service" from "infor-mation".
 */
export function withPartedWords(lines: readonly string[], words: ReadonlySet<string>): string[] {
  const whole: string[] = []
  for (const line of lines) {
    const above = whole.at(-1) ?? ''
    const [, start, hyphen] = PARTED.exec(above) ?? []
    const [rest = '', end = ''] = /^([\p{L}\p{N}]+)\S*/u.exec(line) ?? []
    if (!start || !end || isAnd(end, words)) {
      whole.push(line)
      continue
    }
    const isMeant = hyphen !== '\u00ad' && hasHyphen(start, end, above, words)
    whole[whole.length - 1] = above.slice(0, -1) + (isMeant ? '-' : '') + rest
    const left = line.slice(rest.length).trimStart()
    if (left) whole.push(left)
  }
  return whole
}

function hasHyphen(start: string, end: string, line: string, words: ReadonlySet<string>): boolean {
  const has = (word: string) => words.has(word) || words.has(word.toLowerCase())
  if (has(`${start}-${end}`)) return true
  if (has(start + end)) return false
  // "E-Mail", "30-minute", and addresses; and no printer leaves a single letter on a line.
  const isSure = !/^\p{Ll}/u.test(end) || /\d$|(?:^|-).$/.test(start) || /[/@]\S*$/.test(line)
  return isSure || (has(/[^-]*$/.exec(start)![0]) && words.has(end))
}
