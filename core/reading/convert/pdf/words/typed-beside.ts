import { textSize } from '../column-edges'
import type { PrintedLine } from '../printed-lines'
import { beginsWithEnding } from './korean-words'

const KOREAN = String.raw`\p{Script=Hangul}`
const UNSPACED = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]`
const OWN = `(?:${KOREAN}|${UNSPACED})`
const OTHER = String.raw`[\p{Script=Latin}\p{N}.,:;!?%()“”]`
/** Where people may or may not type a blank: "3 つ" or "3つ". */
const BESIDE = new RegExp(`(${OTHER})( ?)(?=${OWN})|(${OWN})( ?)(?=${OTHER})`, 'gu')

const KINDS: [kind: string, signs: RegExp][] = [
  ['H', new RegExp(KOREAN, 'u')],
  ['A', new RegExp(UNSPACED, 'u')],
  ['L', /\p{L}/u],
  ['N', /\p{N}/u],
]

/** Of the signs on both sides of a place: `H`angul, `A`sian letters without blanks, others, `N`umbers, or itself. */
export const kindsAround = (above: string, line: string): string =>
  [above.slice(-1), line.slice(0, 1)]
    .map((sign) => KINDS.find(([, signs]) => signs.test(sign))?.[0] ?? sign)
    .join('')

/** What Korean does, in a text that doesn't tell. */
const KOREAN_BLANKS = /^(?:[LN)%]H|H[LN])$/
/** What is counted stands beside its figure, as in 45분에서; other words don't. */
const COUNTED =
  /^(?:[분명건개월일년회번층세살원시초권장대점위쪽줄배차호만천억주인곳]|가지)(?:[간쯤씩째에의을를은는이가과와도로만]|짜리|부터|까지|에서|으로|동안|이나|밖에|입니다|[이였][었다고며지]\p{Script=Hangul}*|뿐[이인만]?\p{Script=Hangul}*)?(?![\p{L}\p{N}])/u

/** A dash between blanks. */
const SIGN_ALONE = /\s[^\p{L}\p{M}\p{N}(「『“]$/u

const LONGEST_ENDING = 6

/** Many type blanks around these, and none around other names. */
const ADDRESS = /(.?)(?:https?:\/\/|www\.|[\w.+-]+@)[!-~]+(.?)/gu
const BEGINS_WITH_ADDRESS = /^(?:https?:\/\/|www\.|[\w.+-]+@)/
const ENDS_IN_ADDRESS = /(?:https?:\/\/|www\.|[\w.+-]+@)[!-~]+$/
const ASIAN = new RegExp(UNSPACED, 'u')

/** Nobody types a blank before these. */
const NOTE_MARKS = /[¹²³⁴-⁹⁰]+/g

/** Thai has one on the outer side of its quotes. */
const THAI_QUOTE = /\p{Script=Thai}\n[“"‘]|[”"’]\n\p{Script=Thai}/u

/** A time or number that a line begins with has a blank behind it in any text. */
const START = /^[\d.:]+\s/
/** In letters: shorter ones are labels, and the numbers of pages. */
const SHORTEST = 11

/** Of the text's size: the number of a footnote has no blank behind it. */
const NOTE = 0.95

const isText = ({ x, end, size, cell, isInCell }: PrintedLine): boolean =>
  cell === undefined && !isInCell && end - x >= SHORTEST * size

/** Whether this text has blanks where Asian letters and others meet, as between the end of a line and the next one. */
export function typedBeside(
  lines: readonly PrintedLine[],
): (above: string, line: string) => boolean {
  const counts = new Map<string, number>()
  // Korean has particles behind names: "PDF를", but "PDF 파일".
  const keyOf = (above: string, line: string) =>
    kindsAround(above, line) +
    (beginsWithEnding(line) || (/\p{N}$/u.test(above) && COUNTED.test(line)) ? '-' : '')
  let aroundAddresses = 0
  const size = textSize(lines)
  for (const line of lines) {
    const text = line.text
      .replace(START, '')
      .replace(NOTE_MARKS, '')
      .replace(ADDRESS, (_, before, behind) => {
        for (const sign of [before, behind])
          if (sign === ' ' || ASIAN.test(sign)) aroundAddresses += sign === ' ' ? 1 : -1
        return '\n'
      })
    if (!isText(line) || line.size < NOTE * size) continue
    for (const { 0: found, index } of text.matchAll(BESIDE)) {
      const at = index + found.length
      const key = keyOf(found.trimEnd(), text.slice(at, at + LONGEST_ENDING))
      counts.set(key, (counts.get(key) ?? 0) + (found.endsWith(' ') ? 1 : -1))
    }
  }
  const countOfAll = () =>
    ['AL', 'LA', 'AN', 'NA'].reduce((sum, key) => sum + (counts.get(key) ?? 0), 0)
  return (above, line) => {
    if (SIGN_ALONE.test(above) || THAI_QUOTE.test(`${above.slice(-1)}\n${line.slice(0, 1)}`))
      return true
    const key = keyOf(above, line)
    // Whoever types one on one side of a name or figure does so on the other, too.
    const count = counts.get(key) || (/^(?:A[LN]|[LN]A)$/.test(key) ? countOfAll() : 0)
    if (/^(?:AL|LA)$/.test(key) && (BEGINS_WITH_ADDRESS.test(line) || ENDS_IN_ADDRESS.test(above)))
      return (aroundAddresses || count) >= 0
    return count === 0 ? KOREAN_BLANKS.test(key) : count > 0
  }
}
