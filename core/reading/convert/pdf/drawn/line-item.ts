import { raised } from '../../markdown-text'
import { isBlank, type Sign } from './drawn-signs'
import { type Piece, signPiece, textOfPieces } from './from-right'
import type { PdfItem } from './pdf-item'
import { isRaised, touchesWord } from './raised-signs'
import type { SeenLine } from './seen-lines'
import { gapBefore, isTyped } from './typed-gaps'

/** A line as it was typed, with an item for each of a table's cells, in the order in which they are read. */
export function cellItems(
  line: SeenLine,
  hasBlanks: boolean,
  isPageFromRight: boolean,
  isBelowArabic: boolean,
): PdfItem[] {
  const { signs, y, size, isFromRight } = line
  /** Each is read for itself. */
  const cells: Cell[] = []
  const begin = () =>
    cells.push({
      ...{ pieces: [], x: Number.POSITIVE_INFINITY, end: Number.NEGATIVE_INFINITY, first: null },
    })
  begin()
  const add = (text: string, { at, isTurned }: Sign) =>
    cells.at(-1)!.pieces.push(signPiece(text, at, isTurned))
  for (const [place, sign] of signs.entries()) {
    const gap = gapBefore(line, place, hasBlanks)
    if (gap === 'cell') begin()
    else if (gap === 'blank') add(' ', { ...sign, isTurned: false })
    if (isBlank(sign)) {
      if (isTyped(line, place)) add(' ', sign)
      continue
    }
    const isMark = isRaised(sign, line) && touchesWord(line, place, hasBlanks)
    add(isMark ? raised(sign.text) : sign.text, sign)
    const cell = cells.at(-1)!
    cell.x = Math.min(cell.x, sign.x)
    cell.end = Math.max(cell.end, sign.end)
    if (!cell.first || (sign.told && !cell.first.told)) cell.first = sign
  }
  const written = cells.filter(({ x }) => x < Number.POSITIVE_INFINITY)
  const isOneCell = written.length === 1
  return (isPageFromRight ? written.reverse() : written).map(({ pieces, x, end, first }, at) => {
    const text = textOfPieces(
      hasBlanks ? pieces : withStopsOfWords(pieces),
      isOneCell ? isFromRight : isPageFromRight || isMostlyFromRight(pieces),
      isBelowArabic && isOneCell,
    ).trim()
    const endsLine = at === written.length - 1
    const item = {
      text: endsLine ? text : `${text} `,
      x,
      y,
      width: end - x,
      size,
      isFromRight,
      endsLine,
      part: first!.part,
      told: first!.told,
    }
    return endsLine ? { ...item, endsInBlank: isBlank(signs.at(isFromRight ? 0 : -1)!) } : item
  })
}

interface Cell {
  pieces: Piece[]
  x: number
  end: number
  /** The sign that tells what it is a part of. */
  first: Sign | null
}

/** As in "a .docx": all others are a sentence's last word. */
const FILE_TYPE = /(?:^| )(?:[a-z]{2,4}|NET)$/

/** TeX, which draws no blanks, has the stop behind a Latin word on its right, like the word's letters. */
function withStopsOfWords(pieces: readonly Piece[]): Piece[] {
  return pieces.map((piece, at) => {
    const isStop =
      /^[.;]$/.test(piece.kind) &&
      pieces[at - 1]?.kind === 'L' &&
      (pieces[at + 1]?.kind ?? '_') === '_'
    const word = isStop ? pieces.slice(Math.max(0, at - 5), at) : []
    return isStop && !FILE_TYPE.test(word.map(({ text }) => text).join(''))
      ? { ...piece, kind: 'L' }
      : piece
  })
}

const isMostlyFromRight = (pieces: readonly Piece[]): boolean =>
  pieces.reduce((more, { kind }) => more + (kind === 'R' ? 1 : kind === 'L' ? -1 : 0), 0) > 0
