/*
 * Turns the keys pressed while a menu is open into a new marked path, a neighbouring menu of the
 * bar, a press or a dismissal. Paths are worked out from the items the menu opened with, and
 * `mark` applies them.
 */
import type { DrawnItem } from '../../app/bridge/channels/desktop'
import { desktopState } from './link'
import { enter, stepInMenu, toEnd, toLetter } from './menu-state'
import { dismiss, mark, type OpenMenu, openBarMenu, openMenu, press } from './open-menu'

function neighbour(menu: OpenMenu, by: 1 | -1): void {
  if (menu.from !== 'bar') return
  const count = desktopState().menus.length
  // Adding `count` keeps the remainder from going negative: from place 0 of 5, a step left gives
  // (0 - 1 + 5) % 5 = 4.
  openBarMenu((menu.place + by + count) % count, true)
}

const KEYS: Record<string, (menu: OpenMenu, items: readonly DrawnItem[]) => void> = {
  ArrowDown: (menu, items) => mark(stepInMenu(items, menu.path, 1)),
  ArrowUp: (menu, items) => mark(stepInMenu(items, menu.path, -1)),
  Home: (menu, items) => mark(toEnd(items, menu.path, 'first')),
  End: (menu, items) => mark(toEnd(items, menu.path, 'last')),
  ArrowRight(menu, items) {
    // Null without a submenu under the mark; then the bar moves on, while a context menu stays as
    // it is.
    const inside = enter(items, menu.path)
    if (inside) mark(inside)
    else neighbour(menu, 1)
  },
  ArrowLeft(menu) {
    // Dropping the last level closes the submenu and leaves its parent marked: [2, 0] becomes [2].
    if (menu.path.length > 1) mark(menu.path.slice(0, -1))
    else neighbour(menu, -1)
  },
  Enter(menu, items) {
    const inside = enter(items, menu.path)
    if (inside) mark(inside)
    else press(menu.path)
  },
  Escape(menu) {
    if (menu.path.length > 1) mark(menu.path.slice(0, -1))
    else dismiss()
  },
  Tab: () => dismiss(),
  F10: () => dismiss(),
}
KEYS[' '] = KEYS.Enter as (typeof KEYS)[string]

/** While a menu is open every key belongs to it, and the focus stays where it was. */
export function menuTakesKey(event: KeyboardEvent): boolean {
  const menu = openMenu()
  if (!menu) return false
  const { items } = menu
  const act = KEYS[event.key]
  if (act) act(menu, items)
  else if (event.key.length === 1 && !event.ctrlKey && !event.metaKey)
    mark(toLetter(items, menu.path, event.key))
  return true
}
