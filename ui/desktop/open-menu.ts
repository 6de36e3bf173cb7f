import type { DrawnItem } from '../../app/bridge/channels/desktop'
import { choose, desktopState } from './link'
import { itemsAt, type MenuPath, markedItem, stepInMenu } from './menu-state'

export interface Point {
  x: number
  y: number
}

/**
 * One menu is open at a time: one of the bar's, or a context menu. Its items stay as it opened,
 * whatever the bar becomes meanwhile, so that a click never lands on another.
 */
export type OpenMenu = { path: MenuPath; items: readonly DrawnItem[] } & (
  | { from: 'bar'; place: number }
  | { from: 'context'; at: Point; answer(chosen: number | null): void }
)

let open: OpenMenu | null = null
let openedAt = 0
const watchers = new Set<() => void>()

export const openMenu = (): OpenMenu | null => open

export function watchMenu(watcher: () => void): () => void {
  watchers.add(watcher)
  return () => void watchers.delete(watcher)
}

function change(next: OpenMenu | null): void {
  open = next
  for (const watcher of watchers) watcher()
}

/** `marked` is for the keyboard, which starts on the first item. */
export function openBarMenu(place: number, marked = false): void {
  dismiss()
  openedAt = performance.now()
  const items = desktopState().menus[place]?.items ?? []
  change({ from: 'bar', place, items, path: marked ? stepInMenu(items, [-1], 1) : [-1] })
}

/** It always answers, with the id of the item chosen or null. */
export function openContextMenu(
  items: DrawnItem[],
  at: Point,
  answer: (chosen: number | null) => void,
): void {
  dismiss()
  openedAt = performance.now()
  change({ from: 'context', items, at, answer, path: [-1] })
}

export const mark = (path: MenuPath): void => {
  if (open && open.path.join() !== path.join()) change({ ...open, path })
}

export function dismiss(chosen: number | null = null): void {
  const menu = open
  if (!menu) return
  change(null)
  if (menu.from === 'context') menu.answer(chosen)
  else if (chosen !== null) choose(chosen)
}

export function press(path: MenuPath): void {
  if (!open) return
  const item = markedItem(open.items, path)
  if (item?.kind === 'submenu') mark([...path, -1])
  else if (item?.kind === 'item' && !item.disabled) dismiss(item.id)
}

export const menuOpenedAt = (): number => openedAt

export const levelsOf = (
  menu: OpenMenu,
): { items: readonly DrawnItem[]; prefix: MenuPath; marked: number }[] =>
  menu.path.map((marked, depth) => ({
    items: itemsAt(menu.items, menu.path.slice(0, depth + 1)),
    prefix: menu.path.slice(0, depth),
    marked,
  }))
