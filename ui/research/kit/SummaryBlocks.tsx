import type { ReactNode } from 'react'
import type { InlineRun } from '../../../core/records/model/inline-runs'
import type { MarkdownBlock } from '../../../core/records/model/markdown-blocks'
import { listMarkers } from './list-markers'
import { MarkdownElement } from './MarkdownElement'

interface SummaryBlocksProps {
  blocks: readonly MarkdownBlock[]
  /** `leading`: these runs open a list item. */
  render(runs: readonly InlineRun[], leading: boolean): ReactNode
}

/** Nothing is cited in a code block. */
const asWritten = (runs: readonly InlineRun[]) => runs.map(({ text }) => text).join('')

/** A written text that cites its evidence: a summary, or a Finding's or an Insight's narrative. */
export function SummaryBlocks({ blocks, render }: SummaryBlocksProps) {
  const markers = listMarkers(blocks)
  return (
    <div className="qm-markdown qm-selectable">
      {blocks.map((block, at) => (
        <MarkdownElement
          key={block.start}
          block={block}
          marker={markers[at]}
          render={block.kind === 'code' ? asWritten : render}
        />
      ))}
    </div>
  )
}
