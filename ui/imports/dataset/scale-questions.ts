import { norm } from '../../../core/quant/model/answers'
import type { ColumnGuess } from '../../../core/quant/model/dataset-import'
import type { OpenChoice } from './survey-words'

/** What the researcher told of a scale. */
export interface ToldScale {
  /** From low to high. */
  points: readonly string[]
  /** Answers that are none of them. */
  noPoints: readonly string[]
}

/** Whether the researcher has to say what the points of a column's scale are. */
export const asksForPoints = ({ scales }: ColumnGuess, { keep, type }: OpenChoice): boolean =>
  keep === 'data' && type === 'ordinal' && scales !== undefined && scales.length !== 1

/** Whether that is shown: also where an answer is no point of the only scale that fits. */
export const showsScale = (guess: ColumnGuess, choice: OpenChoice): boolean =>
  asksForPoints(guess, choice) ||
  (choice.keep === 'data' &&
    choice.type === 'ordinal' &&
    guess.scales !== undefined &&
    guess.noPoints !== undefined)

const isSame = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && one.every((point, at) => norm(point) === norm(other[at]!))

/** The scale that a column has if it is the one that was just told of another; else null. */
function scaleAsIn(
  { points, noPoints }: ToldScale,
  { scales = [], answers = [], noPoints: asides = [] }: ColumnGuess,
): ToldScale | null {
  const written = new Map([...asides, ...answers].map((answer) => [norm(answer), answer]))
  const asHere = (told: readonly string[]) => told.map((each) => written.get(norm(each)) ?? each)
  const scale = scales.find((each) => isSame(each, points))
  if (scale) return { points: scale, noPoints: asHere(noPoints) }
  const isPoint = (answer: string) => points.some((point) => norm(point) === norm(answer))
  const isTold = (answer: string) =>
    isPoint(answer) || noPoints.some((each) => norm(each) === norm(answer))
  if (!answers.some(isPoint) || !answers.every(isTold)) return null
  return { points: asHere(points), noPoints: asHere(noPoints) }
}

/** The scales that the researcher told, by column; `from` is where it was asked. */
export type ToldScales = ReadonlyMap<number, ToldScale & { from: number }>

/** Every scale is asked about once: an answer holds for all columns that have the same. */
export function withScale(
  told: ToldScales,
  guesses: readonly ColumnGuess[],
  column: number,
  scale: ToldScale | undefined,
): ToldScales {
  const next = new Map([...told].filter(([each, { from }]) => each !== column && from !== column))
  if (!scale) return next
  next.set(column, { ...scale, from: column })
  for (const [other, guess] of guesses.entries()) {
    const same = next.has(other) ? null : scaleAsIn(scale, guess)
    if (same) next.set(other, { ...same, from: column })
  }
  return next
}
