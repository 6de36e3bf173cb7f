import { takingTurns } from './speaker-name'
import { mayBeName } from './turn'

const isName = (line: string): boolean =>
  mayBeName(line) && !/[.?!…。？！؟]$|:(?:\s|$)|：/.test(line)

/**
 * Lines in which a name that stands alone above its words has a colon. Only an empty line above it tells, and
 * that few names begin nearly all paragraphs.
 */
export function withColons(lines: readonly string[]): readonly string[] {
  const begun = lines.flatMap((line, index) => (line && !lines[index - 1] ? [index] : []))
  const isAbove = (index: number) => Boolean(lines[index + 1])
  const names = begun.flatMap((index) =>
    isAbove(index) && isName(lines[index]!) ? [lines[index]!] : [],
  )
  const speakers = takingTurns(names)
  const turns = names.filter((name) => speakers.has(name)).length
  if (speakers.size < 2 || speakers.size * 2 > turns || turns * 4 < begun.length * 3) return lines
  return lines.map((line, index) => (isAbove(index) && speakers.has(line) ? `${line}:` : line))
}
