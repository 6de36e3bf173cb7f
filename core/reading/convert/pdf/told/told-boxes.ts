import { boundsOf, drawnPaths } from '../drawn/drawn-rules'
import type { PdfNote } from '../drawn/pdf-answers'
import { OpenPieces, type ToldElements } from './told-parts'

/** The boxes of a web page that was printed as it was filled in: they are drawn, and the file says which are ticked. */
export function toldBoxes(drawn: readonly object[]): PdfNote[] {
  const page = drawn.find((each): each is ToldElements => 'owners' in each)
  const elementAt = (piece: number | undefined) => page?.elements[page.owners[piece ?? -1] ?? '']
  if (!page || !Object.values(page.elements).some(({ isTicked }) => isTicked)) return []
  const pieces = new OpenPieces()
  pieces.see(page)
  const boxes = new Map<number, PdfNote>()
  for (const path of drawnPaths(drawn)) {
    const { isBox, isTicked } = elementAt(path.piece) ?? {}
    if (!isBox) continue
    const { x, end, bottom, top } = boundsOf(path)
    const [left, low, right, high] = boxes.get(path.piece!)?.rect ?? [x, bottom, end, top]
    boxes.set(path.piece!, {
      subtype: 'Widget',
      checkBox: true,
      exportValue: 'on',
      fieldValue: isTicked ? 'on' : 'off',
      rect: [Math.min(left, x), Math.min(low, bottom), Math.max(right, end), Math.max(high, top)],
      piece: pieces.pieceAt(path.piece!),
    })
  }
  return [...boxes.values()]
}
