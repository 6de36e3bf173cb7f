import {
  type FocusEvent,
  type PointerEvent,
  type RefObject,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'

/**
 * The line last worked on shows its buttons. When another one opens, the list
 * scrolls along, so that the pressed line stays under the pointer.
 */
export function useOpenLine(list: RefObject<HTMLElement | null>) {
  const [open, setOpen] = useState<number | null>(null)
  const pressed = useRef<{ line: Element; top: number } | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines move when another one opens
  useLayoutEffect(() => {
    if (!pressed.current) return
    const { line, top } = pressed.current
    pressed.current = null
    list.current?.scrollBy({ top: line.getBoundingClientRect().top - top, behavior: 'instant' })
  }, [open, list])
  return {
    open,
    onPointerDown({ currentTarget }: PointerEvent) {
      pressed.current = { line: currentTarget, top: currentTarget.getBoundingClientRect().top }
    },
    onFocus(key: number, { currentTarget }: FocusEvent) {
      if (pressed.current?.line !== currentTarget) pressed.current = null
      setOpen(key)
    },
  }
}
