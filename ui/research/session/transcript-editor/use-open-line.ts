import {
  type FocusEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { afterClicks, wasPressed } from '../../kit/after-clicks'

/** A press that comes sooner was on its way to what lay there before. */
const SEEN_MS = 400

/**
 * The line last worked on shows its buttons. When another one opens, the list
 * scrolls along, so that the pressed line stays under the pointer. Where it can't, a
 * second press would meet another line, or its buttons: they come after that.
 */
export function useOpenLine(list: RefObject<HTMLElement | null>) {
  const [open, setOpen] = useState<number | null>(null)
  const pressed = useRef<{ line: Element; top: number } | null>(null)
  const openedAt = useRef(0)
  const stop = useRef(() => {})
  useEffect(() => () => stop.current(), [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines move when another one opens
  useLayoutEffect(() => {
    openedAt.current = performance.now()
    if (!pressed.current) return
    const { line, top } = pressed.current
    pressed.current = null
    list.current?.scrollBy({ top: line.getBoundingClientRect().top - top, behavior: 'instant' })
  }, [open, list])
  return {
    open,
    /** The buttons that just came stand where the next line's words were. */
    onClickCapture(event: MouseEvent) {
      const isByMouse = event.detail > 0
      const isOnButton = (event.target as Element).closest('button') !== null
      if (isByMouse && isOnButton && performance.now() - openedAt.current < SEEN_MS)
        event.stopPropagation()
    },
    /** Who types in the line has seen its buttons. */
    onKeyDownCapture() {
      openedAt.current = Number.NEGATIVE_INFINITY
    },
    onFocus(key: number, { currentTarget: line }: FocusEvent) {
      const isPressed = wasPressed(line)
      stop.current()
      stop.current = afterClicks(list.current, () => {
        if (isPressed) pressed.current = { line, top: line.getBoundingClientRect().top }
        setOpen(key)
      })
    },
  }
}
