import { useSyncExternalStore } from 'react'
import { COMMANDS, type CommandId } from '../../app/bridge/channels/commands'
import { ownKeyText, shortcutText } from './keys'
import { type DesktopState, desktopState, watchDesktop } from './link'
import { type OpenMenu, openMenu, watchMenu } from './open-menu'
import { keysGoToTerminal, watchTerminalFocus } from './terminal-focus'

export const useDesktop = (): DesktopState => useSyncExternalStore(watchDesktop, desktopState)
export const useOpenMenu = (): OpenMenu | null => useSyncExternalStore(watchMenu, openMenu)

/** Names the app's keys as they are to be pressed now: in a terminal some need Shift as well. */
export function useKeys() {
  const keyboard = { terminal: useSyncExternalStore(watchTerminalFocus, keysGoToTerminal) }
  const keyOf = (command: CommandId) => shortcutText(COMMANDS[command].key ?? '', keyboard)
  return {
    shortcutText: (shortcut: string) => shortcutText(shortcut, keyboard),
    ownKeyText: (shortcut: string, all: readonly string[]) => ownKeyText(shortcut, all, keyboard),
    keyOf,
    /** The tooltip of a button that does the same as a command. */
    withKeyOf: (command: CommandId, text: string) => `${text} (${keyOf(command)})`,
  }
}
