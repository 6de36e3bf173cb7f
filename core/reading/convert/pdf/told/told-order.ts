import { isHeading, type PdfBlock } from '../blocks/pdf-block'

/** Browsers number the parts of a page in the order in which it has them. None where a block has several. */
function numberOf({ lines }: PdfBlock): number {
  const [part] = lines[0]!.parts ?? []
  const isOne = lines.every(({ parts, told }) => !told?.cell && parts?.every((id) => id === part))
  return isOne ? Number.parseInt(part ?? '', 10) : Number.NaN
}

/**
 * Where a page ends between the titles of cards that stand side by side and their texts, a browser draws all titles
 * first: puts each text below its own. What stands beside a longer text, as a page's margin does, stays.
 */
export function inToldOrder(blocks: readonly PdfBlock[], program: string): readonly PdfBlock[] {
  if (!/Skia/.test(program)) return blocks
  const ordered: PdfBlock[] = []
  for (const block of blocks) {
    const own = numberOf(block)
    const pageBefore = block.lines[0]!.page - 1
    let place = ordered.length
    for (let at = place - 1; own && at >= 0 && ordered[at]!.lines[0]!.page >= pageBefore; at--) {
      const other = ordered[at]!
      if (other.lines[0]!.page > pageBefore || Number.isNaN(numberOf(other))) continue
      if (!isHeading(other) || numberOf(other) < own) break
      place = at
    }
    ordered.splice(place, 0, block)
  }
  return ordered
}
