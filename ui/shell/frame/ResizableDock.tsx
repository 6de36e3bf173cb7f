/*
 * Renders a dock whose width or height follows a drag or the arrow keys, and goes back to the
 * style sheet's on a double click. A null `size` stands for the style sheet's. Drag and keys both
 * pass through `grow`, which holds the limits. A drag changes only the state as it moves and
 * writes the preference once, at its end.
 */
import { type ReactNode, useRef, useState } from 'react'
import { readPref, writePref } from '../../kit/preferences'
import { type Axis, startResize } from '../../kit/start-resize'
import './resizable-dock.css'

/** What the views keep while a dock grows, in px. */
const MIN_VIEW = { x: 320, y: 160 }
const MIN_SIZE = { x: 180, y: 100 }

const storedSize = (key: string): number | null => {
  // A null preference becomes 0 and text that is no number becomes NaN; both fail the test below
  // and count as no size.
  const size = Number(readPref(key))
  return size > 0 && Number.isFinite(size) ? size : null
}

/**
 * A dock beside the views, with a border to drag. Its size is kept; without
 * one, the style sheet's holds.
 */
export function ResizableDock({
  axis,
  edge = 'start',
  disabled = false,
  hidden = false,
  prefKey,
  label,
  className = '',
  children,
}: {
  axis: Axis
  /** Where its border is: before or after the content. */
  edge?: 'start' | 'end'
  disabled?: boolean
  /** Out of sight, but everything in it stays as it is. */
  hidden?: boolean
  prefKey: string
  label: string
  className?: string
  children: ReactNode
}) {
  const dock = useRef<HTMLElement>(null)
  const [size, setSize] = useState(() => storedSize(prefKey))
  const extent = axis === 'x' ? 'offsetWidth' : 'offsetHeight'
  const side = axis === 'x' ? 'width' : 'height'

  const grow = (initial: number, by: number) => {
    const views = dock.current?.parentElement?.querySelector<HTMLElement>('.qm-views')
    // With views 700 px wide beside a dock of 300, the room is 700 + 300 - 320 = 680, so growing
    // by 500 stops there. A dock that is already larger than its room keeps its size as the limit,
    // so a drag outwards doesn't make it jump smaller. Without views it can shrink but not grow.
    const room = views ? views[extent] + (dock.current?.[extent] ?? 0) - MIN_VIEW[axis] : initial
    return Math.round(Math.max(MIN_SIZE[axis], Math.min(initial + by, Math.max(initial, room))))
  }
  const keep = (next: number | null) => {
    setSize(next)
    writePref(prefKey, next === null ? null : String(next))
  }

  return (
    <section
      ref={dock}
      aria-label={label}
      hidden={hidden}
      className={`qm-dock qm-dock-${axis} ${className}`.trim()}
      style={disabled || size === null ? undefined : { [side]: size }}
    >
      {children}
      {!disabled && (
        // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged or focused
        <div
          role="separator"
          aria-orientation={axis === 'x' ? 'vertical' : 'horizontal'}
          aria-label="Resize"
          aria-valuenow={size ?? 0}
          tabIndex={0}
          className={`qm-dock-border qm-dock-border-${edge}`}
          title="Drag to resize; double-click to reset"
          onPointerDown={(event) => {
            // Measured rather than taken from `size`, which is null while the style sheet decides.
            const initial = dock.current?.[extent] ?? 0
            let last = initial
            startResize(
              event,
              axis,
              (moved) => {
                // With the border before the content, a move to the right or down makes the dock
                // smaller, hence the sign.
                last = grow(initial, edge === 'start' ? -moved : moved)
                setSize(last)
              },
              () => {
                // A press that ends at the size it began with writes nothing, so a mere click
                // doesn't replace the style sheet's size with a kept one.
                if (last !== initial) keep(last)
              },
            )
          }}
          onDoubleClick={() => keep(null)}
          onKeyDown={(event) => {
            const [less, more] =
              axis === 'x' ? ['ArrowLeft', 'ArrowRight'] : ['ArrowUp', 'ArrowDown']
            const way = event.key === more ? 1 : event.key === less ? -1 : 0
            if (way === 0) return
            event.preventDefault()
            // The arrows move the border, not the size: with the border at the start of the x
            // axis, ArrowLeft gives 16 * -1 * -1 = 16 px more.
            keep(grow(dock.current?.[extent] ?? 0, 16 * way * (edge === 'start' ? -1 : 1)))
          }}
        />
      )}
    </section>
  )
}
