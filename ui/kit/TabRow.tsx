import { type ReactNode, useEffect, useRef } from 'react'
import { walkTabs } from './walk-tabs'

/** A row of tabs that scrolls sideways: with the wheel, and to the tab in front. */
export function TabRow({
  label,
  front,
  className,
  children,
}: {
  label: string
  /** Key of the tab in front. */
  front: string | number | null
  className: string
  /** Each tab in a box with its close button. Only one of all of them is reached with Tab. */
  children: ReactNode
}) {
  const row = useRef<HTMLDivElement>(null)

  // It stays in sight, also when a dock takes room from the row or a tab gets a longer name.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab comes to the front
  useEffect(() => {
    const element = row.current
    if (!element) return
    const resized = new ResizeObserver(() =>
      element
        .querySelector('[aria-selected=true]')
        ?.parentElement?.scrollIntoView({ block: 'nearest', inline: 'nearest' }),
    )
    for (const box of [element, ...element.children]) resized.observe(box)
    return () => resized.disconnect()
  }, [front])

  return (
    <div
      ref={row}
      className={className}
      role="tablist"
      aria-label={label}
      onKeyDown={walkTabs}
      onWheel={({ deltaX, deltaY }) => {
        if (Math.abs(deltaY) > Math.abs(deltaX)) row.current?.scrollBy({ left: deltaY })
      }}
    >
      {children}
    </div>
  )
}
