import type { ReactNode } from 'react'
import { ErrorLine } from './fields'
import './action-panel.css'
import { Button } from './Button'
import { takeFocus } from './take-focus'
import { useSubmit } from './use-submit'

export interface ActionPanelProps {
  /** Names a form for what it is about; a question needs none. */
  title?: string
  confirm: string
  /** What it does can't be taken for harmless: it stands in red and takes the focus. */
  danger?: boolean
  disabled?: boolean
  /** When it fails, the panel stays with the reason. */
  onConfirm(): unknown
  onCancel(): void
  children: ReactNode
}

/** Something asked or filled in where it belongs, in the place of a row or below it. */
export function ActionPanel({
  title,
  confirm,
  danger = false,
  disabled = false,
  onConfirm,
  onCancel,
  children,
}: ActionPanelProps) {
  const { busy, error, submit } = useSubmit(onConfirm)
  return (
    <form
      className="qm-action-panel"
      aria-label={title}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return
        event.stopPropagation()
        onCancel()
      }}
      onSubmit={(event) => {
        event.preventDefault()
        if (!disabled) submit()
      }}
    >
      {title && <h3>{title}</h3>}
      {children}
      <ErrorLine>{error}</ErrorLine>
      <footer>
        <Button kind="quiet" onClick={onCancel}>
          Cancel
        </Button>
        <Button
          type="submit"
          kind={danger ? 'danger' : 'primary'}
          disabled={disabled || busy}
          ref={danger ? takeFocus : undefined}
        >
          {confirm}
        </Button>
      </footer>
    </form>
  )
}
