import type { PdfItem } from '../drawn/pdf-item'
import { isHyphened } from './hyphened-words'

/** A line's last word with the hyphen at which it was parted; some files hold that as a soft one. */
const PARTED = /(?<!^[-–] ?)([\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*)([-‐\u00ad])$/u
/** Looking for it in each line would take longer than all else. */
export const partedEnd = (line: string): RegExpExecArray | null =>
  /[-‐\u00ad]/.test(line.slice(-1)) ? PARTED.exec(line) : null

const WORD = /[\p{L}\p{M}\p{N}\u200c\u200d]+(?:[-‐'’][\p{L}\p{M}\p{N}]+)*/gu

/** Always parts words at the ends of lines. */
const TEX = /\btex\b|pdftex|xetex|luatex|dvips|dvipdfm/i
/** Draw the hyphens that they put at a line's end on their own. */
const DRAW_APART = /LibreOffice|OpenOffice|Skia/

/** One that opens a part of a sentence, or closes it. */
const ENCLOSING_DASH = /\S [–—]\p{L}|\p{L}[–—][ ,.;:!?)]/u

const WITHIN_WORD = /\p{L}\u00ad\p{L}/u

/**
 * A hyphen that was drawn on its own comes as a soft one. Some programs draw each so, also those that people
 * typed: then it tells nothing.
 */
export function withTypedHyphens(pages: PdfItem[][], program: string): PdfItem[][] {
  const tellsNothing =
    TEX.test(program) ||
    (!DRAW_APART.test(program) &&
      pages.some((items) => items.some(({ text }) => WITHIN_WORD.test(text))))
  return tellsNothing
    ? pages.map((items) =>
        items.map((item) => ({ ...item, text: item.text.replaceAll('\u00ad', '-') })),
      )
    : pages
}

/** A program that parts words does so with long ones … */
const LONG_WORD = /^\p{Ll}{9}/u
/** … where as many letters have room. */
const ROOM = 6
/** So many lines on both sides tell how long one can be: tables and footnotes have others. */
const BESIDE = 2
/** Of the longest: a title may be shorter. */
const SHORTEST = 0.6

/** How many long words were moved to the next line though some of their letters had room. */
function movedWords(lines: readonly string[]): number {
  const isMoved = (line: string, at: number) => {
    const above = lines[at - 1] ?? ''
    if (!LONG_WORD.test(line) || !/[\p{L},]$/u.test(above.slice(-1))) return false
    const beside = lines.slice(Math.max(0, at - 1 - BESIDE), at + BESIDE)
    const longest = Math.max(...beside.map(({ length }) => length))
    return above.length <= longest - ROOM && above.length > SHORTEST * longest
  }
  return lines.filter(isMoved).length
}

interface PartedWord {
  above: string
  start: string
  end: string
  hyphen: string
}

/** What a whole text tells of the words that its lines part. */
export interface TextWords {
  /** All words but those. */
  words: ReadonlySet<string>
  /**
   * What stands before a hyphen within a line, in small letters, and behind one: "Original-Anleitung" says nothing of
   * "Bedienungs-anleitung".
   */
  firstHalves: ReadonlySet<string>
  secondHalves: ReadonlySet<string>
  /** The signs that no program has put at a line's end: whoever wrote "on-line" typed them. */
  typed: ReadonlySet<string>
  /** As in French, there are blanks within its « quotes ». */
  hasWideQuotes: boolean
  /** And before a colon, maybe in each place at a line's end. */
  hasWideStops: boolean
  /** As in Spanish, a dash touches only what it encloses: "–ocurrió dos veces–, ". */
  hasEnclosingDashes: boolean
  /** Its program parts no word that has a hyphen anywhere else. */
  isTex: boolean
}

/** `program` is what the text's file says of the one that set it. */
export function wordsOfText(lines: readonly string[], program = ''): TextWords {
  const words = new Set<string>()
  const parted: PartedWord[] = []
  let start: RegExpExecArray | null = null
  for (const line of lines) {
    const found = line.match(WORD) ?? []
    if (start) {
      const [, first = '', hyphen = ''] = start
      parted.push({ above: start.input, start: first, end: found.shift() ?? '', hyphen })
    }
    start = partedEnd(line)
    if (start) found.pop()
    for (const word of found) words.add(word)
  }
  const firstHalves = new Set<string>()
  const secondHalves = new Set<string>()
  for (const word of words) {
    const [first, ...halves] = word.split(/[-‐]/)
    if (halves.length === 0) continue
    firstHalves.add(first!.toLowerCase())
    for (const half of halves) secondHalves.add(half)
  }
  const isTex = TEX.test(program)
  const hasWideQuotes = lines.some((line) => /« \S|\S »/.test(line))
  const hasWideStops =
    hasWideQuotes || words.has('les') || lines.some((line) => /\p{L} [:;]/u.test(line))
  const hasEnclosingDashes = lines.some((line) => ENCLOSING_DASH.test(line))
  const text = {
    words,
    firstHalves,
    secondHalves,
    hasWideQuotes,
    hasWideStops,
    hasEnclosingDashes,
    isTex,
  }
  return { ...text, typed: typedSigns() }

  function typedSigns(): ReadonlySet<string> {
    const own = parted.filter(({ hyphen }) => hyphen === '\u00ad').length
    if (own > parted.length / 2 || DRAW_APART.test(program)) return new Set('-‐')
    if (isTex || parted.length === 0) return new Set()
    const moved = movedWords(lines)
    return new Set(['-', '‐'].filter((sign) => !isProgramsSign(sign, moved)))
  }

  /** Whoever typed "on-line" has no "online" elsewhere, and where no program parts words, most long ones are moved. */
  function isProgramsSign(sign: string, moved: number): boolean {
    const found = parted.filter(({ hyphen }) => hyphen === sign)
    const set = found.filter(({ start, end, above }) => !hasHyphen(start, end, above, text))
    return (
      found.some(({ start, end }) => words.has(start + end)) ||
      new Set(set.map(({ start, end }) => start + end)).size >= moved
    )
  }
}

/** No program parts words of Hindi and its like: "माता-पिता". */
const INDIAN = /^[\u0900-\u0dff]/

/** "d’elles-mêmes". */
const ELISION = /^\p{L}{1,2}['’]/u
/**
 * Finnish writes a hyphen between two words where one ends in the vowel that the other begins with; some programs part
 * "vi-ikko" as if it were English.
 */
const FINNISH_COMPOUND = /^.{3,}([aeiouyäö])-\1.{4}/i

/** Shorter halves are words by chance: "par-fois". */
const LONG_HALF = 4

export function hasHyphen(
  start: string,
  end: string,
  line: string,
  text: Omit<TextWords, 'typed'>,
): boolean {
  const { words, firstHalves, secondHalves } = text
  const has = (word: string) => words.has(word) || words.has(word.toLowerCase())
  if (has(`${start}-${end}`)) return true
  if (has(start + end)) return false
  if (INDIAN.test(end)) return true
  // "E-Mail", "30-minute", and addresses; and no printer leaves a single letter on a line, but for Greek.
  const isMail = !/^\p{Ll}/u.test(end) && !/^\p{Lu}{2,} \p{Lu}{2,}$/u.test(`${start} ${end}`)
  const isLetter = /(?:^|-)\P{Script=Greek}$/u.test(start) || end.length === 1
  if (isMail || isLetter || /\d$/.test(start) || /[/@]\S*$/.test(line)) return true
  const first = /[^-]*$/.exec(start)![0]
  if (isHyphened(first.replace(ELISION, ''), end)) return true
  if (FINNISH_COMPOUND.test(`${first}-${end}`) && (has('että') || has('joka'))) return true
  const isFirst = first.length >= LONG_HALF && firstHalves.has(first.toLowerCase())
  const isSecond = end.length >= LONG_HALF && secondHalves.has(end)
  if (!isFirst && !isSecond) return false
  // "durch-führt" beside "durchführen".
  return !beginsWord((start + end.slice(0, 3)).toLowerCase(), words)
}

/** The words of a text in small letters, in order: a book's parted words are looked for by the thousand. */
const inOrder = new WeakMap<ReadonlySet<string>, string[]>()

function beginsWord(stem: string, words: ReadonlySet<string>): boolean {
  let sorted = inOrder.get(words)
  if (!sorted) {
    sorted = Array.from(words, (word) => word.toLowerCase()).sort()
    inOrder.set(words, sorted)
  }
  let [from, to] = [0, sorted.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (sorted[middle]! < stem) from = middle + 1
    else to = middle
  }
  return sorted[from]?.startsWith(stem) ?? false
}
