import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { takingTurns } from '../transcripts/lines/named-line'
import { isCommonName } from '../transcripts/names/common-names'
import { kindOf } from '../transcripts/names/name-shapes'
import { shareOf } from './said-shares'
import { isSomebody } from './short-talk'

export const arePersons = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ speaker }) => isSomebody(speaker!)).length * 2 > turns.length

/** Where questions without a name stand between the answers, the reader would take them for that person's. */
export const isMonologue = (turns: readonly TranscriptSegment[]): boolean =>
  shareOf(turns, asks) < 0.2

/** `Ana Horvat (AH)` may be called `AH` from then on. */
export function isOnePerson(speakers: ReadonlySet<string | null>): boolean {
  const [first, second] = speakers
  return speakers.size === 1 || (speakers.size === 2 && Boolean(first?.endsWith(`(${second})`)))
}

const INITIALS = /^\p{Lu}{2}$/u

/**
 * "Problem: …" and "Solution: …" take turns, too, but are nobody's names. Beside Priit Tamm, Külli Kõiv is somebody.
 */
export function arePeople(speakers: ReadonlySet<string | null>): boolean {
  const names = [...speakers].flatMap((name) => name ?? [])
  const whole = new Set(names.filter((name) => isCommonName(name) && / /.test(name)).map(kindOf))
  const isPerson = (name: string) =>
    isCommonName(name) || INITIALS.test(name) || whole.has(kindOf(name))
  return names.filter(isPerson).length * 2 > speakers.size
}

/** Most turns are said by somebody who speaks again. */
export function comeAgain(turns: readonly TranscriptSegment[]): boolean {
  const again = takingTurns(turns.map(({ speaker }) => speaker))
  return turns.filter(({ speaker }) => again.has(speaker ?? '')).length * 2 > turns.length
}
