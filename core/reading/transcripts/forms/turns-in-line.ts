import { takingTurns } from '../lines/named-line'
import { STOPS } from '../lines/sentence-ends'

/** In lines with something in them: a page that was copied may have lost all its others. */
const MOST_LINES = 3
const FEWEST_TURNS = 4

/** Behind a sentence: `… home? Ana: By bike.` */
const BEGINS = new RegExp(
  String.raw`(?<=^|[${STOPS}]["”»」)\]]?\s+)([\p{L}\p{N}][^\s:：.?!]*(?:\s[^\s:：.?!]+){0,3})(?::\s|：)`,
  'gu',
)

/** Lines in which each turn has its own, where all of a talk stands in one. */
export function withTurnsApart(lines: readonly string[]): readonly string[] {
  if (lines.filter((line) => line.trim()).length > MOST_LINES) return lines
  const names = lines.flatMap((line) => [...line.matchAll(BEGINS)].map(([, name]) => name))
  const again = takingTurns(names)
  const turns = names.filter((name) => again.has(name!)).length
  if (again.size < 2 || turns < FEWEST_TURNS) return lines
  return lines.flatMap((line) =>
    line
      .replace(BEGINS, (begin, name) => (again.has(name) ? `\n${begin}` : begin))
      .trim()
      .split('\n'),
  )
}
