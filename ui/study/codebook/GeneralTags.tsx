/*
 * Shows the general tags of a Workspace and lets them be added, edited and moved. The one open
 * form or panel is a single Open value from useOpenForm, and it reaches each DimensionItem through
 * the editing object, so opening one closes another. Changes go to quillmoor, then through onRun,
 * which reads the Codebook again, and the new dimensions come back as props. A change made in a
 * form goes through run, a single press through runNow.
 */
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { useHeld } from '../../kit/use-held'
import { useMoved } from '../../kit/use-moved'
import { ViewSection } from '../../kit/ViewPage'
import { DimensionForm } from './DimensionForm'
import { DimensionItem } from './DimensionItem'
import {
  type Editing,
  editedIn,
  NEW_DIMENSION,
  newValueId,
  type Open,
  type Tags,
} from './tag-editing'
import { useOpenForm } from './use-open-form'

interface GeneralTagsProps {
  /** Highlights comes last. */
  dimensions: readonly Tags[]
  /** Waits for a change and reads the Codebook again. */
  onRun(change: Promise<unknown>): Promise<void>
  onError(problem: unknown): void
}

/**
 * Keys are what unsaved words are kept under, and the order decides which unfinished form opens
 * again first. A dimension d with values v1 and v2 gives: new dimension, new value of d, d, v1,
 * v2. Keep id before action in these objects, since useOpenForm compares forms by their JSON text.
 */
const formsOf = (dimensions: readonly Tags[]): Map<string, Open> =>
  new Map<string, Open>([
    [NEW_DIMENSION, { action: 'add' }],
    ...dimensions.flatMap(({ id, values }) => [
      [newValueId(id), { id, action: 'add' }] as const,
      ...[id, ...values.map((value) => value.id)].map(
        (id) => [id, { id, action: 'edit' }] as const,
      ),
    ]),
  ])

/** Tags that slice evidence the same way in every Study, such as Sentiment. */
export function GeneralTags({ dimensions, onRun, onError }: GeneralTagsProps) {
  const [open, setOpen, endForm] = useOpenForm(formsOf(dimensions))
  const editing: Editing = {
    open,
    setOpen,
    // The change is awaited first, so if it fails the form stays open with its words and the
    // rejection goes to the caller.
    run: async (change) => {
      await change
      // This open is the one from the render that started the change, so a form opened in the
      // meantime isn't closed.
      endForm(open)
      await onRun(change)
    },
    runNow: (change) => onRun(change).catch(onError),
  }
  const [ordered, move] = useMoved(dimensions, (id, position) =>
    editing.runNow(quillmoor.run('research', 'moveDimension', id, position)),
  )
  const own = ordered.filter(({ builtIn }) => !builtIn)
  const held = useHeld(ordered, editedIn(open))
  // An add with an id is a new value of that dimension; only an add without one is a new
  // dimension.
  const adding = open?.action === 'add' && open.id === undefined
  return (
    <ViewSection
      label="General tags"
      actions={
        <Button small icon="plus" onClick={() => setOpen({ action: 'add' })}>
          New dimension
        </Button>
      }
    >
      <p className="qm-quiet-text">
        Workspace-wide dimensions that slice evidence the same way across every topic and Study.
      </p>
      {adding && (
        <DimensionForm
          id={NEW_DIMENSION}
          title="New dimension"
          confirm="Create"
          onSave={({ name = '', ...draft }) =>
            editing.run(quillmoor.run('research', 'createDimension', { ...draft, name }))
          }
          onClose={() => setOpen(null)}
        />
      )}
      {own.length === 0 && !adding && (
        <Empty title="No general tags">
          <p>
            Start with Sentiment and Insight type, then edit them to fit, or create your own
            dimension.
          </p>
          <Button onClick={() => editing.runNow(quillmoor.run('research', 'addStarterDimensions'))}>
            Add Sentiment and Insight type
          </Button>
        </Empty>
      )}
      {held.map((dimension) => (
        <DimensionItem
          key={dimension.id}
          dimension={dimension}
          isGone={!dimensions.includes(dimension)}
          own={own}
          onMove={move}
          editing={editing}
        />
      ))}
    </ViewSection>
  )
}
