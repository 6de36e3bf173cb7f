import type { DraftLine } from './drafts'
import { takingTurns } from './speaker-name'

const ENDS_SENTENCE = /[.?!…。？！؟।։።]\P{L}*$/u
/** `[Music]`, `♪ … ♪`. In small letters, as in `[laughs]`, it is theirs. */
const IS_SOUND = /^(?:♪.*|\[\p{Lu}\D*\])$/su

/**
 * Some captions name a person only where they begin to speak: the cues below are theirs, too. There, no cue
 * has the name of the one above, and many have none, or go on with a sentence.
 */
export function withNamesOnce(cues: readonly DraftLine[]): readonly DraftLine[] {
  const said = cues.filter(({ text }) => !IS_SOUND.test(text.join(' ')))
  const unnamed = said.flatMap((cue, at) => (cue.speaker || at === 0 ? [] : [said[at - 1]!]))
  const goOn = unnamed.filter(({ text }) => !ENDS_SENTENCE.test(text.join(' ')))
  const isAgain = said.some(({ speaker }, at) => speaker && speaker === said[at - 1]?.speaker)
  const areTurns = takingTurns(said.map(({ speaker }) => speaker)).size > 1
  const areMany = unnamed.length * 4 >= said.length || goOn.length * 4 >= unnamed.length
  if (isAgain || !areTurns || !areMany) return cues
  let speaking: string | null = null
  return cues.map((cue) => {
    if (IS_SOUND.test(cue.text.join(' '))) return cue
    speaking = cue.speaker ?? speaking
    return { ...cue, speaker: speaking }
  })
}
