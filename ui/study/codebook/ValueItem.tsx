/*
 * Draws one value of a dimension as a row, or as a form while it is being edited. What shows
 * depends on the shared open state in editing: edit replaces the row, while merge and delete put a
 * panel below it. Each confirmed change is passed as a promise to run, which closes the form or
 * panel once the change has succeeded. addValue creates a value, here for words kept from a form
 * whose value is gone.
 */
import type { ReactNode } from 'react'
import type { CountedCode } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { ConfirmPanel } from '../../kit/ConfirmPanel'
import { MoveButtons } from '../../kit/MoveButtons'
import { CodebookRow, RowActions } from './CodebookRow'
import { type CodeDraft, CodeForm, codeDraftOf, codeInput } from './CodeForm'
import { usesOf } from './dimension-words'
import { MergeChooser } from './MergeChooser'
import type { ItemProps } from './tag-editing'

/** One value of a dimension. */
export function ValueItem({
  value,
  position,
  isGone,
  dimension,
  onMove,
  editing,
}: ItemProps & {
  value: CountedCode
  position: number
  isGone: boolean
  onMove(id: string, position: number): void
}) {
  const { open, setOpen, run } = editing
  const { id, name, definition, usage } = value
  const { values, builtIn } = dimension
  // Null unless the open form or panel is this value's own, so the other rows stay plain.
  const action = open?.id === id ? open.action : null
  const uses = (count: number) => usesOf(dimension, count)
  // Once the value is gone, saved is null, as there is nothing left to compare with, and the draft
  // can be kept as a new value of the same dimension. Saving sends both the changes and what they
  // started from.
  if (action === 'edit')
    return (
      <CodeForm
        id={id}
        title={`Edit ${name}`}
        confirm="Save"
        saved={isGone ? null : codeDraftOf(value)}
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
  // Values of a built-in dimension get no menu or move buttons, so nothing in their row opens a
  // form.
  if (!builtIn)
    actions = (
      <RowActions name={name} onAction={(next) => setOpen({ id, action: next })}>
        <MoveButtons
          name={name}
          position={position}
          count={values.length}
          tabIndex={-1}
          onMove={(to) => onMove(id, to)}
        />
      </RowActions>
    )
  // The sentence about uses is left out at 0. Merging Good, used 4 times, into Positive in a
  // dimension for notes only gives "4 notes move to Positive. Good is removed."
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

/**
 * The name is taken out and put back last, so a draft without one still sends an empty string.
 * valueInput drops the parent.
 */
export const addValue = (dimension: string, { name = '', ...draft }: Partial<CodeDraft>) =>
  quillmoor.run('research', 'createDimensionValue', dimension, { ...valueInput(draft), name })
