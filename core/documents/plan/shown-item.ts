import { followItems } from '../model/follow-items'
import type { ShownAmong } from '../model/plan'

/**
 * The item that the page meant: the one at its line, as long as it still has the title shown there,
 * else the one that its neighbours tell, reworded or moved, else the only one with that title.
 */
export function shownItem<Item extends { line: number }>(
  items: readonly Item[],
  titleOf: (item: Item) => string,
  { line, title, among }: { line: number; title: string; among?: ShownAmong },
): Item | 'none' | 'several' {
  const titled = items.filter((item) => titleOf(item) === title)
  const followed = among && followItems(among.titles, items.map(titleOf))[among.at]
  const found = titled.find((item) => item.line === line) ?? items[followed ?? -1]
  return found ?? (titled.length === 1 ? titled[0]! : titled.length === 0 ? 'none' : 'several')
}
