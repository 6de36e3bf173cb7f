import type { Turn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { looksLikeName } from '../names/name-shapes'
import { type Begun, isFact, wordsBehindName } from './fact-lines'

const NEARLY_ALL = 0.9
const HARDLY_ANY = 0.1

/** "54, nurse", "weiblich, 34 Jahre" */
export const HAS_AGE = /^(?=.*[,،、，])(?:.*[\s,،、，])?\p{Nd}{2}(?![\p{Nd}:.])/u

/** "I: Ana Horvat", "B: Bo", and below it they speak. They may begin with "Hello", too. */
export function tellWhoIsWho(
  found: readonly Turn[],
  turns: readonly Turn[],
  lines: readonly string[],
  begun: Begun,
): boolean {
  const below = turns.slice(found.length)
  if (found.every((turn) => HAS_AGE.test(wordsBehindName(turn, lines)))) return true
  const names = found.map((turn) =>
    wordsBehindName(turn, lines)
      .split(/[,،、(（]/)[0]!
      .trim(),
  )
  const isApart = blockAbove(found, turns, lines).length === found.length
  const areNames =
    names.some(isCommonName) || (found.length > 1 && isApart && names.every(looksLikeName))
  const areKnown = found.length > 1 && names.every(isCommonName)
  return (
    areNames &&
    lines.slice(found[0]!.index, found.at(-1)!.index + 1).filter(Boolean).length === found.length &&
    // In Thai, most that is said looks like a fact.
    (areKnown ||
      below.filter((turn) => isFact(turn, lines, begun)).length <= below.length * HARDLY_ANY)
  )
}

/** Those up to the first empty line, where turns stand apart from each other, or don't, and these do otherwise. */
export function blockAbove(
  found: readonly Turn[],
  turns: readonly Turn[],
  lines: readonly string[],
): Turn[] {
  // Below the last fact may stand who was there: "Ana, Bo".
  const isLast = ({ index }: Turn, at: number) =>
    lines.slice(index + 1, found[at + 1]?.index ?? index + 2).includes('')
  const end = found.findIndex(isLast) + 1
  // Above the first one stands the block's empty line.
  const below = turns.slice(end + 1)
  const apart = below.filter(({ index }) => !lines[index - 1]).length
  const isOther =
    apart < below.length * HARDLY_ANY || (end > 1 && apart > below.length * NEARLY_ALL)
  return isOther ? found.slice(0, end) : []
}
