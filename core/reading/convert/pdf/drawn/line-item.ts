import { raised } from '../../markdown-text'
import { isBlank, type Sign } from './drawn-signs'
import { type Piece, signPiece, textOfPieces } from './from-right'
import type { PdfItem } from './pdf-extractor'
import { isRaised, touchesWord } from './raised-signs'
import type { SeenLine } from './seen-lines'
import { gapBefore, isTyped } from './typed-gaps'

/** A line as it was typed. */
export function itemOf(
  line: SeenLine,
  hasBlanks: boolean,
  isPageFromRight: boolean,
  isBelowArabic: boolean,
): PdfItem {
  const { signs, y, size, isFromRight } = line
  /** Those of a table's cells are read each for itself. */
  const cells: Piece[][] = [[]]
  const add = (text: string, { at, isTurned }: Sign) =>
    cells.at(-1)!.push(signPiece(text, at, isTurned))
  for (const [place, sign] of signs.entries()) {
    const gap = gapBefore(line, place, hasBlanks)
    if (gap === 'cell') cells.push([])
    else if (gap === 'blank') add(' ', { ...sign, isTurned: false })
    if (isBlank(sign)) {
      if (isTyped(line, place)) add(' ', sign)
    } else {
      const isMark = isRaised(sign, line) && touchesWord(line, place, hasBlanks)
      add(isMark ? raised(sign.text) : sign.text, sign)
    }
  }
  const written = signs.filter((sign) => !isBlank(sign))
  const x = written.reduce((least, sign) => Math.min(least, sign.x), written[0]!.x)
  const end = written.reduce((most, sign) => Math.max(most, sign.end), x)
  const isOneCell = cells.length === 1
  const texts = cells.map((pieces) =>
    textOfPieces(
      pieces,
      isOneCell ? isFromRight : isPageFromRight || isMostlyFromRight(pieces),
      isBelowArabic && isOneCell,
    ).trim(),
  )
  const text = (isPageFromRight ? texts.reverse() : texts).join(' ')
  return { text, x, y, width: end - x, size, isFromRight, endsLine: true }
}

const isMostlyFromRight = (pieces: readonly Piece[]): boolean =>
  pieces.reduce((more, { kind }) => more + (kind === 'R' ? 1 : kind === 'L' ? -1 : 0), 0) > 0
