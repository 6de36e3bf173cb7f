import { RESPONDENT_ID } from '../../quant/model/dataset-records'

/**
 * Rows of a table that two people changed side by side: those that either added at the end stay, and
 * of those that stood there each is its writer's. Null where somebody has to choose.
 */
export function joinRows(
  before: readonly string[],
  first: readonly string[],
  second: readonly string[],
): readonly string[] | null {
  const stood = before.map((row, at) => {
    const [one, other] = [first[at], second[at]]
    return one === row || one === other ? other : other === row ? one : undefined
  })
  const [ones, others] = [first.slice(before.length), second.slice(before.length)]
  const added = [...ones, ...others.filter((row) => !ones.includes(row))]
  const people = added.map((row) => row.split(',', 1)[0]!).filter((id) => RESPONDENT_ID.test(id))
  // Two may have given one number to different people.
  const isUnclear = stood.includes(undefined) || new Set(people).size < people.length
  return isUnclear || [...before, ...first, ...second].some(isPart)
    ? null
    : [...(stood as string[]), ...added]
}

/** Of a row with a line break in one of its cells. */
const isPart = (line: string): boolean => line.split('"').length % 2 === 0
