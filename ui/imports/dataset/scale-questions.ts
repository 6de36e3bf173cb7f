import { norm } from '../../../core/quant/model/answers'
import type { ColumnGuess } from '../../../core/quant/model/dataset-import'
import type { OpenChoice } from './survey-words'

/** Whether the researcher has to say what the points of a column's scale are. */
export const asksForPoints = ({ scales }: ColumnGuess, { keep, type }: OpenChoice): boolean =>
  keep === 'data' && type === 'ordinal' && scales !== undefined && scales.length !== 1

const isSame = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && one.every((point, at) => norm(point) === norm(other[at]!))

/** The points that a column has if its scale is the one that was just told of another; else null. */
function pointsAsIn(
  points: readonly string[],
  { scales = [], answers = [] }: ColumnGuess,
): string[] | null {
  const scale = scales.find((each) => isSame(each, points))
  if (scale) return scale
  const written = new Map(answers.map((answer) => [norm(answer), answer]))
  const found = points.filter((point) => written.has(norm(point)))
  if (found.length === 0 || found.length < written.size) return null
  return points.map((point) => written.get(norm(point)) ?? point)
}

/** The points of scales that the researcher told, by column; `from` is where it was asked. */
export type ToldPoints = ReadonlyMap<number, { points: string[]; from: number }>

/** Every scale is asked about once: an answer holds for all columns that have the same. */
export function withPoints(
  told: ToldPoints,
  guesses: readonly ColumnGuess[],
  column: number,
  points: string[] | undefined,
): ToldPoints {
  const next = new Map([...told].filter(([each, { from }]) => each !== column && from !== column))
  if (!points) return next
  next.set(column, { points, from: column })
  for (const [other, guess] of guesses.entries()) {
    const same = next.has(other) ? null : pointsAsIn(points, guess)
    if (same) next.set(other, { points: same, from: column })
  }
  return next
}
