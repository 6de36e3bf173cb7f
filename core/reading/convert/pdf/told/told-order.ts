import type { PdfBlock } from '../blocks/pdf-block'
import { IN_FIGURE } from './told-parts'

/** Browsers number the parts of a text in the order in which it has them. None for headers and footers. */
export const numberOfPart = (part: string | undefined): number => Number.parseInt(part ?? '', 10)

const numberOf = ({ lines }: PdfBlock): number =>
  Math.min(...lines.map(({ parts }) => numberOfPart(parts?.[0])))

/**
 * A browser draws a page's texts before those of the next one: what stands side by side, as cards, would be mixed where
 * a page ends between them. Gives the order of the text itself, with headers and footers behind what they followed.
 */
export function inToldOrder(blocks: readonly PdfBlock[], program: string): readonly PdfBlock[] {
  if (/LibreOffice/.test(program)) return withCaptionsInPlace(blocks)
  if (!/Skia/.test(program)) return blocks
  let last = 0
  return blocks
    .map((block) => {
      last = numberOf(block) || last
      return { block, place: last }
    })
    .sort((one, other) => one.place - other.place)
    .map(({ block }) => block)
}

/** LibreOffice draws the captions of pictures behind a page's footer: each goes before the text that stands below it. */
function withCaptionsInPlace(blocks: readonly PdfBlock[]): readonly PdfBlock[] {
  const isCaption = ({ lines }: PdfBlock) => lines[0]!.parts?.[0]?.endsWith(IN_FIGURE)
  if (!blocks.some(isCaption)) return blocks
  const placed = blocks.filter((block) => !isCaption(block))
  for (const caption of blocks.filter(isCaption)) {
    const { page, y, x, end } = caption.lines[0]!
    const isBelow = ({ lines }: PdfBlock) =>
      lines[0]!.page === page &&
      lines[0]!.y < y &&
      lines.some((line) => line.page === page && line.x < end && line.end > x)
    const last = placed.findLastIndex(({ lines }) => lines[0]!.page <= page)
    const next = placed.findIndex(isBelow)
    placed.splice(next < 0 ? last + 1 : next, 0, caption)
  }
  return placed
}
