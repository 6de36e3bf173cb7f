/** How often each different answer was given, in order of first appearance. */
export type AnswerCounts = ReadonlyMap<string, number>

/** Most columns have few different answers, and each is looked at once. */
export function countsOf(answers: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>()
  for (const answer of answers) counts.set(answer, (counts.get(answer) ?? 0) + 1)
  return counts
}

/** How many gave one of these. */
export function countOf(counts: AnswerCounts, answers: Iterable<string> = counts.keys()): number {
  let count = 0
  for (const answer of answers) count += counts.get(answer)!
  return count
}
