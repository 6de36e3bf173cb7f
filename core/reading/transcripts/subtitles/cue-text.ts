import { decode } from '../../../base/character-references'
import { type Spoken, takingTurns, withSpeaker } from '../lines/named-line'
import { isCommonName } from '../names/common-names'
import { withoutBlankRuns } from '../segments/drafts'

const VOICE = /<v(?:\.[^\s>]*)?\s+([^<>]*)>/

export const hasVoices = (lines: readonly string[]): boolean =>
  lines.some((line) => VOICE.test(line))

/** Who says what in a cue, by its WebVTT voice tags or the `Name:` before it or before each line. */
export function spokenIn(lines: string[], speakers: ReadonlySet<string>): Spoken[] {
  const [before = '', ...voices] = lines.join(' ').split(VOICE)
  if (voices.length === 0) {
    const spoken = lines.map((line) => withSpeaker(plainText(line)))
    const isSomebody = (name: string) => speakers.has(name) || isCommonName(name)
    const areTurns = spoken.every(({ speaker }) => speaker && isSomebody(speaker))
    return areTurns && spoken.length > 1 ? spoken : [withSpeaker(plainText(before))]
  }
  const spoken: Spoken[] = [{ speaker: null, text: plainText(before) }]
  for (let index = 0; index < voices.length; index += 2)
    spoken.push({
      speaker: decode(voices[index]!).trim() || null,
      text: plainText(voices[index + 1]!),
    })
  return spoken
}

const TAG_NAME = '(?:[abcipsuv]|em|strong|lang|ruby|rt|font|span|div|br)'
/** "I <3 it" and "<laughs>" have none. */
const TAG = new RegExp(`</?${TAG_NAME}(?:[\\s./][^<>]*)?>|<[\\d:.]+>|</?>`, 'gi')
const CUT_TAG = new RegExp(`</?${TAG_NAME}?$`, 'i')

export const plainText = (written: string): string =>
  withoutBlankRuns(
    decode(
      written
        .replace(TAG, '')
        .replace(CUT_TAG, '')
        .replace(/\{\\[^{}]*\}/g, ''),
    ),
  )

/** `<i>Ana: words</i>`, `<font color="#ffff00">Ana: </font>words` */
export const withoutStyle = (line: string): string =>
  line.replace(/<\/?(?:[biu]|em|strong|font(?:\s[^<>]*)?)>/gi, '')

/** Those who speak in several cues, or lines of them. */
export const speakersIn = (lines: readonly string[]): Set<string> =>
  takingTurns(lines.map((line) => withSpeaker(plainText(line)).speaker))
