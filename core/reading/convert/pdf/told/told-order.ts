import type { PdfBlock } from '../blocks/pdf-block'

/** Browsers number the parts of a text in the order in which it has them. None for headers and footers. */
export const numberOfPart = (part: string | undefined): number => Number.parseInt(part ?? '', 10)

const numberOf = ({ lines }: PdfBlock): number =>
  Math.min(...lines.map(({ parts }) => numberOfPart(parts?.[0])))

/**
 * A browser draws a page's texts before those of the next one: what stands side by side, as cards, would be mixed where
 * a page ends between them. Gives the order of the text itself, with headers and footers behind what they followed.
 */
export function inToldOrder(blocks: readonly PdfBlock[], program: string): readonly PdfBlock[] {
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
