import { type MarkdownBlock, parseMarkdown } from '../../records/model/markdown-blocks'

/** `level` is a heading's, 2 for the section's own; 0 for any other block. */
export type SectionBlock = MarkdownBlock & { level: number }

/** `top` is the highest heading level that the section writes, see `sectionTop`. */
export const sectionBlocks = (markdown: string, top: number | null): SectionBlock[] =>
  parseMarkdown(markdown).map((block) =>
    block.kind === 'heading'
      ? { ...block, level: Math.min(6, 2 + block.level - (top ?? block.level)) }
      : { ...block, level: 0 },
  )
