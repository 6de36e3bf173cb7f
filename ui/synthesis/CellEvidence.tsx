/*
 * Shows the citations behind one cell of the matrix as two rows of chips, those that support the
 * Finding and those that contradict it. The caller passes the cell and its state in words, and the
 * chips' contents are looked up here. A cell that is not applicable or not mentioned also gets a
 * sentence that explains it.
 */
import type { EvidenceRef } from '../../core/kernel/model/evidence'
import { UNTITLED_FINDING } from '../../core/records/model/finding-body'
import type { MatrixCell } from '../../core/records/model/synthesis-records'
import { IconButton } from '../kit/Button'
import type { ViewProps } from '../kit/view'
import { CitedRow } from '../research/kit/CitedRow'
import { EvidenceChip } from '../research/kit/EvidenceChip'
import { keyOf, useEvidence } from '../research/kit/use-evidence'

interface CellEvidenceProps extends Pick<ViewProps, 'onOpenView'> {
  headline: string
  session: string
  cell: MatrixCell
  /** The cell's state in words. */
  state: string
  onClose(): void
}

/** What one Session says to one Finding. */
export function CellEvidence(props: CellEvidenceProps) {
  const { headline, session, cell, state, onOpenView, onClose } = props
  const { supports, contradicts } = cell
  // One list for both roles, so that a single lookup serves the chips of both rows.
  const cited = [...supports, ...contradicts]
  const resolutions = useEvidence(cited)
  // Until a reference has its entry in the map, `get` gives undefined and the chip is drawn
  // without a resolution.
  const chip = (ref: EvidenceRef) => (
    <EvidenceChip
      size="sm"
      reference={ref}
      resolved={resolutions.get(keyOf(ref))}
      onOpenView={onOpenView}
    />
  )
  // A not-applicable cell can still hold citations. The sentence then says so, and the rows below
  // still receive them.
  return (
    <section className="qm-cell-evidence" aria-label="Evidence in this cell">
      <header>
        <code>{session}</code> ×{' '}
        <strong className="qm-cut" title={headline}>
          {headline || UNTITLED_FINDING}
        </strong>
        <span className="qm-quiet-text">{state}</span>
        <IconButton icon="close" size={14} label="Close" onClick={onClose} />
      </header>
      {cell.state === 'not-applicable' && (
        <p className="qm-quiet-text">
          Marked not applicable on this Finding, so left out of its count
          {cited.length > 0 ? ', though it cites their notes.' : '.'}
        </p>
      )}
      {cell.state === 'not-mentioned' && (
        <p className="qm-quiet-text">
          {`No note from ${session} is cited on this Finding. Drag one from the uncited notes onto the Finding to cite it.`}
        </p>
      )}
      <CitedRow label="Supports" evidence={supports.map((ref) => ({ ref }))} chip={chip} />
      <CitedRow label="Contradicts" evidence={contradicts.map((ref) => ({ ref }))} chip={chip} />
    </section>
  )
}
