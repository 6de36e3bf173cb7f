import type { PdfItem } from './pdf-extractor'

/** Of the text's size: where this much is left free, a blank was meant. */
const BLANK = 0.15

/** Marks of footnotes and exponents, which stand above the line that they belong to. */
const RAISED = /^[⁰¹²³⁴-⁹⁺⁻]/

interface Piece {
  text: string
  /** Null for signs that go either way. */
  isRightToLeft: boolean | null
}

/**
 * The text of one printed line. Files hold its pieces as they were drawn: signs
 * of a second font often last, and right-to-left words from the left.
 */
export function lineText(items: readonly PdfItem[]): string {
  const written = items.filter(({ text }) => text.trim())
  const onLine = written.filter(({ text }) => !RAISED.test(text))
  const isOneLine = onLine.every(({ y, size }) => Math.abs(y - onLine[0]!.y) < size / 4)
  const isAsRead = written.every(
    (item, at) => !item.isRightToLeft && !stepsBack(item, written[at - 1]),
  )
  return isOneLine && !isAsRead
    ? inReadingOrder(piecesOf(written))
    : // The end of a line isn't always seen.
      items.map((item, at) => (stepsBack(item, items[at - 1]) ? ' ' : '') + item.text).join('')
}

/** By more than an accent does. */
const stepsBack = ({ x, size }: PdfItem, before: PdfItem | undefined): boolean =>
  before !== undefined && x < before.x - size / 2

/** From left to right, with the blanks between them. */
function piecesOf(items: PdfItem[]): Piece[] {
  let end = Number.POSITIVE_INFINITY
  return items
    .toSorted((a, b) => a.x - b.x)
    .flatMap(({ text, x, width, size, isRightToLeft }) => {
      const piece = { text, isRightToLeft: /[\p{L}\p{N}]/u.test(text) ? isRightToLeft : null }
      const isApart = x - end > BLANK * size
      end = x + width
      return isApart ? [{ text: ' ', isRightToLeft: null }, piece] : [piece]
    })
    .map((piece, at, all) => {
      if (!RAISED.test(piece.text)) return piece
      // It belongs to the word that it touches, on either side.
      const [before, behind] = [all[at - 1], all[at + 1]]
      return { ...piece, isRightToLeft: before?.isRightToLeft ?? behind?.isRightToLeft ?? null }
    })
}

/** Words of the other direction keep their order within the line's own. */
function inReadingOrder(pieces: Piece[]): string {
  const lettersOf = (direction: boolean) =>
    pieces.reduce((sum, each) => sum + (each.isRightToLeft === direction ? each.text.length : 0), 0)
  const ofLine = lettersOf(true) > lettersOf(false)
  /** The direction of the next letters, for each piece. */
  const next: boolean[] = []
  for (let at = pieces.length - 1; at >= 0; at--)
    next[at] = pieces[at]!.isRightToLeft ?? next[at + 1] ?? ofLine

  const runs: { isRightToLeft: boolean; texts: string[] }[] = []
  for (const [at, { text, isRightToLeft: own }] of pieces.entries()) {
    const before = runs.at(-1)
    const isRightToLeft = own ?? (before?.isRightToLeft === next[at] ? next[at]! : ofLine)
    if (before?.isRightToLeft === isRightToLeft) before.texts.push(text)
    else runs.push({ isRightToLeft, texts: [text] })
  }
  const read = (ofLine ? runs.toReversed() : runs).map(({ isRightToLeft, texts }) => ({
    isRightToLeft,
    text: (isRightToLeft ? texts.toReversed() : texts).join(''),
  }))
  const last = read.at(-1)
  // The end of a sentence, not 0.12.
  if (ofLine && last && !last.isRightToLeft)
    last.text = last.text.replace(/^([.,:;!]+)(\d.*)$/, '$2$1')
  const isMirrored = beginsWithEnd(read.map((run) => (run.isRightToLeft ? run.text : '')).join(''))
  return read
    .map(({ isRightToLeft, text }) => (isRightToLeft && isMirrored ? mirrored(text) : text))
    .join('')
}

/** Each beside its other half. */
const BRACKETS = '()[]{}«»‹›'
const BRACKET = /[()[\]{}«»‹›]/g

/** Some programs write the brackets that are drawn and not those that were typed: `)yes(` is `(yes)`. */
function beginsWithEnd(text: string): boolean {
  const [first = '(', ...others] = text.match(BRACKET) ?? []
  return BRACKETS.indexOf(first) % 2 === 1 && others.length > 0
}

const mirrored = (text: string): string =>
  text.replace(BRACKET, (sign) => BRACKETS[BRACKETS.indexOf(sign) ^ 1]!)
