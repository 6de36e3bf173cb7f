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
  const added = [...new Set([...first.slice(before.length), ...second.slice(before.length)])]
  const people = added.map((row) => row.split(',', 1)[0]!).filter((id) => RESPONDENT_ID.test(id))
  // Two may have given one number to different people.
  return stood.includes(undefined) || new Set(people).size < people.length
    ? null
    : [...(stood as string[]), ...added]
}
