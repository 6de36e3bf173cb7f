/*
 * Lists the Findings as cards, with the editor in place of the one being edited. A Note dropped on
 * a card is held in `dropped` while that card asks for its role; the answer moves it to `citing`
 * until it is written and the list has been read again. Moves and citations share one chain of
 * changes, each followed by a reload. `chip`, `onMove` and an empty `dropped` are kept the same
 * between draws, which lets the memoised cards skip needless work.
 */
import { type DragEvent, type RefObject, useCallback, useMemo, useState } from 'react'
import { createChain } from '../../core/base/chain'
import { clip } from '../../core/base/text'
import type { EvidenceRef } from '../../core/kernel/model/evidence'
import type { Role } from '../../core/records/model/evidence-groups'
import type { SynthesisRecord } from '../../core/records/model/synthesis-records'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { takeFocus } from '../kit/take-focus'
import { useHeld } from '../kit/use-held'
import { useMoved } from '../kit/use-moved'
import { useStable } from '../kit/use-stable'
import type { ViewProps } from '../kit/view'
import { EvidenceChip } from '../research/kit/EvidenceChip'
import { keyOf, useCited } from '../research/kit/use-evidence'
import type { CitableItem } from './citable'
import { type DraggedNote, droppedNote, NOTE_DRAG } from './evidence-drag'
import { FindingCard } from './FindingCard'
import { FindingEditor } from './FindingEditor'

const DROPPED_LENGTH = 60

/** A Note whose chip isn't there yet. */
interface Citing {
  finding: string
  note: DraggedNote
  role: Role
}

const CITED_AS: Record<Role, string> = { supports: 'Supports:', contradicts: 'Contradicts:' }

interface FindingsProps extends Pick<ViewProps, 'onError' | 'onOpenView'> {
  synthesis: SynthesisRecord
  citable: readonly CitableItem[]
  split: string
  /** The Finding being edited. */
  editing: string | null
  /** The one to look at. */
  focus: string | null
  list: RefObject<HTMLOListElement | null>
  onEdit(id: string): void
  /** Its editor is done; another one may be open already. */
  onEdited(id: string): void
  reload(): Promise<void>
}

