import { type CSSProperties, createElement, type HTMLAttributes, type ReactNode } from 'react'
import type { InlineRun } from '../../../core/records/model/inline-runs'
import type { MarkdownBlock } from '../../../core/records/model/markdown-blocks'
import './markdown.css'

interface MarkdownElementProps extends Omit<HTMLAttributes<HTMLElement>, 'className'> {
  block: MarkdownBlock
  /** From `listMarkers`. */
  marker: string | undefined
  /** For a table's row. */
  row?(cells: readonly InlineRun[][]): HTMLAttributes<HTMLTableRowElement>
  /** `leading`: these runs open a list item. */
  render(runs: readonly InlineRun[], leading: boolean): ReactNode
}

/** One block of a Markdown text; its headings stand below the page's own. */
export function MarkdownElement({ block, marker, row, render, ...element }: MarkdownElementProps) {
  switch (block.kind) {
    case 'heading':
      return createElement(`h${Math.min(block.level + 1, 6)}`, element, render(block.runs, false))
    case 'paragraph':
      return <p {...element}>{render(block.runs, false)}</p>
    case 'quote':
      return <blockquote {...element}>{render(block.runs, false)}</blockquote>
    case 'code':
      return <pre {...element}>{render(block.runs, false)}</pre>
    case 'rule':
      return <hr />
    case 'item':
      return (
        <div
          {...element}
          className="qm-markdown-item"
          style={{ '--depth': block.depth } as CSSProperties}
        >
          <span className="qm-markdown-marker">{marker}</span>
          <div>{render(block.runs, true)}</div>
        </div>
      )
    case 'table':
      return (
        // Its columns stand from the side on which its language begins.
        <table dir="auto" {...element}>
          <tbody>
            {block.rows.map((cells, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: rows of a text have no other name
              <tr key={at} {...row?.(cells)}>
                {cells.map((cell, column) =>
                  createElement(at === 0 ? 'th' : 'td', { key: column }, render(cell, false)),
                )}
              </tr>
            ))}
          </tbody>
        </table>
      )
  }
}
