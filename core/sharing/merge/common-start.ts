/**
 * The version that two people began with, among those that this machine saw, the
 * oldest first, which both had; null when there is none. Were it one that either
 * of them never had, a merge would take the work they never saw for work they
 * deleted: so a version counts only as long as both went along with each step to it.
 */
export function commonStart(
  versions: readonly string[],
  ours: string,
  theirs: string,
): string | null {
  const sides = [ours, theirs].map(countLines)
  let start: { text: string; lines: Map<string, number> } | null = null
  for (const text of versions) {
    const lines = countLines(text)
    const before = start?.lines
    if (before && !sides.every((side) => wentAlong(before, lines, side))) break
    start = { text, lines }
  }
  return start?.text ?? null
}

/** Whether a text still has every line of a version. */
export const holdsAll = (text: string, version: string): boolean =>
  wentAlong(new Map(), countLines(version), countLines(text))

/** Whether a text has what the step from one version to the next added, and lacks what it removed. */
function wentAlong(
  before: Map<string, number>,
  after: Map<string, number>,
  text: Map<string, number>,
): boolean {
  const count = (lines: Map<string, number>, line: string) => lines.get(line) ?? 0
  for (const [line, now] of after)
    if (now > count(before, line) && count(text, line) < now) return false
  for (const [line, was] of before) {
    const now = count(after, line)
    if (now < was && count(text, line) > now) return false
  }
  return true
}

function countLines(text: string): Map<string, number> {
  const lines = new Map<string, number>()
  for (const each of text.split('\n')) {
    const line = each.trimEnd()
    if (line) lines.set(line, (lines.get(line) ?? 0) + 1)
  }
  return lines
}
