import { takingTurns } from '../lines/named-line'
import { STOPS } from '../lines/sentence-ends'
import type { DraftLine } from './drafts'

/** Greek questions end with a semicolon, some messages with a smile or an address, and in Thai all with a letter. */
const ENDS_SENTENCE = new RegExp(
  String.raw`(?:[${STOPS};\u037e]|\p{Extended_Pictographic}|\p{Script=Thai})\P{L}*$|(?:://|@)\S+$`,
  'u',
)
/** `[Music]`, `♪ … ♪`. In small letters, as in `[laughs]`, it is theirs. */
const IS_SOUND = /^(?:♪.*|\[\p{Lu}\D*\])$/su

const ASKS = /[?？؟\u037e]/

/** Fewer may as well be nobody's. */
const FEWEST = 3

/** Whoever speaks alone may wonder, too. */
const HARDLY_ANY = 0.1

/** Of all lines without a name: so few may name somebody again who goes on. */
const AGAIN_SHARE = 1 / 4

/** "(Bo: Yes.)" within what somebody else says, who may be named again behind it. */
const IS_INTERRUPTED = /[([（][^()[\]（）:：]*\p{L}(?::\s|：)[^()[\]（）]*[)\]）]/u

type Is = (line: DraftLine) => boolean

const shareOf = (lines: readonly DraftLine[], is: Is): number =>
  lines.filter(is).length / Math.max(1, lines.length)

/**
 * Some captions name a person only where they begin to speak, and some who type a time before each paragraph
 * do: what stands below is theirs, too. There, hardly anybody is named again before somebody else is, and what has no
 * name are whole sentences, or goes on with one, or is much: that `share` of all.
 */
export function withNamesOnce<T extends DraftLine>(
  lines: readonly T[],
  share = 1 / 4,
): readonly T[] {
  if (lines.every(({ speaker }) => speaker)) return lines
  const said = lines.filter(({ text }) => !IS_SOUND.test(text.join(' ')))
  const named = said.flatMap(({ speaker }, at) => (speaker ? [{ speaker, at }] : []))
  const ends: Is = ({ text }) => ENDS_SENTENCE.test(text.join(' '))
  const again = named.filter(({ speaker, at }, place) => {
    const above = named[place - 1]
    const isSame = above?.speaker === speaker
    return (
      isSame && !said.slice(above.at, at).some(({ text }) => IS_INTERRUPTED.test(text.join(' ')))
    )
  }).length
  const unnamed = said.filter(({ speaker }, at) => !speaker && at > 0)
  // Somebody dictates. Nobody else is there to ask, or to answer.
  const isAlone =
    named.length > FEWEST &&
    named[0]!.at === 0 &&
    named.every(({ speaker }) => speaker === named[0]!.speaker) &&
    said.some(ends) &&
    shareOf(unnamed, ({ text }) => ASKS.test(text.join(' '))) < HARDLY_ANY
  const areTurns = takingTurns(named.map(({ speaker }) => speaker)).size > 1
  if (!isAlone && (again > AGAIN_SHARE * unnamed.length || !areTurns)) return lines
  const above = said.filter((_, at) => said[at + 1]?.speaker === null)
  const last = said.filter((_, at) => said[at + 1]?.speaker)
  const areMany = unnamed.length >= FEWEST && unnamed.length >= share * said.length
  const goOn = 1 - shareOf(above, ends) >= 1 / 4
  // Speech recognition may write no full stops.
  const areUnended = shareOf(said, ends) < HARDLY_ANY
  const areTheirs =
    isAlone ||
    areUnended ||
    areMany ||
    (shareOf(last, ends) >= 1 / 2 && (goOn || shareOf(unnamed, ends) >= 1 / 2))
  if (unnamed.length === 0 || !areTheirs) return lines
  let speaking: string | null = null
  return lines.map((line) => {
    if (IS_SOUND.test(line.text.join(' '))) return line
    speaking = line.speaker ?? speaking
    return { ...line, speaker: speaking }
  })
}
