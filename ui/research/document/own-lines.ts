import type { SourceFormat } from '../../../core/reading/model/formats'
import { blockRuns, type MarkdownBlock } from '../../../core/records/model/markdown-blocks'

/** Of a PDF's usual line: one that the paper's edge ended is longer. */
const SHORT = 0.6

/**
 * Whether a block's lines stand by themselves on the page, as an address's do. What a plain text, a Word file or a web
 * page breaks is meant so; a PDF's paragraphs have a break wherever the paper ended a line, and Markdown's may have.
 */
export function keepsLines(
  blocks: readonly MarkdownBlock[],
  format: SourceFormat,
): (block: MarkdownBlock) => boolean {
  if (format === 'txt' || format === 'docx' || format === 'html') return isText
  if (format !== 'pdf') return () => false
  const widths = new Map(blocks.map((block) => [block, widthsOf(block)]))
  const all = [...widths.values()].flat().sort((a, b) => a - b)
  const usual = all[Math.floor(all.length * 0.75)] ?? 0
  return (block) => isText(block) && widths.get(block)!.every((width) => width < SHORT * usual)
}

const isText = ({ kind }: MarkdownBlock): boolean => kind === 'paragraph' || kind === 'item'

/** How long its lines are, but for the last one. */
function widthsOf(block: MarkdownBlock): number[] {
  if (!isText(block)) return []
  const text = blockRuns(block).map((run) => run.text)
  const lines = text.join('').split('\n')
  return lines.slice(0, -1).map((line) => line.trim().length)
}
