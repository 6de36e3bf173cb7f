import type { PDFDocumentProxy } from 'pdfjs-dist'
import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { cellAt } from '../ruled/ruled-grids'
import { gridsIn, type RuledPage, withRuledTables } from '../ruled/ruled-tables'
import { withBlockTables } from '../told/block-tables'
import { toldBoxes } from '../told/told-boxes'
import { OpenPieces, type TextMark, type ToldElements, type ToldPart } from '../told/told-parts'
import { hasSignsApart, withComposedLetters } from './composed-letters'
import { withDrawnBullets } from './drawn-bullets'
import { withDrawnEuros } from './drawn-euros'
import { drawnRulesOf, withoutDrawings } from './drawn-rules'
import { drawnSize, isComplex, type SignOrMark } from './drawn-signs'
import { asTyped, withDoors, withPlainHyphens } from './letter-forms'
import { asFromLeft } from './line-direction'
import { linesOfSigns } from './lines-of-signs'
import { withUnreadable } from './lost-letters'
import { withPdf } from './open-pdf'
import { withFormAnswers } from './pdf-answers'
import { sheetGrids } from './sheet-grid'
import { withThaiMarks } from './thai-forms'
import { withTypedBlanks } from './typed-blanks'
import { withWordsApart } from './words-apart'
import { asWrittenAcross, isWrittenDown } from './written-down'

/** Several at once, since each waits for others of the library's steps. */
const PAGES_AT_ONCE = 8

/** Where letters on both sides of a soft hyphen are drawn as one, the text that stands for them has it. */
const UNDRAWN_HYPHEN = /(?<=[^\u00ad])\u00ad|\u00ad(?=[^\u00ad])/g

const CONTROL = /[^\P{Cc}\s]/gu

export interface PdfItem {
  text: string
  x: number
  /** Position on the page, growing upwards. */
  y: number
  width: number
  size: number
  isBold?: boolean
  /** Whether no blank was drawn before it on its line, if the page draws them. */
  isApart?: boolean | undefined
  /** A whole line, or what was filled in there, that is read from the right. */
  isFromRight?: boolean
  endsLine: boolean
  /** Many programs draw the blank at which a line ends. */
  endsInBlank?: boolean
  /** What it has in common with the rest of its paragraph, if the file knows of any. */
  part?: string | undefined
  /** And what the file says that this is. */
  told?: ToldPart | null | undefined
}

interface PdfText {
  /** The text items of each page with what was filled in, in reading order. */
  pages: PdfItem[][]
  /** What the file says of the program that wrote it. */
  program: string
  /** The pages, from 1, of which the letters were told by what they look like. */
  seen: number[]
}

export const pdfText = (bytes: Uint8Array): Promise<PdfText> =>
  withPdf(bytes, async (document) => {
    const { info } = await document.getMetadata()
    const program = JSON.stringify(info)
    const isSheet = /"Calc"/.test(program)
    const drawn: RuledPage[] = []
    const seen = new Set<number>()
    for (let first = 1; first <= document.numPages; first += PAGES_AT_ONCE) {
      const count = Math.min(PAGES_AT_ONCE, document.numPages - first + 1)
      const numbers = Array.from({ length: count }, (_, index) => first + index)
      drawn.push(
        ...(await Promise.all(numbers.map((number) => pageItems(document, number, seen, isSheet)))),
      )
    }
    const texts = withBlockTables(withRuledTables(drawn, program)).map((items, at) =>
      asFromLeft(items, drawn[at]!.view),
    )
    const pages = withPlainHyphens(withDoors(withBlanks(texts)), program)
    for (const item of pages.flat()) item.text = withUnreadable(item.text)
    return { pages, program, seen: [...seen] }
  })

