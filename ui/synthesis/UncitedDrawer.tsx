/*
 * Shows a Study's uncited notes by group, with counts, from data its caller reads and passes in.
 * Each group is cut into blocks of 20 cards, and a block takes a function that makes its cards, so
 * they needn't be built before they are wanted. From a card, data leaves in two ways: a drag hands
 * its reference and words to `startDrag`, and a double-click looks the reference up and passes the
 * view found to `onOpenView`.
 */
import { figure } from '../../core/base/text'
import type { ResearchResolution } from '../../core/records/model/evidence-records'
import type { UncitedNote, UncitedNotes } from '../../core/records/model/synthesis-records'
import { quillmoor } from '../bridge/quillmoor'
import { IconButton } from '../kit/Button'
import { placedView, type ViewProps } from '../kit/view'
import { inBlocks, NearBlock } from '../research/kit/NearBlock'
import { startDrag } from './evidence-drag'
import './uncited.css'

interface UncitedDrawerProps extends Pick<ViewProps, 'onOpenView'> {
  /** Null while they are read. */
  notes: UncitedNotes | null
  onClose(): void
}

/** Cards that come into the page together. */
const BLOCK = 20
/** About as high as one is, with the gap below it. */
const CARD_PX = 150
/**
 * Added once to each group's estimated height: 3 notes give 3 × 150 + 28 = 478px. It stands in
 * until the browser remembers a real height, so a wrong guess shifts the scrollbar, not the layout
 * of the cards.
 */
const HEADING_PX = 28

/** Evidence that the synthesis hasn't used, to be dragged onto Findings. */
export const UncitedDrawer = ({ notes, onClose, onOpenView }: UncitedDrawerProps) => (
  <section className="qm-uncited" aria-label="Uncited notes">
    <header>
      <div>
        <h2>Uncited notes</h2>
        <p className="qm-quiet-text">
          {notes
            ? `${figure(notes.uncited)} of ${figure(notes.total)} notes no Finding cites`
            : 'Loading…'}
        </p>
      </div>
      <IconButton
        icon="close"
        size={14}
        label="Close uncited notes"
        title="Close"
        onClick={onClose}
      />
    </header>
    <p className="qm-quiet-text">Drag a note onto a Finding to cite it.</p>
    {notes?.uncited === 0 && (
      <p>
        {notes.total > 0 ? 'Every note is cited by a Finding.' : 'This Study has no notes yet.'}
      </p>
    )}
    {notes?.groups.map((group, at) => (
      <section
        key={group.key}
        aria-label={group.label}
        style={{ containIntrinsicHeight: `auto ${group.notes.length * CARD_PX + HEADING_PX}px` }}
      >
        <h3>
          {group.label} <span className="qm-quiet-text">{figure(group.notes.length)}</span>
        </h3>
        {inBlocks(group.notes, BLOCK).map((block, place) => (
          <NearBlock
            // biome-ignore lint/suspicious/noArrayIndexKey: a block is its place
            key={place}
            className="qm-uncited-cards"
            needed={at + place === 0}
            height={block.length * CARD_PX}
          >
            {() =>
              block.map((note) => (
                <UncitedCard key={note.ref.id} uncited={note} onOpenView={onOpenView} />
              ))
            }
          </NearBlock>
        ))}
      </section>
    ))}
  </section>
)

function UncitedCard({
  uncited,
  onOpenView,
}: { uncited: UncitedNote } & Pick<ViewProps, 'onOpenView'>) {
  const { ref, note, origin, sessions } = uncited
  // Either may be empty: the text leads and the quote takes its place, so the quote gets a line of
  // its own only when both are there.
  const { text, quote } = note
  const open = async () => {
    // One reference is sent, so the first answer is its own. An empty answer leaves `found`
    // undefined, which the check below treats like evidence that isn't available: nothing opens.
    const [found] = (await quillmoor.workspace.evidence([ref])) as ResearchResolution[]
    if (found?.status !== 'available') return
    onOpenView(placedView(found.open))
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a Finding's editor cites by keyboard
    <div
      className="qm-uncited-card"
      draggable
      title="Drag onto a Finding to cite it; double-click to open it"
      onDragStart={(event) => startDrag(event, { ref, label: text || quote })}
      onDoubleClick={() => open().catch(() => {})}
    >
      <p>{text || quote}</p>
      {text && quote && <q>{quote}</q>}
      <p className="qm-quiet-text">
        {sessions.length > 0 && <code>{`${sessions.join(', ')} `}</code>}
        {origin}
      </p>
    </div>
  )
}
