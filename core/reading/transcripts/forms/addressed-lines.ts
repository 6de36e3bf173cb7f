import { withSaidColons } from '../lines/said-colons'

/** `14:05:33 From Ana to Everyone:`, in the language of the tool's window, and `From Ana : words` in older ones. */
const ADDRESSED =
  /^(\d{1,2}:\d\d:\d\d)\s+(?:From|Von|De|Da|Van)\s+(.+?)(?:\s+(?:to|an|à|para|a|aan)\s+.+?)?\s*:(?:\s+(.*))?$/su

const BEGINS_WITH_TIME = /^\d{1,2}:\d\d:\d\d\s/

/** Somebody may be called De Boer. */
const NEARLY_ALL = 0.9

/** What was written beside a meeting says to whom, which is no part of anybody's name. All else there is said. */
export function withoutAddressees(
  written: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const timed = written.filter((line) => BEGINS_WITH_TIME.test(line))
  const addressed = timed.filter((line) => ADDRESSED.test(line))
  if (addressed.length < 2 || addressed.length < NEARLY_ALL * timed.length) return written
  const lines = written.map(withSaidColons)
  for (const [index, line] of written.entries()) {
    const [, time, name, words = ''] = ADDRESSED.exec(line) ?? []
    if (!name) continue
    speakers.add(name)
    const below = written[index + 1] ?? ''
    const isBelow = !words && below && !BEGINS_WITH_TIME.test(below)
    lines[index] = `[${time}] ${name}: ${withSaidColons(isBelow ? below : words)}`.trim()
    if (isBelow) lines[index + 1] = ''
  }
  return lines
}
