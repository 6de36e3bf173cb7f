/*
 * Lays out the window's top row and keeps no state of its own. Its buttons call straight into
 * `shell`, while `tabs` decides which of the two moves are possible. The menus and the sharing
 * controls are made by the caller and only placed here, at the two ends of the row.
 */
import type { ReactNode } from 'react'
import { useKeys } from '../../desktop/use-desktop'
import { IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import type { Shell } from '../commands/shell'
import { Logo } from '../Logo'
import { canGoForward } from '../navigation/place-history'
import { canGoBack, type Tabs } from '../navigation/tabs'
import './title-bar.css'

/** The window's first row: the app's menus, where to go, and the way to everything else. */
export function TitleBar({
  menuBar,
  shell,
  tabs,
  sharing,
}: {
  menuBar: ReactNode
  shell: Shell
  /**
   * Read only to enable Back and Forward. The moves themselves run on `shell.tabs`, so both have
   * to stand for the same tabs, or a button would be enabled for a move that isn't there.
   */
  tabs: Tabs
  sharing: ReactNode
}) {
  // Both look up keys by command id, so no shortcut is written out here: `withKeyOf` works on a
  // tooltip's text, `keyOf` fills the search button's key label.
  const { keyOf, withKeyOf } = useKeys()
  return (
    <header className="qm-title-bar">
      {menuBar}
      <div className="qm-title-moves">
        <IconButton
          icon="chevron-left"
          label="Back"
          title={withKeyOf('nav.back', 'Back')}
          disabled={!canGoBack(tabs)}
          onClick={shell.tabs.goBack}
        />
        <IconButton
          icon="chevron-right"
          label="Forward"
          title={withKeyOf('nav.forward', 'Forward')}
          disabled={!canGoForward(tabs.history)}
          onClick={shell.tabs.goForward}
        />
        <IconButton
          icon="history"
          label="History"
          title={withKeyOf('history.open', 'History: undo a change')}
          disabled={!shell.ready}
          onClick={shell.showHistory}
        />
      </div>
      <Logo />
      {shell.workspace && (
        <span className="qm-title-name qm-cut" title={shell.workspace.root}>
          {shell.workspace.name}
        </span>
      )}
      <button
        type="button"
        className="qm-title-search"
        title={withKeyOf('palette.open', 'Search or run a command')}
        onClick={shell.openPalette}
      >
        <Icon name="search" size={14} />
        <span className="qm-cut">Search or run a command</span>
        <kbd>{keyOf('palette.open')}</kbd>
      </button>
      {sharing}
    </header>
  )
}