async function pageItems(
  document: PDFDocumentProxy,
  number: number,
  seen: Set<number>,
  isSheet: boolean,
): Promise<RuledPage> {
  const page = await document.getPage(number)
  const [{ items: drawn, styles }, notes] = await Promise.all([
    page.getTextContent(),
    page.getAnnotations(),
  ])
  if (Object.values(styles).some((font) => 'isSeen' in font && font.isSeen)) seen.add(number)
  const asItems = (some: typeof drawn) =>
    withActualTexts(withThaiMarks(withTypedBlanks(withoutDrawings(some))))
  const quick = asItems(drawn)
  if (isWrittenDown(quick)) {
    page.cleanup()
    const [left = 0, bottom = 0, right = 0, top = 0] = page.view
    const items = asWrittenAcross(quick, top)
    return { items, words: null, grids: [], rules: [], view: [bottom, left, top, right] }
  }
  const readWords = async () =>
    withoutLigatures(
      asItems(withWordsApart((await page.getTextContent({ disableNormalization: true })).items)),
    )
  const areComplex = quick.some(({ text }) => isComplex(text))
  const isTold = !areComplex && quick.some(({ told }) => told)
  const drawnRules = isTold ? null : drawnRulesOf(drawn)
  const { words, rules, ...ruled } = await gridsIn(drawnRules, quick, page.view, readWords)
  const grids = isSheet && ruled.grids.length === 0 ? sheetGrids(drawn) : ruled.grids
  const withAnswers = (items: PdfItem[]) => {
    const whole = withoutFalseBlanks(withComposedLetters(items))
    return withFormAnswers(isTold ? whole : withDrawnBullets(withDrawnEuros(whole, drawn), drawn), [
      ...notes,
      ...toldBoxes(drawn),
    ])
  }
  if (areComplex) {
    const { items } = await page.getTextContent({ includeMarkedContent: true })
    const signs = withoutDrawings(items) as unknown as SignOrMark[]
    const lines = linesOfSigns(signs, page.view, asTyped, (...at) => cellAt(grids, at))
    page.cleanup()
    if (lines) {
      const boxes = toldBoxes(drawn)
      // The dot of a ticked one is no bullet.
      const marked = boxes.length > 0 ? lines : withDrawnBullets(lines, drawn)
      const items = withFormAnswers(marked, [...notes, ...boxes])
      return { items, words: null, grids, rules, view: page.view }
    }
  }
  const items =
    hasSecondFont(quick) || hasSignsApart(quick) ? (words ?? (await readWords())) : quick
  page.cleanup()
  return {
    items: withAnswers(items),
    words: words && items !== words ? withAnswers(words) : null,
    grids,
    rules,
    view: page.view,
  }
}

/**
 * Letters that the text's font lacks are drawn behind a line's others, into the places left free: where these are
 * shows only when each word has its own.
 */
const hasSecondFont = (items: readonly PdfItem[]): boolean =>
  items.some(({ text, x, y, size }, at) => {
    const before = items[at - 1]
    return before?.y === y && x < before.x - size && /^(?![a-z])\p{L}/iu.test(text)
  })

const withoutLigatures = (items: PdfItem[]): PdfItem[] =>
  items.map((item) => ({
    ...item,
    text: item.text.replace(/[\ufb00-\ufb06]/g, (sign) => sign.normalize('NFKC')),
  }))

type DrawnItem = TextItem | ToldElements | (TextMark & { actual?: string | null })

/**
 * A page's items. Fonts draw some letters joined, or in another order than they are read in: the text that a file
 * says such a part stands for is in its place.
 */
function withActualTexts(drawn: readonly DrawnItem[]): PdfItem[] {
  const items: PdfItem[] = []
  /** The part that a text stands for, where its items begin, and how many parts are open within. */
  let part: { text: string; first: number; inner: number } | null = null
  const unseen: { text: string; at: number }[] = []
  const pieces = new OpenPieces()
  for (const each of drawn) {
    if (!('type' in each)) {
      items.push({ ...itemOf(each), ...pieces.innermost })
      continue
    }
    pieces.see(each)
    if ('owners' in each) continue
    if (each.type.startsWith('begin')) {
      if (part) part.inner++
      else if (typeof each.actual === 'string')
        part = { text: each.actual, first: items.length, inner: 0 }
    } else if (part && part.inner-- === 0) {
      const signs = items.splice(part.first)
      const text = asTyped(part.text).replace(UNDRAWN_HYPHEN, '')
      if (!text) items.push(...(isDrawnAgain(signs, items) ? [] : signs))
      else if (signs.length > 0) items.push(...inPlaceOf(signs, text))
      else if (/[\p{L}\p{M}]/u.test(text)) unseen.push({ text, at: items.length })
      part = null
    }
  }
  for (const { text, at } of unseen.reverse()) {
    const [before, behind] = [items[at - 1], items[at]]
    if (before && behind && !before.endsLine && Math.abs(before.y - behind.y) < 1)
      items.splice(at, 0, unseenSign(text, before, behind))
  }
  return items
}

