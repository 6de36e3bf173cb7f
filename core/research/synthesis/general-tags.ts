import type { StudyError } from '../../records/model/errors'
import { dimensionProblems } from '../../records/model/general-tag-rules'
import type { Dimension, ItemType } from '../../records/model/records'

interface TagCheck {
  item: ItemType
  /** All of the Codebook's. */
  dimensions: readonly Dimension[]
  /** Carried before: an old tag or an old problem never blocks a change. */
  had: readonly string[]
  Failure: new (message: string) => StudyError
  /** Why a tag that is no general tag can't be carried. */
  refusal(tag: unknown): string
}

/** The general tags for a Finding or an Insight, each once. */
export function checkGeneralTags(given: unknown, check: TagCheck): string[] {
  const { item, dimensions, had, Failure, refusal } = check
  if (!Array.isArray(given)) throw new Failure('Tags must be a list of general tag ids.')
  const known = new Set([...had, ...dimensions.flatMap(({ values }) => values.map(({ id }) => id))])
  for (const tag of given) if (!known.has(tag)) throw new Failure(refusal(tag))
  const tags = [...new Set<string>(given)]
  const old = dimensionProblems(dimensions, item, had)
  const problem = dimensionProblems(dimensions, item, tags).find((each) => !old.includes(each))
  if (problem) throw new Failure(`${problem}.`)
  return tags
}
