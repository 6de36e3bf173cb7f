import { useSyncExternalStore } from 'react'
import { shortcutText, withKeys } from './keys'
import { type DesktopState, desktopState, watchDesktop } from './link'
import { type OpenMenu, openMenu, watchMenu } from './open-menu'
import { keysGoToTerminal, watchTerminalFocus } from './terminal-focus'

export const useDesktop = (): DesktopState => useSyncExternalStore(watchDesktop, desktopState)
export const useOpenMenu = (): OpenMenu | null => useSyncExternalStore(watchMenu, openMenu)

/** Names the app's keys as they are to be pressed now: in a terminal some need Shift as well. */
export function useKeys() {
  const keyboard = { terminal: useSyncExternalStore(watchTerminalFocus, keysGoToTerminal) }
  return {
    withKeys: (text: string) => withKeys(text, keyboard),
    shortcutText: (shortcut: string) => shortcutText(shortcut, keyboard),
  }
}
