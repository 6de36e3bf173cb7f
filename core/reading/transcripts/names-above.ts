import { withSaidColons } from './plain-signs'
import { takingTurns } from './speaker-name'
import { speakingAmong } from './speaking-among'
import { mayBeName } from './turn'

const isName = (line: string): boolean =>
  mayBeName(line) && !/[.?!…。？！؟।,;]$|:(?:\s|$)|：/.test(line)

/**
 * Lines in which a name that stands alone above its words has a colon. Only that few names do so again and
 * again tells, above a quarter of all lines or most paragraphs. "Okay" is the last that somebody says.
 */
export function withColons(lines: readonly string[]): readonly string[] {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const begun = filled.filter((index) => !lines[index - 1]).length
  const again = takingTurns(filled.map((index) => (isName(lines[index]!) ? lines[index] : null)))
  const above = filled.filter(
    (index, place) => again.has(lines[index]!) && !again.has(lines[filled[place + 1] ?? -1] ?? ''),
  )
  const speakers = takingTurns(above.map((index) => lines[index]))
  const turns = new Set(above.filter((index) => speakers.has(lines[index]!)))
  const areMany = turns.size * 4 >= filled.length || turns.size * 4 >= begun * 3
  if (speakers.size < 2 || speakers.size * 2 > turns.size || !areMany) return lines
  const usual = speakingAmong(lines)
  const told = usual.turns.filter(
    (turn) => usual.speakers.has(turn.name) && !usual.others.has(turn),
  )
  if (told.length * 2 > turns.size) return lines
  return lines.map((line, index) => (turns.has(index) ? `${line}:` : withSaidColons(line)))
}
