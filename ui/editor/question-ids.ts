import { splitLines, withoutId } from '../../core/documents/model/markdown-lines'

/**
 * The app writes research questions' IDs into a plan while somebody may be typing in it. When that
 * is all that changed from `before` to `after`, this gives the typed text with the new IDs; null for
 * any other change.
 */
export function keepQuestionIds(typed: string, before: string, after: string): string | null {
  const [lines, old, now] = [typed, before, after].map(splitLines) as [string[], string[], string[]]
  const onlyIds =
    old.length === now.length &&
    old.every((line, at) => line === now[at] || withoutId(line) === withoutId(now[at] ?? ''))
  if (!onlyIds) return null
  for (const [at, line] of old.entries()) {
    if (line === now[at]) continue
    // A line that was moved is found again as long as it is the only one of its kind.
    const place = lines[at] === line ? at : lines.indexOf(line)
    if (place >= 0 && (place === at || lines.lastIndexOf(line) === place))
      lines[place] = now[at] ?? line
  }
  return lines.join('\n')
}
