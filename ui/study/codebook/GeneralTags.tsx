import { type ReactNode, useState } from 'react'
import { plural } from '../../../core/base/text'
import type { CountedCode, Dimension } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { ConfirmPanel } from '../../kit/ActionPanel'
import { Button, IconButton } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { useHeld } from '../../kit/use-held'
import { ViewSection } from '../../kit/ViewPage'
import { CodebookRow, type RowAction, RowActions } from './CodebookRow'
import { type CodeDraft, CodeForm, codeInput, draftOf } from './CodeForm'
import { DimensionForm } from './DimensionForm'
import { appliesText, usesOf } from './dimension-words'
import { MergeChooser } from './MergeChooser'

type Tags = Dimension<CountedCode>

/** Ids of a dimension or a value; without one, a new dimension. */
interface Open {
  id?: string
  action: RowAction | 'add'
}

interface GeneralTagsProps {
  /** Highlights comes last. */
  dimensions: readonly Tags[]
  /** Waits for a change and reads the Codebook again. */
  onRun(change: Promise<unknown>): Promise<void>
  onError(problem: unknown): void
}

/** What every list and form in here needs. */
interface Editing {
  open: Open | null
  setOpen(open: Open | null): void
  /** Closes what is open once the change is made. */
  run(change: Promise<unknown>): Promise<void>
  /** For what is done with one press: a failure is told below the window. */
  runNow(change: Promise<unknown>): void
}

/** Tags that slice evidence the same way in every Study, such as Sentiment. */
export function GeneralTags({ dimensions, onRun, onError }: GeneralTagsProps) {
  const [open, setOpen] = useState<Open | null>(null)
  const editing: Editing = {
    open,
    setOpen,
    run: async (change) => {
      await change
      setOpen(null)
      await onRun(change)
    },
    runNow: (change) => {
      onRun(change).catch(onError)
    },
  }
  const own = dimensions.filter(({ builtIn }) => !builtIn)
  const held = useHeld(dimensions, editedIn(open))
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
          id="new dimension"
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
          editing={editing}
        />
      ))}
    </ViewSection>
  )
}

const editedIn = (open: Open | null) => (open?.action === 'edit' && open.id) || null

interface ItemProps {
  dimension: Tags
  editing: Editing
}

function DimensionItem({
  dimension,
  isGone,
  own,
  editing,
}: ItemProps & {
  /** Somebody deleted it while it was being edited. */
  isGone: boolean
  own: readonly Tags[]
}) {
  const { open, setOpen, run } = editing
  const { id, name, definition, values, builtIn } = dimension
  const action = open?.id === id ? open.action : null
  const held = useHeld(values, editedIn(open))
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
          <DimensionHead dimension={dimension} own={own} editing={editing} />
          {definition && <p className="qm-quiet-text">{definition}</p>}
        </>
      )}
      {action === 'merge' && <MergeDimension dimension={dimension} own={own} editing={editing} />}
      {action === 'delete' && <DeleteDimension dimension={dimension} editing={editing} />}
      {held.map((value) => (
        <ValueItem
          key={value.id}
          value={value}
          isGone={!values.includes(value)}
          dimension={dimension}
          editing={editing}
        />
      ))}
      {action === 'add' ? (
        <CodeForm
          id={`new value of ${id}`}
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

function DimensionHead({ dimension, own, editing }: ItemProps & { own: readonly Tags[] }) {
  const { id, name, select, builtIn } = dimension
  const applies = appliesText(dimension)
  const each = select === 'one' ? 'One value per item' : 'Several values per item'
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
            onMove={(position) =>
              editing.runNow(quillmoor.run('research', 'moveDimension', id, position))
            }
          />
        </RowActions>
      )}
    </header>
  )
}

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

function ValueItem({
  value,
  isGone,
  dimension,
  editing,
}: ItemProps & { value: CountedCode; isGone: boolean }) {
  const { open, setOpen, run, runNow } = editing
  const { id, name, definition, usage } = value
  const { values, builtIn } = dimension
  const action = open?.id === id ? open.action : null
  const uses = (count: number) => usesOf(dimension, count)
  if (action === 'edit')
    return (
      <CodeForm
        id={id}
        title={`Edit ${name}`}
        confirm="Save"
        saved={isGone ? null : draftOf(value)}
        onSave={(changes, from) =>
          run(
            quillmoor.run(
              'research',
              'updateDimensionValue',
              id,
              valueInput(changes),
              valueInput(from),
            ),
          )
        }
        onKeepAsNew={(draft) => run(addValue(dimension.id, draft))}
        onClose={() => setOpen(null)}
      />
    )
  let actions: ReactNode = null
  if (!builtIn)
    actions = (
      <RowActions name={name} onAction={(next) => setOpen({ id, action: next })}>
        <MoveButtons
          name={name}
          position={values.indexOf(value)}
          count={values.length}
          onMove={(position) =>
            runNow(quillmoor.run('research', 'moveDimensionValue', id, position))
          }
        />
      </RowActions>
    )
  return (
    <>
      <CodebookRow code={value} look="tag" text={definition} uses={uses} actions={actions} />
      {action === 'merge' && (
        <MergeChooser
          name={name}
          choices={values.filter((each) => each.id !== id)}
          none={`${dimension.name} has no other value to merge ${name} into.`}
          effect={(target) =>
            `${usage > 0 ? `${uses(usage)} move to ${target}. ` : ''}${name} is removed.`
          }
          onMerge={(into) => run(quillmoor.run('research', 'mergeDimensionValues', id, into))}
          onCancel={() => setOpen(null)}
        />
      )}
      {action === 'delete' && (
        <ConfirmPanel
          question={`Delete ${name}?${usage > 0 ? ` It is removed from ${uses(usage)}.` : ''}`}
          confirm="Delete"
          onConfirm={() => run(quillmoor.run('research', 'deleteDimensionValue', id))}
          onCancel={() => setOpen(null)}
        />
      )}
    </>
  )
}

/** A value stands under no other. */
const valueInput = ({ parent: _, ...draft }: Partial<CodeDraft>) => codeInput(draft)

const addValue = (dimension: string, { name = '', ...draft }: Partial<CodeDraft>) =>
  quillmoor.run('research', 'createDimensionValue', dimension, { ...valueInput(draft), name })

const MoveButtons = ({
  name,
  position,
  count,
  onMove,
}: {
  name: string
  position: number
  count: number
  onMove(position: number): void
}) => (
  <>
    <IconButton
      icon="chevron-down"
      size={14}
      className="qm-turned"
      label={`Move ${name} up`}
      title="Move up"
      disabled={position === 0}
      onClick={() => onMove(position - 1)}
    />
    <IconButton
      icon="chevron-down"
      size={14}
      label={`Move ${name} down`}
      title="Move down"
      disabled={position === count - 1}
      onClick={() => onMove(position + 1)}
    />
  </>
)
