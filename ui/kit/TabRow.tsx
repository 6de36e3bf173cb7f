import { type ReactNode, useEffect, useId, useLayoutEffect, useRef } from 'react'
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
  const list = useRef<HTMLSpanElement>(null)
  const own = useId()

  // The buttons that close them are no tabs: the list holds only what it names.
  useLayoutEffect(() => {
    const tabs = [...(row.current?.querySelectorAll('[role=tab]') ?? [])]
    for (const [at, tab] of tabs.entries()) tab.id = `${own}${at}`
    list.current?.setAttribute('aria-owns', tabs.map(({ id }) => id).join(' '))
  })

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
    // biome-ignore lint/a11y/noStaticElementInteractions: the tabs in it take the keys
    <div
      ref={row}
      className={className}
      onKeyDown={walkTabs}
      onWheel={({ deltaX, deltaY }) => {
        if (Math.abs(deltaY) > Math.abs(deltaX)) row.current?.scrollBy({ left: deltaY })
      }}
    >
      <span ref={list} role="tablist" aria-label={label} />
      {children}
    </div>
  )
}
