import type { EditedLine } from './lines'

/** A line to draw, or lines far away that only take up their room. */
export type Row = EditedLine | { far: EditedLine[] }

/** A shorter stretch is drawn at once, such as the new half of a line that was split. */
const SHORTEST = 5
const LONGEST = 40

/** Hours of talk open at once: only what has come near the window is drawn. */
export function rowsOf(lines: readonly EditedLine[], near: ReadonlySet<number>): Row[] {
  const rows: Row[] = []
  let far: EditedLine[] = []
  const close = () => {
    if (far.length < SHORTEST) rows.push(...far)
    else rows.push({ far })
    far = []
  }
  for (const line of lines) {
    if (near.has(line.key)) {
      close()
      rows.push(line)
    } else if (far.push(line) === LONGEST) close()
  }
  close()
  return rows
}

/** Pixels, roughly. */
export const guessHeight = (far: readonly EditedLine[]): number =>
  far.reduce((sum, { segment }) => sum + 46 + 24 * Math.ceil(segment.text.length / 50), 0)
