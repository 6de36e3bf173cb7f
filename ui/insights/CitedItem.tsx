/*
 * Renders one citation of an Insight in one of two shapes: a lone evidence chip, or a Finding with
 * its Study, headline, counts and grouped evidence. How a chip looks and what unlinking does are
 * left to the caller.
 */
import type { ReactNode } from 'react'
import type { EvidenceRef } from '../../core/kernel/model/evidence'
import { evidenceGroups } from '../../core/records/model/evidence-groups'
import { UNTITLED_FINDING } from '../../core/records/model/finding-body'
import type { InsightLink } from '../../core/records/model/insight-records'
import { IconButton } from '../kit/Button'
import type { ViewProps } from '../kit/view'
import { CitedRow } from '../research/kit/CitedRow'

interface CitedItemProps extends Pick<ViewProps, 'onOpenView'> {
  link: InsightLink
  /**
   * Passed on to every `CitedRow` as well, so evidence within a Finding is drawn by the same
   * function as a directly cited piece.
   */
  chip(ref: EvidenceRef, size?: 'sm' | 'md'): ReactNode
  onUnlink(): void
}

/** One thing that an Insight rests on; a Finding comes with its own evidence. */
export function CitedItem({ link: { ref, finding }, chip, onOpenView, onUnlink }: CitedItemProps) {
  // Shared by both shapes; for a Finding it drops the citation as a whole, not single pieces of
  // its evidence.
  const unlink = <IconButton icon="close" size={14} label="Stop citing this" onClick={onUnlink} />
  if (!finding)
    return (
      <div className="qm-cited-link">
        {chip(ref, 'md')}
        {unlink}
      </div>
    )
  const { study, headline, count, evidence } = finding
  // Splits the Finding's evidence into supporting, contradicting and any further groups, which
  // bring their own labels and are marked `apart`.
  const { supports, contradicts, apart } = evidenceGroups(evidence)
  // The headline opens the Study's Synthesis with this Finding's id as the note to show. In the
  // line of counts, an empty list of supporting names or exceptions is filtered out, so no stray
  // separator remains.
  return (
    <div className="qm-cited-finding">
      <header>
        <span className="qm-quiet-text">{study.name}</span>
        {unlink}
      </header>
      <h3>
        <button
          type="button"
          title="Show in the Study's Synthesis"
          onClick={() =>
            onOpenView({
              id: 'research.synthesis',
              ref: study.ref,
              title: `${study.name} · Synthesis`,
              at: { time: 0, note: finding.id },
            })
          }
        >
          {headline || UNTITLED_FINDING}
        </button>
      </h3>
      <p className="qm-quiet-text">
        {[
          count.label,
          count.supporting.join(', '),
          count.exceptions.length > 0 && `Except ${count.exceptions.join(', ')}`,
        ]
          .filter(Boolean)
          .join(' · ')}
      </p>
      <CitedRow label="Supports" evidence={supports} chip={chip} />
      <CitedRow label="Contradicts" evidence={contradicts} chip={chip} />
      {apart.map((group) => (
        <CitedRow key={group.label} {...group} chip={chip} apart />
      ))}
    </div>
  )
}