/** Some programs make letters bold by drawing them twice, and say that the second ones stand for nothing. */
function isDrawnAgain(signs: readonly PdfItem[], items: readonly PdfItem[]): boolean {
  const textOf = (some: readonly PdfItem[]) => some.map(({ text }) => text).join('')
  return signs.length > 0 && textOf(items.slice(-signs.length)) === textOf(signs)
}

/** Of the text's size: a letter with a blank is wider. */
const LETTER = 0.85

/**
 * Some fonts call a letter or an accent a blank: it stands between what was drawn before and behind it, and a
 * real blank there mostly before it.
 */
function unseenSign(text: string, before: PdfItem, next: PdfItem): PdfItem {
  const x = before.x + before.width
  const width = Math.max(0, next.x + (next.text.trim() ? 0 : next.width) - x)
  const hasBlank = width > LETTER * next.size
  return { ...next, text: hasBlank ? ` ${text}` : text, x, width, endsLine: false }
}

/** The text takes the room of all its signs. Blanks around them, and the end of a line, stay where they are. */
function inPlaceOf(signs: PdfItem[], text: string): PdfItem[] {
  const written = signs.filter((sign) => sign.text.trim())
  const widest = written.toSorted((a, b) => b.width - a.width)[0]
  if (!widest) return signs
  const x = Math.min(...written.map((sign) => sign.x))
  const end = Math.max(...written.map((sign) => sign.x + sign.width))
  const first = signs.indexOf(written[0]!)
  const last = signs.indexOf(written.at(-1)!)
  const [before = ''] = /^\s*/.exec(written[0]!.text) ?? []
  const [behind = ''] = /\s*$/.exec(written.at(-1)!.text) ?? []
  const { endsLine, endsInBlank } = signs[last]!
  const whole: PdfItem = { ...widest, text: before + text + behind, x, width: end - x, endsLine }
  if (endsInBlank !== undefined) whole.endsInBlank = endsInBlank
  // Where an accent is drawn first, the line above it ends there.
  const isNewLine = signs.slice(first, last).some((sign) => sign.endsLine)
  const lineEnd = { ...whole, text: '', y: Number.NaN, endsLine: true }
  return [
    ...signs.slice(0, first),
    ...(isNewLine ? [lineEnd] : []),
    whole,
    ...signs.slice(last + 1),
  ]
}

/**
 * Some Korean fonts have a control sign for their blanks. A font that numbers its letters in its own order has
 * others, too.
 */
function withBlanks(pages: PdfItem[][]): PdfItem[][] {
  const items = pages.flat()
  const signs = new Set(items.flatMap(({ text }) => text.match(CONTROL) ?? []))
  signs.delete('\0')
  if (signs.size === 1 && signs.has('\x01'))
    for (const item of items) item.text = item.text.replaceAll('\x01', ' ')
  return pages
}

/**
 * Browsers draw a word's soft hyphens as blanks without a width, and where a sign stands out of order, as many of
 * Hindi do, the library sees a blank: "infor mation" would be two words.
 */
const withoutFalseBlanks = (items: PdfItem[]): PdfItem[] =>
  items.map((item, at) => {
    const before = items[at - 1]
    if (!before || !/^ /.test(item.text) || !/\S$/.test(before.text)) return item
    if (Math.abs(before.y - item.y) > 1) return item
    const isFalse =
      item.text === ' '
        ? Math.min(item.width, roomBehind(before, item)) < item.size / 8
        : Math.abs(item.x - before.x - before.width) < item.size / 20
    return isFalse ? { ...item, text: item.text.slice(1) } : item
  })

/** A blank may begin where the letter does whose accent stands before it. */
const roomBehind = (before: PdfItem, blank: PdfItem): number =>
  blank.x + blank.width - before.x - before.width

function itemOf(item: TextItem): PdfItem {
  const [x = 0, y = 0] = item.transform.slice(4)
  return {
    text: asTyped(item.str),
    x,
    y,
    width: item.width,
    size: drawnSize(item.transform) || item.height,
    isBold: 'isBold' in item && item.isBold === true,
    isApart: 'isApart' in item ? item.isApart === true : undefined,
    endsLine: Boolean(item.hasEOL),
    endsInBlank:
      (item.hasEOL as unknown) === 'blank' || ('isDrawn' in item && item.isDrawn === true),
  }
}
