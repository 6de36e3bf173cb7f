import type { TranscriptSegment } from '../../../../core/sessions/model/transcript'

/** A line on the screen; it stays the same row when others come and go around it. */
export interface EditedLine {
  key: number
  segment: TranscriptSegment
}

const same = (a: TranscriptSegment, b: TranscriptSegment): boolean =>
  a === b ||
  (a.start === b.start && a.end === b.end && a.speaker === b.speaker && a.text === b.text)

/**
 * Finds the lines shown in a new answer, so that what is being typed in one
 * isn't lost with it. A line that changed keeps its row by its place among the
 * changed ones.
 */
export function followLines(
  shown: readonly EditedLine[],
  segments: readonly TranscriptSegment[],
): EditedLine[] {
  const shorter = Math.min(shown.length, segments.length)
  let head = 0
  while (head < shorter && same(shown[head]!.segment, segments[head]!)) head++
  let tail = 0
  while (tail < shorter - head && same(shown.at(-1 - tail)!.segment, segments.at(-1 - tail)!))
    tail++

  // Those left over by an edit in the middle: the same line may stand elsewhere now.
  const changed = new Set(shown.slice(head, shown.length - tail))
  const byWords = new Map([...changed].map((line) => [wordsOf(line.segment), line]))
  const between = segments.slice(head, segments.length - tail).map((segment) => {
    const line = byWords.get(wordsOf(segment))
    return line && changed.delete(line) ? line : segment
  })
  const left = changed.values()
  let highest = shown.reduce((highest, { key }) => Math.max(highest, key), 0)
  return [
    ...shown.slice(0, head),
    ...between.map((line) =>
      'key' in line ? line : { key: left.next().value?.key ?? ++highest, segment: line },
    ),
    ...shown.slice(shown.length - tail),
  ]
}

const wordsOf = ({ start, end, speaker, text }: TranscriptSegment): string =>
  JSON.stringify([start, end, speaker, text])

/** Each speaker with the number of lines, in the order in which they first speak. */
export function speakerCounts(
  lines: readonly Pick<TranscriptSegment, 'speaker'>[],
): [speaker: string | null, lines: number][] {
  const counts = new Map<string | null, number>()
  for (const { speaker } of lines) counts.set(speaker, (counts.get(speaker) ?? 0) + 1)
  return [...counts]
}

/** How many lines the speaker of line `at` goes on for after it. */
export function runRest(lines: readonly Pick<TranscriptSegment, 'speaker'>[], at: number): number {
  const speaker = lines[at]?.speaker
  let next = at + 1
  while (next < lines.length && lines[next]!.speaker === speaker) next++
  return next - at - 1
}
