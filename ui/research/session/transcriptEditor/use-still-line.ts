import { type FocusEvent, type PointerEvent, type RefObject, useRef } from 'react'

/**
 * Only the line being edited shows its buttons. When another line is pressed,
 * theirs go: this scrolls along, so that the pressed line stays under the pointer.
 */
export function useStillLine(list: RefObject<HTMLElement | null>) {
  const pressed = useRef<{ line: Element; top: number } | null>(null)
  return {
    onPointerDownCapture({ target }: PointerEvent) {
      const line = (target as Element).closest('li')
      pressed.current = line && { line, top: line.getBoundingClientRect().top }
    },
    onFocusCapture({ target }: FocusEvent) {
      const { line, top } = pressed.current ?? {}
      pressed.current = null
      if (!line?.contains(target) || top === undefined) return
      list.current?.scrollBy({ top: line.getBoundingClientRect().top - top, behavior: 'instant' })
    },
  }
}