/** The Findings in the researcher's order; Notes are dropped on them to be cited. */
export function Findings(props: FindingsProps) {
  const { synthesis, citable, split, editing, focus, list, onEdit, onError, onOpenView } = props
  const { findings } = synthesis
  // The Finding that a Note is being dragged over, for its highlight.
  const [over, setOver] = useState<string | null>(null)
  // Only one Note waits for its role at a time: a second drop, on whichever Finding, replaces the
  // first.
  const [dropped, setDropped] = useState<{ finding: string; note: DraggedNote } | null>(null)
  /** On their way into the Findings. */
  const [citing, setCiting] = useState<readonly Citing[]>([])
  // Two quick actions must not each start from what was shown before the other.
  const [changes] = useState(createChain)
  // Both inputs are memoised, so the hook sees new arrays only when `findings` itself is replaced.
  // The narratives go in too, since they can mention Notes that aren't among the evidence.
  const resolutions = useCited(
    useMemo(() => findings.flatMap(({ evidence }) => evidence.map(({ ref }) => ref)), [findings]),
    useMemo(() => findings.map(({ narrative }) => narrative), [findings]),
  )
  // A new function here redraws every card, so it changes only with the resolutions or
  // `onOpenView`.
  const chip = useCallback(
    (ref: EvidenceRef) => (
      <EvidenceChip
        size="sm"
        reference={ref}
        resolved={resolutions.get(keyOf(ref))}
        onOpenView={onOpenView}
      />
    ),
    [resolutions, onOpenView],
  )
  // Takes a function, so that the work can wait for its turn in the chain. The error is caught
  // before the reload, so the list is read again after a failure as well and shows what is really
  // saved.
  const change = async (work: () => Promise<unknown>) => {
    await changes.run(work).catch(onError)
    await props.reload()
  }
  const [ordered, move] = useMoved(findings, (id, position) =>
    change(() => quillmoor.run('research', 'moveFinding', id, position)),
  )
  const onMove = useStable(move)
  // `shown` can still contain the edited Finding after `findings` has lost it. The `includes` test
  // below then tells the editor that it is gone, instead of the editor vanishing with its text.
  const shown = useHeld(ordered, editing)
  const cite = (role: Role) => {
    if (!dropped) return
    const { finding, note } = dropped
    // Cleared before anything else, so the question goes away as soon as it is answered and can't
    // be answered twice.
    setDropped(null)
    // The Finding may have been deleted while the question stood there; then nothing is written.
    if (!findings.some(({ id }) => id === finding)) return
    // This very object is what gets removed again at the end, so another citation under way stays
    // in the list.
    const now = { finding, note, role }
    setCiting((all) => [...all, now])
    change(async () => {
      // Read within the chain and not taken from the list on show, because the update replaces the
      // whole evidence. With 3 citations and two quick drops, the first writes 4 and the second
      // reads those 4 and writes 5; from the list on show it would write 4 again and lose one.
      const { evidence } = await quillmoor.run('research', 'readFinding', finding)
      // Reduced to reference and role, which is what the update takes. The same list goes along as
      // the state the change started from.
      const cited = evidence.map(({ ref, role }) => ({ ref, role }))
      const more = { evidence: [...cited, { ref: note.ref, role }] }
      // The cleanup after this waits for the reload too, so the status line stays until the new
      // chip can be on the card.
      await quillmoor.run('research', 'updateFinding', finding, more, { evidence: cited })
    }).finally(() => setCiting((all) => all.filter((each) => each !== now)))
  }
  const droppedOn = (id: string) => {
    // More than one Note can be on its way into the same Finding, and each gets its own line.
    const now = citing.filter(({ finding }) => finding === id)
    const asks = dropped?.finding === id
    // Nothing new, so that a Finding isn't drawn again because another one is edited.
    if (now.length === 0 && !asks) return null
    return (
      <>
        {now.map(({ note, role }) => (
          <p key={note.ref.id} className="qm-cite-dropped" role="status">
            {`${CITED_AS[role]} “${clip(note.label, DROPPED_LENGTH)}”`}
          </p>
        ))}
        {asks && (
          <CiteDropped label={dropped.note.label} onCite={cite} onCancel={() => setDropped(null)} />
        )}
      </>
    )
  }
  // Makes one list item a place to drop Notes. The item being edited gets none of these handlers,
  // as its evidence belongs to the draft.
  const target = (id: string) => ({
    onDragOver: (event: DragEvent) => {
      // While dragging, a browser reveals the types but not the data, so the type has to tell
      // whether this is a Note.
      if (!event.dataTransfer.types.includes(NOTE_DRAG)) return
      // Without this the browser refuses the drop, and `onDrop` is not called.
      event.preventDefault()
      event.dataTransfer.dropEffect = 'copy'
      setOver(id)
    },
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      // The event also fires when the pointer moves onto a child of the item; the highlight goes
      // only when the pointer has really left it.
      if (!currentTarget.contains(relatedTarget as Node | null)) setOver(null)
    },
    onDrop: (event: DragEvent) => {
      setOver(null)
      const note = droppedNote(event)
      // Whatever isn't a Note is left to the browser, with its default intact.
      if (!note) return
      event.preventDefault()
      // Looked up at the moment of the drop. A Note cited in either role is turned down here,
      // before any role is asked for.
      const evidence = findings.find((finding) => finding.id === id)?.evidence ?? []
      if (evidence.some(({ ref }) => ref.type === note.ref.type && ref.id === note.ref.id))
        onError('This Finding already cites that note.')
      else setDropped({ finding: id, note })
    },
  })

  return (
    <ol ref={list} className="qm-findings" aria-label="Findings">
      {shown.map((finding, index) => {
        const { id } = finding
        const isEdited = id === editing
        return (
          <li
            key={id}
            data-finding={id}
            className={[id === focus && 'qm-focused', id === over && 'qm-drop-over']
              .filter(Boolean)
              .join(' ')}
            {...(!isEdited && target(id))}
          >
            {isEdited ? (
              <FindingEditor
                finding={finding}
                isGone={!findings.includes(finding)}
                synthesis={synthesis}
                citable={citable}
                onError={onError}
                onOpenView={onOpenView}
                onSaved={props.reload}
                onClose={() => props.onEdited(id)}
              />
            ) : (
              <FindingCard
                finding={finding}
                number={index + 1}
                synthesis={synthesis}
                split={split}
                chip={chip}
                dropped={droppedOn(id)}
                onOpenView={onOpenView}
                onError={onError}
                onEdit={onEdit}
                onMove={onMove}
              />
            )}
          </li>
        )
      })}
    </ol>
  )
}

/**
 * Nothing is written until a role is pressed, and Cancel merely forgets the drop. “Supports” takes
 * the focus, so that the question can be answered from the keyboard right after the drag.
 */
const CiteDropped = ({
  label,
  onCite,
  onCancel,
}: {
  label: string
  onCite(role: Role): void
  onCancel(): void
}) => (
  <fieldset className="qm-cite-dropped" aria-label="Cite the dropped note">
    <span>{`Cite “${clip(label, DROPPED_LENGTH)}” as`}</span>
    <Button ref={takeFocus} kind="primary" small onClick={() => onCite('supports')}>
      Supports
    </Button>
    <Button small onClick={() => onCite('contradicts')}>
      Contradicts
    </Button>
    <Button kind="quiet" small onClick={onCancel}>
      Cancel
    </Button>
  </fieldset>
)
