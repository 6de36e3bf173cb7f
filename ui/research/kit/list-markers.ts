import type { MarkdownBlock } from '../../../core/records/model/markdown-blocks'

/**
 * For each block what stands before its text: a list item's bullet or number.
 * Numbers are counted, not read, from 1 in each unbroken list.
 */
export function listMarkers(blocks: readonly MarkdownBlock[]): (string | undefined)[] {
  /** The list that goes on at each depth. */
  let open: ({ ordered: boolean; count: number } | undefined)[] = []
  return blocks.map((block) => {
    if (block.kind !== 'item') {
      open = []
      return undefined
    }
    const { ordered, depth } = block
    const last = open[depth]
    const count = last?.ordered === ordered ? last.count + 1 : 1
    open.length = depth
    open[depth] = { ordered, count }
    return ordered ? `${count}.` : '•'
  })
}
