import type { PDFDocumentProxy } from 'pdfjs-dist'
import { cellAt } from '../ruled/ruled-grids'
import { gridsIn, type RuledPage, withRuledTables } from '../ruled/ruled-tables'
import { withBlockTables } from '../told/block-tables'
import { toldBoxes } from '../told/told-boxes'
import { withActualTexts } from './actual-texts'
import { hasSignsApart, withComposedLetters } from './composed-letters'
import { withDrawnBullets } from './drawn-bullets'
import { withDrawnEuros } from './drawn-euros'
import { drawnRulesOf, withoutDrawings } from './drawn-rules'
import { isComplex, type SignOrMark } from './drawn-signs'
import { withFirstLetters } from './first-letters'
import { withLateBlocks } from './late-blocks'
import { withLatePieces } from './late-pieces'
import { asTyped, withDoors, withPlainHyphens } from './letter-forms'
import { asFromLeft } from './line-direction'
import { linesOfSigns } from './lines-of-signs'
import { withPdf } from './open-pdf'
import { withFormAnswers } from './pdf-answers'
import type { PdfItem } from './pdf-item'
import { sheetGrids } from './sheet-grid'
import { withThaiMarks } from './thai-forms'
import { withTypedBlanks } from './typed-blanks'
import { withUnreadable } from './unreadable'
import { withWordsApart } from './words-apart'
import { asWrittenAcross, isWrittenDown } from './written-down'

/** Several at once, since each waits for others of the library's steps. */
const PAGES_AT_ONCE = 8

const CONTROL = /[^\P{Cc}\s]/gu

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
    withLateBlocks(
      withFirstLetters(
        withLatePieces(withActualTexts(withThaiMarks(withTypedBlanks(withoutDrawings(some))))),
      ),
    )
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
