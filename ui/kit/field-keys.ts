import type { KeyboardEvent } from 'react'
import { putBack } from './typed-steps'

/**
 * The keys of a field that saves when it is left: Enter leaves it, Escape puts
 * back what is saved and leaves it too. Shift with Enter breaks a line.
 */
export const fieldKeys =
  (saved: string, onRestore = () => {}) =>
  (event: KeyboardEvent<HTMLInputElement | HTMLTextAreaElement>): void => {
    // Both belong to the input method while it composes a character.
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Escape') {
      event.stopPropagation()
      putBack(event.currentTarget, saved)
      onRestore()
    } else if (event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    event.currentTarget.blur()
  }
