/*
 * Draws a row of open tabs, each with one button to select it and one to close it. The tabs come
 * in as props and clicks go out through `actions`, so the strip keeps no state. Close buttons stay
 * out of the Tab key's order.
 */
import { Icon } from '../../kit/icons/Icon'
import { TabRow } from '../../kit/TabRow'
import type { TabActions } from '../state/use-tabs'
import { type Tabs, tabNames } from './tabs'

/** One tab for everything open. */
export const TabStrip = ({
  tabs: { open, front },
  actions,
}: {
  tabs: Tabs
  actions: Pick<TabActions, 'select' | 'close'>
}) => {
  // Worked out from all open tabs together and matched to them by index below, so the order has to
  // stay the same.
  const names = tabNames(open)
  return (
    <TabRow label="Open tabs" front={front} className="qm-tabs">
      {open.map((tab, index) => {
        const { key, view } = tab
        const selected = key === front
        const name = names[index] ?? key
        return (
          <div key={key} className={selected ? 'qm-tab qm-tab-front' : 'qm-tab'}>
            <button
              type="button"
              role="tab"
              aria-selected={selected}
              // At Home none is in front.
              tabIndex={selected || (front === null && index === 0) ? 0 : -1}
              title={view?.title ?? key}
              data-name={name}
              onClick={() => actions.select(tab)}
              onAuxClick={(event) => {
                // The right button sends this event too, as 2; only the middle one, 1, closes.
                if (event.button === 1) actions.close(key)
              }}
            >
              <TabName name={name} />
            </button>
            <button
              type="button"
              className="qm-tab-close"
              aria-label={`Close ${view?.title ?? key}`}
              tabIndex={-1}
              title="Close"
              data-press-on
              onClick={() => actions.close(key)}
            >
              <Icon name="close" size={12} />
            </button>
          </div>
        )
      })}
    </TabRow>
  )
}

/** Cut where it is long, but not what tells a Study's pages apart: “Onboarding … · Notes”. */
function TabName({ name }: { name: string }) {
  // Finds the last ` · ` with 1 to 24 characters after it: `Onboarding · Notes` is cut at 10 into
  // `Onboarding` and ` · Notes`. Without such an ending the second part is empty.
  const page = / · [^·]{1,24}$/.exec(name)?.index ?? name.length
  return (
    <span className="qm-tab-name">
      <span>{name.slice(0, page)}</span>
      <span>{name.slice(page)}</span>
    </span>
  )
}
