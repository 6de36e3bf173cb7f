import { useState } from 'react'
import { Button } from './Button'
import { takeFocus } from './take-focus'

/** Asks by a second press in its own place; leaving it takes the question back. */
export function DeleteButton({
  label = 'Delete',
  confirm,
  onDelete,
}: {
  label?: string
  /** Says what goes. */
  confirm: string
  onDelete(): void
}) {
  const [armed, setArmed] = useState(false)
  return armed ? (
    <Button
      key="armed"
      ref={takeFocus}
      kind="danger"
      small
      onClick={() => {
        setArmed(false)
        onDelete()
      }}
      onBlur={() => setArmed(false)}
    >
      {confirm}
    </Button>
  ) : (
    <Button key="safe" kind="quiet" small onClick={() => setArmed(true)}>
      {label}
    </Button>
  )
}
