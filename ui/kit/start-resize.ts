import type { PointerEvent } from 'react'

export type Axis = 'x' | 'y'

/**
 * Follows a border from the press that grabs it until it is let go. `onMove`
 * gets the way moved since the press, in px.
 */
export function startResize(
  press: PointerEvent<HTMLElement>,
  axis: Axis,
  onMove: (moved: number) => void,
  onEnd: () => void,
): void {
  if (press.button !== 0) return
  press.preventDefault()
  const border = press.currentTarget
  const at = (event: { clientX: number; clientY: number }) =>
    axis === 'x' ? event.clientX : event.clientY
  const from = at(press)
  const move = (event: globalThis.PointerEvent) => onMove(at(event) - from)
  const end = () => {
    border.removeEventListener('pointermove', move)
    border.removeEventListener('lostpointercapture', end)
    delete document.documentElement.dataset.resizing
    onEnd()
  }
  // Captured, the pointer keeps its shape and its events over terminals and embedded pages too.
  border.setPointerCapture(press.pointerId)
  border.addEventListener('pointermove', move)
  border.addEventListener('lostpointercapture', end)
  document.documentElement.dataset.resizing = axis
}
