import type { DrawnItem } from '../../app/bridge/channels/desktop'

/**
 * Where an open menu stands: the marked item of each open level, -1 for none. Submenus are the
 * levels after the first.
 */
export type MenuPath = readonly number[]

export const itemsAt = (items: readonly DrawnItem[], path: MenuPath): readonly DrawnItem[] =>
  path.slice(0, -1).reduce<readonly DrawnItem[]>((level, place) => {
    const item = level[place]
    return item?.kind === 'submenu' ? item.items : []
  }, items)

export const markedItem = (items: readonly DrawnItem[], path: MenuPath): DrawnItem | undefined =>
  itemsAt(items, path)[path.at(-1) ?? -1]

const canMark = (item: DrawnItem | undefined): boolean =>
  item?.kind === 'submenu' || (item?.kind === 'item' && !item.disabled)

/** The next item in a direction that can be marked, round the end. */
export function stepInMenu(items: readonly DrawnItem[], path: MenuPath, by: 1 | -1): MenuPath {
  const level = itemsAt(items, path)
  const from = path.at(-1) ?? -1
  const start = from < 0 && by < 0 ? 0 : from
  for (let count = 1; count <= level.length; count++) {
    const place = (start + by * count + level.length * 2) % level.length
    if (canMark(level[place])) return [...path.slice(0, -1), place]
  }
  return path
}

export const toEnd = (
  items: readonly DrawnItem[],
  path: MenuPath,
  end: 'first' | 'last',
): MenuPath =>
  stepInMenu(items, [...path.slice(0, -1), end === 'first' ? -1 : 0], end === 'first' ? 1 : -1)

/** The next item whose name begins with the letter typed. */
export function toLetter(items: readonly DrawnItem[], path: MenuPath, letter: string): MenuPath {
  const level = itemsAt(items, path)
  const from = path.at(-1) ?? -1
  const places = level.map((_, place) => (from + 1 + place) % level.length)
  const found = places.find((place) => {
    const item = level[place]
    return (
      canMark(item) &&
      item?.kind !== 'separator' &&
      item?.label.toLowerCase().startsWith(letter.toLowerCase())
    )
  })
  return found === undefined ? path : [...path.slice(0, -1), found]
}

/** Into the marked submenu; null when the marked item has none. */
export const enter = (items: readonly DrawnItem[], path: MenuPath): MenuPath | null =>
  markedItem(items, path)?.kind === 'submenu' ? stepInMenu(items, [...path, -1], 1) : null

export type DrawnCommand = Extract<DrawnItem, { kind: 'item' }>

/** Every item that has a key, in submenus too. */
export const itemsWithKeys = (items: readonly DrawnItem[]): DrawnCommand[] =>
  items.flatMap((item) =>
    item.kind === 'submenu'
      ? itemsWithKeys(item.items)
      : item.kind === 'item' && item.key
        ? item
        : [],
  )
