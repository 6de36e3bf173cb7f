/**
 * Names the items of a text by what they are called, not by their line: one above may get longer
 * while somebody types in the panel. Each keeps its fields, and what is typed in them.
 */
export function itemKeys(titles: readonly string[]): string[] {
  const met = new Map<string, number>()
  return titles.map((title) => {
    const before = met.get(title) ?? 0
    met.set(title, before + 1)
    return `${before} ${title}`
  })
}
