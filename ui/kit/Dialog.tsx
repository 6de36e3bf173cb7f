import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { caretNow } from './caret'
import './dialog.css'

interface DialogProps {
  /** Its accessible name; shown as the heading too unless `heading` says otherwise. */
  label: string
  heading?: ReactNode
  /** A question that must be answered rather than a place to work in. */
  alert?: boolean
  /** Room for lists and texts. */
  wide?: boolean
  className?: string
  /** What was begun here has to end first: Escape and a press beside it do nothing. */
  locked?: boolean
  /** A press beside it does nothing; Escape still closes it. */
  keep?: boolean
  onClose(): void
  children: ReactNode
}

/**
 * A dialog over the window. Escape and a press beside it close it; the focus
 * starts on the element with `data-autofocus` (React's `autoFocus` comes before
 * the dialog shows) and goes back to where it was.
 */
export function Dialog({
  label,
  heading = label,
  alert = false,
  wide = false,
  className = '',
  locked = false,
  keep = false,
  onClose,
  children,
}: DialogProps) {
  const dialog = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => {
    const element = dialog.current
    const backToCaret = caretNow()
    element?.showModal()
    element?.querySelector<HTMLElement>('[data-autofocus]')?.focus()
    // The browser scrolls to what has the focus: past the title, where that is a long list.
    element?.scrollTo(0, 0)
    return () => {
      element?.close()
      backToCaret()
    }
  }, [])
  return (
    <dialog
      ref={dialog}
      className={`qm-dialog${wide ? ' qm-dialog-wide' : ''} ${className}`.trim()}
      aria-label={label}
      role={alert ? 'alertdialog' : undefined}
      // Pressed twice, Escape would close it past its owner.
      closedby={locked ? 'none' : 'closerequest'}
      onCancel={(event) => {
        // The owner takes it away, so that nothing closes without the owner knowing.
        event.preventDefault()
        onClose()
      }}
      onMouseDown={(event) => {
        if (event.target === event.currentTarget && !locked && !keep) onClose()
      }}
    >
      <div className="qm-dialog-panel">
        {heading && <h2>{heading}</h2>}
        {children}
      </div>
    </dialog>
  )
}

/** The row of buttons at a dialog's foot. */
export const DialogButtons = ({ children }: { children: ReactNode }) => (
  <div className="qm-dialog-buttons">{children}</div>
)
