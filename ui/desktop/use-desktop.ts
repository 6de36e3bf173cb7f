import { useSyncExternalStore } from 'react'
import { type DesktopState, desktopState, watchDesktop } from './link'
import { type OpenMenu, openMenu, watchMenu } from './open-menu'

export const useDesktop = (): DesktopState => useSyncExternalStore(watchDesktop, desktopState)
export const useOpenMenu = (): OpenMenu | null => useSyncExternalStore(watchMenu, openMenu)
