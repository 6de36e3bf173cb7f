/** A line's last word with the hyphen at which it was parted; some files hold that as a soft one. */
const PARTED = /([\p{L}\p{N}][\p{L}\p{N}'’-]*)([-‐\u00ad])$/u
/** Between two numbers, or before one: 31–73, 54/162, -15. */
const RANGE = /\d[–/]$|(?:^| )[-−+]$/
const WORD = /[\p{L}\p{N}]+(?:[-‐'’][\p{L}\p{N}]+)*/gu

/** Behind these the hyphen stands for a word that comes later: "pre- and post-test". */
const AND = new Set(
  'and or to und oder bzw bis sowie et ou y o u e ed og och eller en of oraz lub i a nebo ve veya és vagy ja tai sekä și sau и или та або και ή'.split(
    ' ',
  ),
)

/** Two letters may as well be a word's end, where the text has no such word. */
const isAnd = (word: string, words: ReadonlySet<string>): boolean =>
  AND.has(word) && (word.length !== 2 || words.has(word))

/** Whether a line goes on with the word that the one above it ends in. */
export const goesOnWithWord = (above: string, line: string): boolean =>
  PARTED.test(above) && /^\p{Ll}/u.test(line)

/** A heading goes on with that in any language: "Background-" and "Worker". */
export const endsInHyphen = (line: string): boolean => PARTED.test(line)

/** Of a text's lines: where a program parts words, more of them end in a hyphen. */
const FEW = 0.02
/** Fewer lines tell nothing of that. */
const ENOUGH = 20

/** What a whole text tells of the words that its lines part. */
export interface TextWords {
  /** All words but those. */
  words: ReadonlySet<string>
  /** The signs that no program has put at a line's end: whoever wrote "on-line" typed them. */
  typed: ReadonlySet<string>
}

/** `isParting` says that the program which set the text parts words, however few of them. */
export function wordsOfText(lines: readonly string[], isParting = false): TextWords {
  const words = new Set<string>()
  const parted: { whole: string; hyphen: string }[] = []
  let start: RegExpExecArray | null = null
  for (const line of lines) {
    const found = line.match(WORD) ?? []
    if (start) parted.push({ whole: start[1]! + (found.shift() ?? ''), hyphen: start[2]! })
    start = PARTED.exec(line)
    if (start) found.pop()
    for (const word of found) words.add(word)
  }
  const signs = new Set(parted.map(({ hyphen }) => hyphen))
  for (const { whole, hyphen } of parted) if (words.has(whole)) signs.delete(hyphen)
  // Browsers have a hyphen of their own for that.
  const hasOther = parted.some(({ hyphen }) => hyphen !== '-')
  if (hasOther) return { words, typed: new Set(signs.has('-') ? '-' : '') }
  const different = new Set(parted.map(({ whole }) => whole)).size
  const areFew =
    !isParting && lines.length >= ENOUGH && different <= Math.max(1, FEW * lines.length)
  return { words, typed: areFew ? signs : new Set() }
}

/**
 * A paragraph's lines with the words whole that were parted at a line's end. The other words of the text
 * tell "self-service" from "infor-mation".
 */
export function withPartedWords(lines: readonly string[], { words, typed }: TextWords): string[] {
  const whole: string[] = []
  for (const line of lines) {
    const above = whole.at(-1) ?? ''
    if ((RANGE.test(above) && /^\d/.test(line)) || /[([]$/.test(above)) {
      const [first = ''] = line.split(' ', 1)
      whole[whole.length - 1] = above + first
      if (first !== line) whole.push(line.slice(first.length + 1))
      continue
    }
    const [, start, hyphen] = PARTED.exec(above) ?? []
    const [rest = '', end = ''] = /^([\p{L}\p{N}]+)\S*/u.exec(line) ?? []
    // But not in "right-to-left".
    const isBetween = AND.has(end) && rest.startsWith(`${end}-`)
    if (!start || !end || (!isBetween && isAnd(end, words))) {
      whole.push(line)
      continue
    }
    const isMeant =
      hyphen !== '\u00ad' &&
      (isBetween || typed.has(hyphen!) || hasHyphen(start, end, above, words))
    whole[whole.length - 1] = above.slice(0, -1) + (isMeant ? '-' : '') + rest
    const left = line.slice(rest.length).trimStart()
    if (left) whole.push(left)
  }
  return whole
}

/** Most words that begin with one of these have a hyphen: "read-only", "semi-structured" … */
const FIRST_HALF =
  /^(?:non|self|semi|cross|user|high|low|long|short|well|read|right|left|one|two|three|four|full|half|think|decision|follow|nicht)$/i
/** … but not "read-ability", "high-lighted", "left-over". */
const ENDING =
  /^(?:.{1,3}|ness|less|able|abil.*|ment|light.*|[a-z]{1,2}ening|[a-z]{0,2}ened|ered|ering|over|ways?|words?|roads?|comings?|being|sense)$/

function hasHyphen(start: string, end: string, line: string, words: ReadonlySet<string>): boolean {
  const has = (word: string) => words.has(word) || words.has(word.toLowerCase())
  if (has(`${start}-${end}`)) return true
  if (has(start + end)) return false
  // "E-Mail", "30-minute", and addresses; and no printer leaves a single letter on a line.
  const isSure = !/^\p{Ll}/u.test(end) || /\d$|(?:^|-).$/.test(start) || /[/@]\S*$/.test(line)
  if (FIRST_HALF.test(start) && !ENDING.test(end)) return true
  return isSure || (has(/[^-]*$/.exec(start)![0]) && words.has(end))
}
