/**
 * The item that the page meant: the one at its line, as long as it still has
 * the title shown there, else the only one with that title.
 */
export function shownItem<Item extends { line: number }>(
  items: readonly Item[],
  titleOf: (item: Item) => string,
  shown: { line: number; title: string },
): Item | 'none' | 'several' {
  const titled = items.filter((item) => titleOf(item) === shown.title)
  const found = titled.find(({ line }) => line === shown.line)
  return found ?? (titled.length === 1 ? titled[0]! : titled.length === 0 ? 'none' : 'several')
}
