import type { MarkdownBlock } from '../../../core/records/model/markdown-blocks'
import type { Mark } from '../notes/cut-at-marks'

/** For each block with marks on it, by its place in the text, those marks. */
export function marksByBlock(
  blocks: readonly MarkdownBlock[],
  marks: readonly Mark[],
): Record<number, Mark[]> {
  const found: Record<number, Mark[]> = {}
  for (const mark of marks) {
    for (let at = firstAfter(blocks, mark.start); at < blocks.length; at++) {
      if (blocks[at]!.start >= mark.end) break
      const own = found[at]
      if (own) own.push(mark)
      else found[at] = [mark]
    }
  }
  return found
}

/** The first block that ends after an offset. */
function firstAfter(blocks: readonly MarkdownBlock[], offset: number): number {
  let low = 0
  let high = blocks.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (blocks[middle]!.end > offset) high = middle
    else low = middle + 1
  }
  return low
}
