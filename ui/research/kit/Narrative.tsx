/*
 * Parses a text as Markdown and draws its blocks, passing cited notes to `chip`. No code counts as
 * known here, so any citation that isn't a note appears as an unknown token.
 */
import { type ReactNode, useMemo } from 'react'
import { parseMarkdown } from '../../../core/records/model/markdown-blocks'
import { RunPieces } from './RunPieces'
import { SummaryBlocks } from './SummaryBlocks'

/** A written text whose citations of Notes are drawn by `chip`. */
export function Narrative({
  text,
  chip = () => null,
}: {
  text: string
  /**
   * Without it, a citation leaves no chip in the text.
   */
  chip?: (note: string) => ReactNode
}) {
  const blocks = useMemo(() => parseMarkdown(text), [text])
  return (
    <SummaryBlocks
      blocks={blocks}
      render={(runs) =>
        runs.map((run) => (
          <RunPieces
            key={run.start}
            run={run}
            known={() => false}
            marker={() => null}
            chip={chip}
          />
        ))
      }
    />
  )
}
