/*
 * Draws one dimension: its head or edit form, a merge or delete panel if one is open, its values,
 * and a form or button for adding another. The `editing` object from the parent holds what is open
 * and runs the commands, so that state is shared with the value rows and the other parts here.
 * Built-in dimensions get neither row actions nor the button for a new value.
 */
import { plural } from '../../../core/base/text'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ConfirmPanel } from '../../kit/ConfirmPanel'
import { MoveButtons } from '../../kit/MoveButtons'
import { useHeld } from '../../kit/use-held'
import { useMoved } from '../../kit/use-moved'
import { RowActions } from './CodebookRow'
import { CodeForm } from './CodeForm'
import { DimensionForm } from './DimensionForm'
import { appliesText, usesOf } from './dimension-words'
import { MergeChooser } from './MergeChooser'
import { editedIn, type ItemProps, newValueId, type Tags } from './tag-editing'
import { addValue, ValueItem } from './ValueItem'

/** One dimension with its values, each to be changed where it stands. */
export function DimensionItem({
  dimension,
  isGone,
  own,
  onMove,
  editing,
}: ItemProps & {
  /** Somebody deleted it while it was being edited. */
  isGone: boolean
  /**
   * The dimensions that this one can be ordered among and merged into.
   */
  own: readonly Tags[]
  onMove(id: string, position: number): void
}) {
  const { open, setOpen, run } = editing
  const { id, name, definition, values, builtIn } = dimension
  // `open` may belong to another dimension or to a value, so the action counts only if the id is
  // this dimension's.
  const action = open?.id === id ? open.action : null
  // Moving a value opens no form, so it goes through `runNow`, while the forms and panels use
  // `run`. The list to draw is `ordered`, not `values`.
  const [ordered, move] = useMoved(values, (id, position) =>
    editing.runNow(quillmoor.run('research', 'moveDimensionValue', id, position)),
  )
  // A value under edit may be held here after it has left `values`; `isGone` below finds that by
  // comparing the objects themselves, not their ids.
  const held = useHeld(ordered, editedIn(open))
  // Keeping a deleted dimension as new passes on only the names of its values, so their ids,
  // colours and definitions are not carried over. `add` is an action like `edit`, so opening the
  // form for a new value closes the one for the dimension.
  return (
    <section className="qm-dimension" aria-label={name}>
      {action === 'edit' ? (
        <DimensionForm
          id={id}
          title={`Edit ${name}`}
          confirm="Save"
          saved={isGone ? null : dimension}
          onSave={(changes, from) =>
            run(quillmoor.run('research', 'updateDimension', id, changes, from))
          }
          onKeepAsNew={(draft) =>
            run(
              quillmoor.run('research', 'createDimension', {
                ...draft,
                values: values.map((value) => value.name),
              }),
            )
          }
          onClose={() => setOpen(null)}
        />
      ) : (
        <>
          <DimensionHead dimension={dimension} own={own} onMove={onMove} editing={editing} />
          {definition && <p className="qm-quiet-text">{definition}</p>}
        </>
      )}
      {action === 'merge' && <MergeDimension dimension={dimension} own={own} editing={editing} />}
      {action === 'delete' && <DeleteDimension dimension={dimension} editing={editing} />}
      {held.map((value, position) => (
        <ValueItem
          key={value.id}
          value={value}
          position={position}
          isGone={!values.includes(value)}
          dimension={dimension}
          onMove={move}
          editing={editing}
        />
      ))}
      {action === 'add' ? (
        <CodeForm
          id={newValueId(id)}
          title={`New ${name} value`}
          confirm="Add"
          onSave={(draft) => run(addValue(id, draft))}
          onClose={() => setOpen(null)}
        />
      ) : (
        !builtIn && (
          <Button kind="quiet" small icon="plus" onClick={() => setOpen({ id, action: 'add' })}>
            Add value
          </Button>
        )
      )}
    </section>
  )
}

/**
 * Shown whenever the dimension isn't being edited, so it stays in place above an open merge or
 * delete panel.
 */
function DimensionHead({
  dimension,
  own,
  onMove,
  editing,
}: ItemProps & { own: readonly Tags[]; onMove(id: string, position: number): void }) {
  const { id, name, select, builtIn } = dimension
  const applies = appliesText(dimension)
  const each = select === 'one' ? 'One value per item' : 'Several values per item'
  // The position is looked up by object, so `own` must hold this very `dimension` and not a copy.
  // The move buttons get a `tabIndex` of -1 to keep the toolbar a single stop for Tab; the arrow
  // keys lead to them.
  return (
    <header className="qm-dimension-head">
      <h3>{name}</h3>
      <span className="qm-codebook-text" title={applies}>{`${each} · ${applies}`}</span>
      {builtIn ? (
        <span>Built in</span>
      ) : (
        <RowActions name={name} onAction={(action) => editing.setOpen({ id, action })}>
          <MoveButtons
            name={name}
            position={own.indexOf(dimension)}
            count={own.length}
            tabIndex={-1}
            onMove={(position) => onMove(id, position)}
          />
        </RowActions>
      )}
    </header>
  )
}

/**
 * The dimension itself is taken out of the choices. If that leaves none, as with a single
 * dimension of one's own, the `none` text is there to say so.
 */
const MergeDimension = ({
  dimension: { id, name },
  own,
  editing: { run, setOpen },
}: ItemProps & { own: readonly Tags[] }) => (
  <MergeChooser
    name={name}
    choices={own.filter((each) => each.id !== id)}
    none={`There is no other dimension to merge ${name} into.`}
    effect={(target) =>
      `Its values join ${target}; a value named like one already there merges into it. ${name} is removed.`
    }
    onMerge={(into) => run(quillmoor.run('research', 'mergeDimensions', id, into))}
    onCancel={() => setOpen(null)}
  />
)

function DeleteDimension({ dimension, editing: { run, setOpen } }: ItemProps) {
  const { id, name, values } = dimension
  // Adds up the uses of all values: 2, 0 and 5 make 7. At 0 the second sentence of the question is
  // left out, which is also what happens for a dimension without values.
  const total = values.reduce((sum, { usage }) => sum + usage, 0)
  const removed = total > 0 ? ` They are removed from ${usesOf(dimension, total)}.` : ''
  return (
    <ConfirmPanel
      question={`Delete ${name} and its ${plural(values.length, 'value')}?${removed}`}
      confirm="Delete"
      onConfirm={() => run(quillmoor.run('research', 'deleteDimension', id))}
      onCancel={() => setOpen(null)}
    />
  )
}
