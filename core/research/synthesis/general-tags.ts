import { textsOf } from '../../records/files/record-fields'
import type { FieldProblem } from '../../records/model/field-problem'
import { dimensionProblems, type ItemType } from '../../records/model/general-tag-rules'
import type { Dimension } from '../../records/model/records'

interface TagRules {
  item: ItemType
  /** All of the Codebook's. */
  dimensions: readonly Dimension[]
  /** Carried before: an old tag or an old problem never blocks a change. */
  had?: readonly string[]
  /** Why a tag that is no general tag can't be carried. */
  refusal(tag: unknown): string
}

/** What the general tags of a Finding or an Insight break. */
export function generalTagProblems(
  tags: unknown,
  { item, dimensions, had = [], refusal }: TagRules,
): FieldProblem[] {
  if (!Array.isArray(tags))
    return [{ at: ['tags'], message: 'Tags must be a list of general tag ids.' }]
  const known = new Set<unknown>([
    ...had,
    ...dimensions.flatMap(({ values }) => values.map(({ id }) => id)),
  ])
  const old = dimensionProblems(dimensions, item, had)
  return [
    ...tags.flatMap((tag, index) =>
      known.has(tag)
        ? []
        : {
            at: ['tags', index],
            message: refusal(tag),
            fix: `Use general tag values for ${item} (\`quillmoor codes\`), or remove it.`,
          },
    ),
    ...dimensionProblems(dimensions, item, textsOf(tags))
      .filter((problem) => !old.includes(problem))
      .map((problem) => ({
        at: ['tags'],
        message: `${problem}.`,
        fix: `Keep one value per \`select: one\` dimension, and only general tags that apply to ${item}.`,
      })),
  ]
}
