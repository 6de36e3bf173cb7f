/** The nearest line with something on it above another. */
export function lineAbove(index: number, lines: readonly string[]): string {
  let above = index - 1
  while (above > 0 && !lines[above]) above--
  return lines[above] ?? ''
}

/** Where the nearest such line below it stands, or -1. */
export const indexBelow = (index: number, lines: readonly string[]): number =>
  lines.findIndex((line, other) => other > index && line)
