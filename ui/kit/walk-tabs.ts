import type { KeyboardEvent } from 'react'

/**
 * The keyboard in a row of tabs: the arrows lead from tab to tab, Enter brings one to the front and
 * Delete presses the button beside it, which closes it.
 */
export function walkTabs(event: KeyboardEvent<HTMLElement>): void {
  const row = event.currentTarget
  const tabs = () => [...row.querySelectorAll<HTMLElement>('[role=tab]')]
  const all = tabs()
  const at = all.indexOf(event.target as HTMLElement)
  if (at < 0 || event.metaKey || event.ctrlKey || event.altKey) return
  if (event.key === 'Tab') {
    skipOthers(all, all[at])
    return
  }
  const to = {
    ArrowRight: (at + 1) % all.length,
    ArrowLeft: (at || all.length) - 1,
    Home: 0,
    End: all.length - 1,
  }[event.key]
  const close = event.key === 'Delete' && all[at]?.nextElementSibling
  if (to !== undefined) all[to]?.focus()
  else if (close instanceof HTMLElement && close.role !== 'tab') {
    close.click()
    requestAnimationFrame(() => (tabs()[at] ?? tabs().at(-1))?.focus())
  } else return
  event.preventDefault()
}

/** The row is one stop: from a tab that was walked to, Tab leads out of it, not to the one in front. */
function skipOthers(tabs: readonly HTMLElement[], from: HTMLElement | undefined): void {
  const stop = tabs.find((tab) => tab !== from && tab.tabIndex === 0)
  if (!stop) return
  stop.tabIndex = -1
  setTimeout(() => {
    stop.tabIndex = 0
  })
}
