import { useEffect, useRef } from 'react'
import { basename } from '../../../core/base/text'
import { Icon } from '../icons/Icon'
import type { TabActions } from '../state/use-tabs'
import type { Tabs } from './tabs'

/** One tab for everything open; the wheel scrolls it sideways. */
export function TabStrip({
  tabs: { open, front },
  actions,
}: {
  tabs: Tabs
  actions: Pick<TabActions, 'select' | 'close'>
}) {
  const strip = useRef<HTMLDivElement>(null)

  // The tab in front stays in sight, also when a dock takes room from the strip.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab comes to the front
  useEffect(() => {
    const element = strip.current
    if (!element) return
    const resized = new ResizeObserver(() =>
      element
        .querySelector('.qm-tab-front')
        ?.scrollIntoView({ block: 'nearest', inline: 'nearest' }),
    )
    resized.observe(element)
    return () => resized.disconnect()
  }, [front])

  return (
    <div
      ref={strip}
      className="qm-tabs"
      role="tablist"
      aria-label="Open tabs"
      onWheel={({ deltaX, deltaY }) => {
        if (Math.abs(deltaY) > Math.abs(deltaX)) strip.current?.scrollBy({ left: deltaY })
      }}
    >
      {open.map((tab) => {
        const { key, view } = tab
        const selected = key === front
        const name = view?.title ?? basename(key)
        return (
          <div key={key} className={selected ? 'qm-tab qm-tab-front' : 'qm-tab'}>
            <button
              type="button"
              role="tab"
              aria-selected={selected}
              title={view?.title ?? key}
              data-name={name}
              onClick={() => actions.select(tab)}
              onAuxClick={(event) => {
                if (event.button === 1) actions.close(key)
              }}
            >
              <TabName name={name} />
            </button>
            <button
              type="button"
              className="qm-tab-close"
              aria-label={`Close ${key}`}
              onClick={() => actions.close(key)}
            >
              <Icon name="close" size={12} />
            </button>
          </div>
        )
      })}
    </div>
  )
}

/** Cut where it is long, but not what tells a Study's pages apart: “Onboarding … · Notes”. */
function TabName({ name }: { name: string }) {
  const page = / · [^·]+$/.exec(name)?.index ?? name.length
  return (
    <span className="qm-tab-name">
      <span>{name.slice(0, page)}</span>
      <span>{name.slice(page)}</span>
    </span>
  )
}
