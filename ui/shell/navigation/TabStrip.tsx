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

  // biome-ignore lint/correctness/useExhaustiveDependencies: the tab that comes to the front is scrolled to
  useEffect(() => {
    strip.current
      ?.querySelector('.qm-tab-front')
      ?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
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
        return (
          <div key={key} className={selected ? 'qm-tab qm-tab-front' : 'qm-tab'}>
            <button
              type="button"
              role="tab"
              aria-selected={selected}
              title={view?.title ?? key}
              onClick={() => actions.select(tab)}
              onAuxClick={(event) => {
                if (event.button === 1) actions.close(key)
              }}
            >
              {view?.title ?? basename(key)}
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
