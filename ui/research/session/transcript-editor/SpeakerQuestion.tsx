/*
 * Draws a question box around controls supplied by its caller, with a confirm and a cancel button.
 * It holds no answer itself: the caller keeps the choice and reads it in onConfirm. Focus moves
 * into the box on mount and back on unmount.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Button } from '../../../kit/Button'

interface SpeakerQuestionProps {
  label: string
  confirm: string
  /** Why it can't be confirmed, or what it will do. */
  tip?: string
  disabled?: boolean
  onConfirm(): void
  onClose(): void
  children: ReactNode
}

/** A choice of speakers that opens in its place; Escape anywhere in it closes it. */
export function SpeakerQuestion({
  label,
  confirm,
  tip,
  disabled = false,
  onConfirm,
  onClose,
  children,
}: SpeakerQuestionProps) {
  const box = useRef<HTMLFieldSetElement>(null)
  useLayoutEffect(() => {
    const question = box.current
    const before = document.activeElement
    question?.querySelector('select')?.focus()
    return () => {
      // Runs while the box is still in the document, as layout effects clean up before removal.
      // Focus that has already moved elsewhere stays there.
      if (before instanceof HTMLElement && question?.contains(document.activeElement))
        before.focus()
    }
  }, [])
  return (
    <fieldset
      ref={box}
      className="qm-speaker-question"
      aria-label={label}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return
        event.preventDefault()
        event.stopPropagation()
        onClose()
      }}
    >
      {children}
      <Button
        small
        disabled={disabled}
        title={tip}
        onClick={() => {
          // Closes without waiting for the outcome of the confirmed action.
          onClose()
          onConfirm()
        }}
      >
        {confirm}
      </Button>
      <Button kind="quiet" small onClick={onClose}>
        Cancel
      </Button>
    </fieldset>
  )
}
