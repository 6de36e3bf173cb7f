import { goesOnWithAddress } from './parted-addresses'
import { hasHyphen, partedEnd, type TextWords } from './words-of-text'

/** Between two numbers, or before one: 31–73, 54/162, -15. */
const RANGE = /\p{Nd}[–/]$|(?:^| )[-−+]$/u
/** Days and classes in Hebrew: א'–ה'. */
const HEBREW_RANGE = /(?:^|[\s(])\p{Script=Hebrew}['’׳][–-]$/u
const HEBREW_NUMBER = /^\p{Script=Hebrew}['’׳]/u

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

/** "and/" and "or", and addresses: before a slash of its own stands a blank. */
const SLASH = /(?:^|[\s(])[^\s/]+\/$/
const PATH = /\/$/
const MAIL = /@[\w-]+\.$/
/** No address has a hyphen there: the program that parted it drew one. */
const PARTED_ADDRESS = /(?:www\.|\S@)[-‐\u00ad]$|(?:https?:\/\/|www\.)\S*[‐\u00ad]$/
const IS_WITHIN_ADDRESS = /^(?:@[\w-]|\.[a-z])/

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
