import { useEffect } from 'react'
import type { Draft } from './use-draft'

/** An editor whose record is gone closes by itself while nobody wrote in it. */
export function useCloseWhenGone<T extends object>(draft: Draft<T>, onClose: () => void): void {
  const isOver = draft.isGone && Object.keys(draft.changes).length === 0
  useEffect(() => {
    if (isOver) onClose()
  }, [isOver, onClose])
}
