/*
 * Draws a list of codes as nested rows and, on the one code that is open, an edit form in place of
 * its row or a merge or delete panel below it. What is open belongs to the parent: rows report a
 * choice through `onOpen`, and it comes back as `open`. The form and the panels start a command
 * and hand its promise to `onChange`, which has to close them and read the data again. Nothing
 * here changes the codes it was given.
 */
import { Fragment } from 'react'
import { plural } from '../../../core/base/text'
import type { CountedCode } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { ConfirmPanel } from '../../kit/ConfirmPanel'
import { useHeld } from '../../kit/use-held'
import { CodebookRow, type RowAction, RowActions } from './CodebookRow'
import { CodeForm, codeDraftOf, codeInput } from './CodeForm'
import { type CodeRow, codeRows, withDescendants } from './code-rows'
import { MergeChooser } from './MergeChooser'

export const usesOfNotes = (count: number): string => plural(count, 'note')

/** What is open on one code; only one thing is at a time. */
export interface OpenRowAction {
  id: string
  action: RowAction
}

interface CodeTreeProps {
  codes: readonly CountedCode[]
  /** Codes that one of these may stand under or be merged into. */
  parents: readonly CountedCode[]
  targets: readonly CountedCode[]
  open: OpenRowAction | null
  onOpen(open: OpenRowAction | null): void
  /** Runs a change, closes what is open and reads the Codebook again. */
  onChange(change: Promise<unknown>): Promise<void>
}

/** One codebook's codes, nested. */
export function CodeTree(props: CodeTreeProps) {
  const { codes, parents, open, onOpen } = props
  // Taken from the current codes, not from the held ones below, so that a code missing here can be
  // recognised as gone.
  const ids = new Set(codes.map(({ id }) => id))
  const textOf = ({ id, isTwin, definition, parent }: CountedCode): string => {
    if (isTwin) return `Another code has the same id, ${id}: give one of them another in its file.`
    // A parent in this same list shows by the nesting. One outside it, such as a shared code above
    // a Study's code, is named instead, as in `Under Trust`, but only where there is no definition
    // to show.
    if (definition || !parent || ids.has(parent)) return definition
    const above = parents.find(({ id }) => id === parent)
    return above ? `Under ${above.name}` : ''
  }
  // The code being edited is named here so that its row can outlast its deletion; the form then
  // gets `isGone` and with it a null `saved`.
  const held = useHeld(codes, open?.action === 'edit' ? open.id : null)
  return codeRows(held).map((row, index) => {
    const { code, level } = row
    const action = open?.id === code.id ? open.action : null
    // Twins share an id, so their key takes the row's index as well. They also get no actions,
    // because commands address a code by its id alone.
    return (
      <Fragment key={code.isTwin ? `${code.id} ${index}` : code.id}>
        {action === 'edit' ? (
          <EditForm {...props} code={code} isGone={!ids.has(code.id)} />
        ) : (
          <CodebookRow
            code={code}
            look="code"
            level={level}
            text={textOf(code)}
            uses={usesOfNotes}
            actions={
              code.isTwin ? null : (
                <RowActions
                  name={code.name}
                  onAction={(action) => onOpen({ id: code.id, action })}
                />
              )
            }
          />
        )}
        {action === 'merge' && <MergePanel {...props} code={code} />}
        {action === 'delete' && <DeletePanel {...props} row={row} />}
      </Fragment>
    )
  })
}

type PanelProps = CodeTreeProps & { code: CountedCode }

function EditForm({ code, isGone, parents, onOpen, onChange }: PanelProps & { isGone: boolean }) {
  // A code placed under one of its own descendants would close a loop, so these are kept out of
  // the choice of parents.
  const below = withDescendants(parents, code.id)
  return (
    <CodeForm
      id={code.id}
      title={`Edit ${code.name}`}
      confirm="Save"
      saved={isGone ? null : codeDraftOf(code)}
      parents={parents.filter(({ id }) => !below.has(id))}
      onSave={(changes, from) =>
        onChange(
          quillmoor.run('research', 'updateCode', code.id, codeInput(changes), codeInput(from)),
        )
      }
      onKeepAsNew={({ name, ...draft }) =>
        onChange(
          quillmoor.run('research', 'createCode', { ...codeInput(draft), name, study: code.study }),
        )
      }
      onClose={() => onOpen(null)}
    />
  )
}

/**
 * A code can't be merged into itself, so it is taken out of the targets. The sentence about notes
 * is left out when no note uses the code.
 */
const MergePanel = ({ code, targets, onOpen, onChange }: PanelProps) => (
  <MergeChooser
    name={code.name}
    choices={targets.filter(({ id }) => id !== code.id)}
    none={`There is no other code to merge ${code.name} into.`}
    effect={(target) =>
      `${code.usage > 0 ? `${usesOfNotes(code.usage)} move to ${target}. ` : ''}${code.name} is removed; its child codes move under ${target}.`
    }
    onMerge={(into) => onChange(quillmoor.run('research', 'mergeCodes', code.id, into))}
    onCancel={() => onOpen(null)}
  />
)

/**
 * Parts that don't apply are `false` and drop out before joining. An unused code with children
 * gives `Delete Trust? Its child codes move up a level.`
 */
const DeletePanel = ({
  row: { code, hasChildren },
  onOpen,
  onChange,
}: CodeTreeProps & { row: CodeRow }) => (
  <ConfirmPanel
    question={[
      `Delete ${code.name}?`,
      code.usage > 0 && `It is removed from ${usesOfNotes(code.usage)}.`,
      hasChildren && 'Its child codes move up a level.',
    ]
      .filter(Boolean)
      .join(' ')}
    confirm="Delete"
    onConfirm={() => onChange(quillmoor.run('research', 'deleteCode', code.id))}
    onCancel={() => onOpen(null)}
  />
)
