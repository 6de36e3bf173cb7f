import type { TranscriptSegment } from '../../../../core/sessions/model/transcript'

/** A line on the screen; it stays the same row when others come and go around it. */
export interface EditedLine {
  key: number
  segment: TranscriptSegment
}

const same = (a: TranscriptSegment, b: TranscriptSegment): boolean =>
  a === b ||
  (a.start === b.start && a.end === b.end && a.speaker === b.speaker && a.text === b.text)

/** What tells a line that moved or changed: all of it, else its words, else its time. */
const SIGNS: ((segment: TranscriptSegment) => unknown)[] = [
  ({ start, end, speaker, text }) => JSON.stringify([start, end, speaker, text]),
  ({ text }) => text,
  ({ start }) => start,
]

/**
 * Finds the lines shown in a new answer, so that what is being typed in one
 * neither goes with it nor ends up in another.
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

  const changed = segments.slice(head, segments.length - tail)
  const found = new Map<TranscriptSegment, EditedLine>()
  let left = shown.slice(head, shown.length - tail)
  for (const sign of SIGNS) {
    const lines = new Map<unknown, EditedLine[]>()
    for (const line of left) {
      const alike = lines.get(sign(line.segment))
      if (alike) alike.push(line)
      else lines.set(sign(line.segment), [line])
    }
    for (const segment of changed) {
      const line = found.has(segment) ? undefined : lines.get(sign(segment))?.shift()
      if (line) found.set(segment, line)
    }
    const taken = new Set(found.values())
    left = left.filter((line) => !taken.has(line))
  }
  let highest = shown.reduce((highest, { key }) => Math.max(highest, key), 0)
  return [
    ...shown.slice(0, head),
    ...changed.map((segment) => {
      const line = found.get(segment)
      if (line && same(line.segment, segment)) return line
      return { key: line?.key ?? ++highest, segment }
    }),
    ...shown.slice(shown.length - tail),
  ]
}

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
