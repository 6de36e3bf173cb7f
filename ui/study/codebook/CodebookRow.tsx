import type { CSSProperties, ReactNode } from 'react'
import type { CountedCode } from '../../../core/records/model/records'
import { Button } from '../../kit/Button'
import { Chip } from '../../kit/Chip'
import { buttonsIn, walkButtons } from '../../kit/walk-buttons'
import './codebook.css'

/** What can be done with a code, a dimension or one of its values. */
export type RowAction = 'edit' | 'merge' | 'delete'

const ACTIONS: readonly [RowAction, string][] = [
  ['edit', 'Edit'],
  ['merge', 'Merge…'],
  ['delete', 'Delete'],
]

const rowsAround = (actions: Element) =>
  [...(actions.closest('.qm-view-section')?.querySelectorAll('.qm-row-actions') ?? [])].map(
    buttonsIn,
  )

/** One stop for Tab in a list of hundreds: the arrows lead on to the others. */
export const RowActions = ({
  name,
  onAction,
  children,
}: {
  name: string
  onAction(action: RowAction): void
  /** Stands before them. */
  children?: ReactNode
}) => (
  <span
    className="qm-row-actions"
    role="toolbar"
    aria-label={name}
    onKeyDown={(event) => walkButtons(event, rowsAround(event.currentTarget))}
  >
    {children}
    {ACTIONS.map(([action, label]) => (
      <Button
        key={action}
        kind="quiet"
        small
        tabIndex={action === 'edit' ? 0 : -1}
        aria-label={`${label} ${name}`}
        onClick={() => onAction(action)}
      >
        {label}
      </Button>
    ))}
  </span>
)

interface CodebookRowProps {
  code: CountedCode
  look: 'code' | 'tag'
  level?: number
  text: string
  /** Counts what carries it; "Unused" at 0. */
  uses(count: number): string
  actions: ReactNode
}

/** One code or value: its tag, what it is for, what can be done with it and how often it is used. */
export const CodebookRow = ({ code, look, level = 0, text, uses, actions }: CodebookRowProps) => (
  <div className="qm-codebook-row">
    <span className="qm-codebook-tag" style={{ '--level': level } as CSSProperties}>
      <Chip look={look} colour={code.colour} swatch>
        {code.name}
      </Chip>
    </span>
    <span className="qm-codebook-text" title={text}>
      {text}
    </span>
    {actions}
    <span className="qm-codebook-uses">{code.usage === 0 ? 'Unused' : uses(code.usage)}</span>
  </div>
)
