import { UNREADABLE } from './unreadable'
import type { LibraryText } from './words-apart'

const TONES = '\u0e48\u0e49\u0e4a\u0e4b\u0e4c'
/** What Thai fonts have from U+F700 on: letters without their foot, and marks that stand further left or lower. */
const FORMS = `\u0e10\u0e34\u0e35\u0e36\u0e37${TONES.repeat(2)}\u0e0d\u0e31\u0e4d\u0e47${TONES}\u0e38\u0e39\u0e3a`

export const withThaiLetters = (text: string): string =>
  text.replace(/[\uf700-\uf71a]/g, (form) => FORMS[form.charCodeAt(0) - 0xf700]!)

/** A letter that has a vowel before it has none below. */
const WRONG = /[เ-ไ][ก-ฮ]\u0e39/g
const RIGHT = /[ใไ][ก-ฮ]\u0e49/g
const MARKS = /(?<=[ก-ฮ])[\u0e39\u0e49]{1,2}/g

const turned = (marks: string): string =>
  marks.replace(/./g, (mark) => (mark === '\u0e39' ? '\u0e49' : '\u0e39'))

/** No letter has two tones: one of them is ู. */
const TWICE = /\u0e49([\u0e48-\u0e4b])|([\u0e48-\u0e4b])\u0e49/g
/** Where a font calls both marks ้, it is ู before these: no syllable with ้ ends there, or so. */
const MEANT =
  /(?<=(?<![เ-ไ]|ใก)[ก-ฮ])\u0e49(?=[\u0e48\u0e49กขคดตทบปพฟเ-ไ\s,.]|ล(?!\p{M}|[\u0e30-\u0e33มง])|รณ|ญ)|(?<=ส)\u0e49(?=ง)|(?<=(?<![เ-ไ])ด)\u0e49(?![าวอน])/gu

/** Where a font calls ่ by the name of ุ, no letter has two of these, nor one before า or วย. */
const TONE = /(?<=\u0e38)\u0e38|\u0e38(?=\u0e32|วย)/g

/** The first half of ำ, which a font calls by any name, where the other one is called ำ: so is each า then. */
const HALF_BEFORE_WHOLE = /[ก-ฮ][\u0100-\u024f;][\u0e48-\u0e4b]?\u0e33/

/** Or it calls them a control sign. */
const NAMELESS_VOWEL = /(?<=[ก-ฮ][\u0e33\u0e39\u0e48-\u0e4b]{0,2})[\x01-\x08\x0e-\x1f]/g

/** No letter has this tone twice: a font that calls several marks so doesn't tell any of them. */
const SAME_TONES = '\u0e48\u0e48'

/** Where it calls several so, as wkhtmltopdf does with marks that stand lower, nobody can tell which is which. */
const NAMELESS = /(?<=\p{Script=Thai})[\x01-\x08\x0e-\x1f]/gu

/**
 * Ghostscript and others may call ู by the name of ้, and ้ by that of ู, wherever a font draws them, or า by that of
 * ำ.
 */
export function withThaiMarks(items: LibraryText[]): LibraryText[] {
  /** How much oftener marks are wrong than right in a font. */
  const wrong = new Map<string, number>()
  const withoutVowel = new Set<string>()
  const [alike, apart, untold] = [new Set<string>(), new Set<string>(), new Set<string>()]
  const nameless = new Map<string, Set<string>>()
  for (const item of items) {
    if (!('str' in item)) continue
    if (item.str.includes('\u0e49\u0e49')) alike.add(item.fontName)
    if (item.str.includes(SAME_TONES)) untold.add(item.fontName)
    if (HALF_BEFORE_WHOLE.test(item.str)) withoutVowel.add(item.fontName)
    for (const [sign] of item.str.matchAll(NAMELESS))
      nameless.set(item.fontName, (nameless.get(item.fontName) ?? new Set()).add(sign))
    if (!item.str.includes('\u0e39')) continue
    apart.add(item.fontName)
    const more = (item.str.match(WRONG)?.length ?? 0) - (item.str.match(RIGHT)?.length ?? 0)
    wrong.set(item.fontName, (wrong.get(item.fontName) ?? 0) + more)
  }
  return items.map((item) => {
    if (!('str' in item)) return item
    const areSeveral = (nameless.get(item.fontName)?.size ?? 0) > 1
    let str = areSeveral
      ? item.str.replace(NAMELESS, UNREADABLE)
      : item.str.replace(NAMELESS_VOWEL, '\u0e32')
    if (untold.has(item.fontName)) str = str.replaceAll('\u0e48', UNREADABLE)
    if ((wrong.get(item.fontName) ?? 0) > 0) str = str.replace(MARKS, turned)
    if (withoutVowel.has(item.fontName)) str = str.replaceAll('\u0e33', '\u0e32')
    if (alike.has(item.fontName) && !apart.has(item.fontName)) str = str.replace(MEANT, '\u0e39')
    return str === item.str ? item : { ...item, str }
  })
}

/** Its two halves may be drawn and named each for itself, and the first one by a letter of no Thai word. */
const HALVES = /(?<=[ก-ฮ])[\u0e4d\u0e33\u0100-\u024f;]([\u0e48-\u0e4b\ufffd]?) ?\u0e32/g

/** A mark that stands below its letter is typed before the one above it, and ำ is one letter. */
export const withThaiOrder = (line: string): string =>
  line
    .replace(TWICE, '\u0e39$1$2')
    .replace(TONE, '\u0e48')
    .replace(/([\u0e48-\u0e4c])([\u0e38-\u0e3a])/g, '$2$1')
    .replace(HALVES, '$1\u0e33')
