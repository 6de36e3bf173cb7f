import type { PdfItem } from '../drawn/pdf-extractor'
import { isHyphened } from './hyphened-words'

/** A line's last word with the hyphen at which it was parted; some files hold that as a soft one. */
const PARTED = /(?<!^[-–] ?)([\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*)([-‐\u00ad])$/u
/** Looking for it in each line would take longer than all else. */
const partedEnd = (line: string): RegExpExecArray | null =>
  /[-‐\u00ad]/.test(line.slice(-1)) ? PARTED.exec(line) : null
/** Between two numbers, or before one: 31–73, 54/162, -15. */
const RANGE = /\p{Nd}[–/]$|(?:^| )[-−+]$/u
/** Days and classes in Hebrew: א'–ה'. */
const HEBREW_RANGE = /(?:^|[\s(])\p{Script=Hebrew}['’׳][–-]$/u
const HEBREW_NUMBER = /^\p{Script=Hebrew}['’׳]/u
const WORD = /[\p{L}\p{M}\p{N}\u200c\u200d]+(?:[-‐'’][\p{L}\p{M}\p{N}]+)*/gu

/** Short words of Hebrew and Arabic that are written with the next one: ב-₪50, وExcel. */
const JOINS_NEXT = /(?:^|[\s(])\p{Script=Hebrew}{1,3}-$|\u05be$/u
const ARABIC_AND = /(?:^|[\s(])[وبلك]$/

/** Behind a bracket or %, and before one, no program puts a hyphen: "„Start“-Knopf", "(Vor-)Tests", "31%-ra". */
const TYPED_BESIDE = /[\p{L}\p{N}] ?[%)\]“”"’»]+[-‐]$/u
const CLOSES = /^[)\]/“”"’»]/
/** Nor behind what opens: "«-s»". */
const OPENED = /[([]$|[([«„“]-$|(?:^| )["“«]$/
/** A quote that ends in the line above. */
const CLOSED = /^["”»](?=[ .,:;!?،؛؟]|$)/
/** A word that fills its line leaves no room for what ends it; French has a blank there. */
const STOP = /^[,:;](?= |$)/
/** A dash has blanks on both sides, or none: "cost–benefit"; elsewhere one that opens and one that closes. */
const DASH_BEHIND_WORD = /\p{L}[–—]$/u
const OPENING_DASH = / [–—]$/
const ENCLOSING_DASH = /\S [–—]\p{L}|\p{L}[–—][ ,.;:!?)]/u

/** "and/" and "or", and addresses: before a slash of its own stands a blank. */
const SLASH = /(?:^|[\s(])[^\s/]+\/$/
const PATH = /\/$/
/** An address may end anywhere: what follows looks like more of it. */
const ADDRESS = /(?:https?:\/\/|www\.)(?:\S*[^\s‐\u00ad-])?$/
const MAIL = /@[\w-]+\.$/
const WITHIN_ADDRESS = /(?:https?:|www\.|(?:https?:\/\/|www\.)\S*[=&?_])$/
/** No address has a hyphen there: the program that parted it drew one. */
const PARTED_ADDRESS = /(?:www\.|\S@)[-‐\u00ad]$|(?:https?:\/\/|www\.)\S*[‐\u00ad]$/
const IS_WITHIN_ADDRESS = /^(?:@[\w-]|\.[a-z])/
const MORE_OF_IT = /^[\w%.~-]*(?:[/_=]|\.(?:pdf|html?|com|org|net)\b)/
/** Behind a path and its slash, a number is the name of a page; behind the site's own, a year may begin a sentence. */
const IN_PATH = /:\/\/\S+\/\S+\/$/
const PAGE = /^[\w%.~-]*\d/
/** Hungarian writes "válasszon", and parts it as "válasz-szon". */
const DOUBLED = /(cs|dz|gy|ly|ny|sz|ty|zs)-\1/

/** "step-by-step", "Schritt-für-Schritt-Anleitung". */
const COMES_AGAIN = /^(\p{L}{3,})[-‐]\p{L}+[-‐]\1/iu
/** What follows may be parted: "trin-for-trin-vejled-ning". */
const IS_BEHIND = /^(\p{L}{3,})[-‐]\p{L}+[-‐]\1[-‐]/iu

/** Behind these the hyphen stands for a word that comes later: "pre- and post-test". */
const AND = new Set(
  'and und oder og bzw bis sowie eller och oraz lub nebo veya vagy tai eli sekä sau или або και'.split(
    ' ',
  ),
)
/** In one language; in others they may be a word's end. Each with a word by which its language is known. */
const SHORT_AND = new Map(
  'or:the to:the et:les ou:les,uma y:los o:los,che u:los e:los,che,uma ed:che en:het,een,van of:het i:się,je,že a:się,že ve:bir és:az ja:että,joka,oli și:este,din и:не та:що або:що і:що й:що ή:το'
    .split(' ')
    .map((each) => each.split(':') as [string, string]),
)

const isAnd = (start: string, word: string, words: ReadonlySet<string>): boolean =>
  AND.has(word) ||
  (!words.has(start + word) &&
    (SHORT_AND.get(word)?.split(',') ?? []).some((other) => words.has(other)))

/** Whether a line goes on with the word that the one above it ends in. */
export const goesOnWithWord = (above: string, line: string): boolean =>
  endsInHyphen(above) && /^\p{Ll}/u.test(line)

/** A heading goes on with that in any language, and the next page: "Background-" and "Worker". */
export const endsInHyphen = (line: string): boolean => partedEnd(line) !== null

/** Always parts words at the ends of lines. */
const TEX = /\btex\b|pdftex|xetex|luatex|dvips|dvipdfm/i
/** Draw the hyphens that they put at a line's end on their own. */
const DRAW_APART = /LibreOffice|OpenOffice|Skia/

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
  /** What stands before a hyphen within a line, and behind one. */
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
    const [first, ...halves] = word.toLowerCase().split(/[-‐]/)
    if (halves.length === 0) continue
    firstHalves.add(first!)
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

/**
 * A paragraph's lines with the words whole that were parted at a line's end. The other words of the text
 * tell "self-service" from "infor-mation".
 */
export function withPartedWords(lines: readonly string[], text: TextWords): string[] {
  const whole: string[] = []
  for (const line of lines) {
    const before = whole.at(-1) ?? ''
    const isAddress =
      PARTED_ADDRESS.test(before) || (before.endsWith('\u00ad') && IS_WITHIN_ADDRESS.test(line))
    const above = isAddress ? before.slice(0, -1) : before
    if (isAddress || isTogether(above, line, text)) {
      const [first = ''] = line.split(' ', 1)
      whole[whole.length - 1] = above + first
      if (first !== line) whole.push(line.slice(first.length + 1))
      continue
    }
    const [, start, hyphen] = partedEnd(above) ?? []
    const isSoft = hyphen === '\u00ad'
    const [rest = '', end = ''] = /^([\p{L}\p{M}\p{N}]+)\S*/u.exec(line) ?? []
    // But not in "right-to-left".
    const isBetween = rest.startsWith(`${end}-`) && (AND.has(end) || SHORT_AND.has(end))
    if (
      !start ||
      !end ||
      (!isSoft && !isBetween && rest === end && isAnd(start, end, text.words))
    ) {
      whole.push(line)
      continue
    }
    if (DOUBLED.test(`${start}-${end}`) && text.words.has('és')) {
      whole[whole.length - 1] = above.slice(0, -2) + line
      continue
    }
    const isMeant =
      !isSoft &&
      (isBetween ||
        text.typed.has(hyphen!) ||
        (text.isTex && (/[-‐]/.test(start) || /^\p{L}+[-‐]\p{L}/u.test(rest))) ||
        (COMES_AGAIN.test(start + hyphen + rest) && !IS_BEHIND.test(start)) ||
        hasHyphen(start, /^\p{L}['’]\p{L}/u.test(rest) ? rest : end, above, text))
    whole[whole.length - 1] = above.slice(0, -1) + (isMeant ? '-' : '') + rest
    const left = line.slice(rest.length).trimStart()
    if (left) whole.push(left)
  }
  return whole
}

/** An address that was longer than its line, which had no other place to part it. */
const NUMBERED_ADDRESS = /^(?:https?:\/\/|www\.)\S*\d$/

/** Whether a line goes on with the address that the one above it ends in. */
export const goesOnWithAddress = (above: string, line: string): boolean =>
  /www\.|https?:/.test(above) &&
  ((ADDRESS.test(above) && MORE_OF_IT.test(line)) ||
    (above.endsWith('/') && IN_PATH.test(above) && PAGE.test(line)) ||
    (/[:.=&?_]$/.test(above) && WITHIN_ADDRESS.test(above) && /^[\w/]/.test(line)) ||
    (NUMBERED_ADDRESS.test(above) && /^\d+(?:[ ”"»]|$)/.test(line)))

/** Whether nothing is missing between two lines, not even a blank. */
function isTogether(above: string, line: string, text: TextWords): boolean {
  if (text.hasWideQuotes && (above.endsWith('«') || line.startsWith('»'))) return false
  const isMore =
    CLOSED.test(line) ||
    (STOP.test(line) && /\p{L}$/u.test(above) && !text.hasWideStops) ||
    goesOnWithAddress(above, line) ||
    (MAIL.test(above) && /^[a-z]/.test(line)) ||
    above.endsWith('\u200d') ||
    (ARABIC_AND.test(above) && /^[^\p{Script=Arabic}]/u.test(line) && text.words.has('في')) ||
    isPartedByCell(above, line, text.words)
  // Most lines end so.
  if (isMore || /[\p{L}.,]/u.test(above.slice(-1))) return isMore
  return (
    (RANGE.test(above) && /^\p{Nd}/u.test(line)) ||
    (HEBREW_RANGE.test(above) && HEBREW_NUMBER.test(line)) ||
    JOINS_NEXT.test(above) ||
    OPENED.test(above) ||
    (TYPED_BESIDE.test(above) && /^\p{L}/u.test(line)) ||
    (endsInHyphen(above) && CLOSES.test(line)) ||
    ((text.hasEnclosingDashes ? OPENING_DASH : DASH_BEHIND_WORD).test(above) &&
      /^\p{L}/u.test(line)) ||
    (SLASH.test(above) && /^\p{L}/u.test(line)) ||
    (PATH.test(above) && /^\p{Ll}/u.test(line))
  )
}

/** None of them is a word, but for two that mean "and": letters of Dravidian have a vowel then. */
const SINGLE_LETTER =
  /^(?:(?![وև])[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Georgian}\p{Script=Armenian}]|[\u0b95-\u0bb9\u0c15-\u0c39\u0c95-\u0cb9\u0d15-\u0d39\u0d7a-\u0d7f][\u0bcd\u0c4d\u0ccd\u0d4d]?)(?=[\s.,:;!?]|$)/u

/** A word that is wider than a table's cell goes on in the next line, without a hyphen. */
function isPartedByCell(above: string, line: string, words: ReadonlySet<string>): boolean {
  if (!/^[\p{L}\p{M}\u200c\u200d]{5,}$/u.test(above)) return false
  const [end = ''] = /^[\p{Ll}\p{Lo}\p{M}\u200c\u200d]+/u.exec(line) ?? []
  return end !== '' && (words.has(above + end) || SINGLE_LETTER.test(line))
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

function hasHyphen(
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
