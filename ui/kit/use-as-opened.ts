import { useState } from 'react'

/**
 * What a list offers, as it was when it opened: while others write, nothing else moves under the mark
 * or the pointer. `opened` is null while it is closed; another one opens it anew, such as the text
 * that it is narrowed by.
 */
export function useAsOpened<T>(now: T, opened: string | null): T {
  const [held, hold] = useState({ opened, offered: now })
  if (held.opened === opened) return opened === null ? now : held.offered
  hold({ opened, offered: now })
  return now
}
