import { withFontSigns } from '../../../symbol-font'
import type { PdfItem } from './pdf-item'
import { withThaiLetters } from './thai-forms'

/** Chinese radicals, signs of lines written downwards, and joined Arabic letters that look like the ones people type. */
const DRAWN_FORMS =
  /[\u2f00-\u2f3d\u2f3f-\u2fd5\ufb50-\ufbb1\ufbd3-\ufd3d\ufd50-\ufdc7\ufe10-\ufe12\ufe39-\ufe44\ufe70-\ufefc]+/g
const BRACKETS = /[︵︶]/g

/** This one looks like 户, 戸 or 戶, as the language writes it. */
const DOOR = /⼾/g
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u
const SIMPLIFIED = /[这们说时对问]/

/** Other radicals, each before the letter that looks the same. */
const RADICALS =
  '⺟母⺠民⻁虎⻄西⻅见⻆角⻉贝⻋车⻑長⻒镸⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻫斉⻬齐⻭歯⻮齿⻯竜⻰龙⻱龜⻲亀⻳龟'
const RADICAL = /[⺟⺠⻁⻄-⻆⻉⻋⻑-⻔⻘-⻝⻢-⻳]/g

/** Ghostscript writes the letters of ﬁ, ﬂ and their like with their bytes the wrong way round. */
const TURNED = /(?<=\p{Script=Latin}\s?)昀[昀椀氀케툀]|昀[昀椀氀케툀](?=\s?\p{Script=Latin})/gu
const TURNED_SIGNS = new Map([...'昀椀氀'].map((sign, at) => [sign, 'fil'[at]!]))
  .set('케', 'fi')
  .set('툀', 'fl')

export const withTurnedSigns = (text: string): string =>
  text.replace(TURNED, (signs) => signs.replace(/./gu, (sign) => TURNED_SIGNS.get(sign)!))

/** And of the letters of لا, لأ, لإ and لآ, which are drawn as one behind an ل, it writes half of each. */
const HALF_LETTERS = /[䐢䐣䐥䐧]/g

/** A page's signs as people type them: some fonts have others that look the same. */
export const asTyped = (text: string): string =>
  withTurnedSigns(withThaiLetters(withFontSigns(text)))
    .replace(DRAWN_FORMS, (signs) =>
      // An accent that stands alone becomes one above a blank.
      signs.normalize('NFKC').replace(/ (?=\p{M})/gu, ''),
    )
    .replace(BRACKETS, (sign) => (sign === '︵' ? '（' : '）'))
    .replace(HALF_LETTERS, (sign) => String.fromCharCode(0x600 + (sign.charCodeAt(0) % 0x100)))
    .replace(RADICAL, (sign) => RADICALS[RADICALS.indexOf(sign) + 1]!)

/** Only the whole text tells in which language one is written. */
export function withDoors(pages: PdfItem[][]): PdfItem[][] {
  const items = pages.flat()
  const drawn = items.filter(({ text }) => text.includes('⼾'))
  if (drawn.length === 0) return pages
  const isWritten = (signs: RegExp) => items.some(({ text }) => signs.test(text))
  const door = isWritten(KANA) ? '戸' : isWritten(SIMPLIFIED) ? '户' : '戶'
  for (const item of drawn) item.text = item.text.replace(DOOR, door)
  return pages
}

/** The writer of XeTeX's files calls a hyphen by any name that the font has for its form, as in dates. */
const DRAWN_HYPHEN = /\u2011|\u2010(?=[\p{L}\p{N}])/gu

export function withPlainHyphens(pages: PdfItem[][], program: string): PdfItem[][] {
  if (program.includes('xdvipdfmx'))
    for (const item of pages.flat()) item.text = item.text.replace(DRAWN_HYPHEN, '-')
  return pages
}
