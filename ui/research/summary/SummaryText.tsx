/*
 * Turns the summary's Markdown body into blocks and gives SummaryBlocks a function that draws the
 * runs within them. Ids found in a run are looked up in two maps built here: general tags become a
 * GeneralChip, cited Notes an EvidenceChip with what useEvidence resolved for them.
 */
import { useMemo } from 'react'
import { transcriptNoteRef } from '../../../core/kernel/model/evidence'
import { parseMarkdown } from '../../../core/records/model/markdown-blocks'
import type { SummaryRecord } from '../../../core/records/model/summary-records'
import type { ViewProps } from '../../kit/view'
import { EvidenceChip } from '../kit/EvidenceChip'
import { RunPieces } from '../kit/RunPieces'
import { SummaryBlocks } from '../kit/SummaryBlocks'
import { keyOf, useEvidence } from '../kit/use-evidence'
import { GeneralChip } from '../notes/TagChip'

interface SummaryTextProps extends Pick<ViewProps, 'onOpenView'> {
  summary: Pick<SummaryRecord, 'body' | 'citations' | 'dimensions'>
}

/** A summary as its readers see it. */
export function SummaryText({ summary, onOpenView }: SummaryTextProps) {
  const { body, citations, dimensions } = summary
  // Parsed again when the body changes, not on each render.
  const blocks = useMemo(() => parseMarkdown(body), [body])
  const resolutions = useEvidence(citations)
  const cited = new Map(citations.map((ref) => [ref.id, ref]))
  // Flattens the dimensions, so that a tag's id leads straight to its code and the name of its
  // dimension.
  const tags = new Map(
    dimensions.flatMap(({ name, values }) => values.map((code) => [code.id, { code, name }])),
  )
  return (
    <SummaryBlocks
      blocks={blocks}
      render={(runs, leading) =>
        runs.map((run, at) => (
          <RunPieces
            key={run.start}
            run={run}
            leading={leading && at === 0}
            known={(id) => tags.has(id)}
            marker={(id) => (
              <GeneralChip code={tags.get(id)?.code} dimension={tags.get(id)?.name} />
            )}
            chip={(id) => {
              // An id that the citations don't list still gets a reference and a chip. useEvidence
              // was asked about the citations alone, so `resolved` can be undefined for it.
              const reference = cited.get(id) ?? transcriptNoteRef(id)
              return (
                <EvidenceChip
                  size="sm"
                  reference={reference}
                  resolved={resolutions.get(keyOf(reference))}
                  onOpenView={onOpenView}
                />
              )
            }}
          />
        ))
      }
    />
  )
}
