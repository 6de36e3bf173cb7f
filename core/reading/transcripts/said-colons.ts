import { withSaidColons } from './plain-signs'
import { turnOn } from './turn'

/**
 * Where people take turns on the lines in `begun`, all other colons are said, but where one of the `speakers`
 * begins in another way. Above the first turn stand facts: "Interviewer: Max".
 */
export function withOthersSaid(
  lines: readonly string[],
  begun: ReadonlySet<number>,
  speakers: ReadonlySet<string>,
): string[] {
  const [first = 0] = begun
  const isTurn = (line: string, index: number) =>
    begun.has(index) || (index > first && speakers.has(turnOn(line, index)?.name ?? ''))
  return lines.map((line, index) => (isTurn(line, index) ? line : withSaidColons(line)))
}
