import { decode } from '../../../base/character-references'
import type { TranscriptSegment } from '../../../sessions/model/transcript'
import { inUsualForm } from '../forms/usual-form'
import { RANGE_LINE, timeRange } from '../lines/clock-time'
import { takingTurns } from '../lines/named-line'
import { withPlainSigns } from '../lines/plain-signs'
import { withSaidColons, withSaidTimeSigns } from '../lines/said-colons'
import { wordsBehind } from '../lines/timed-line'
import { turnOn, turnsOn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { isNobody } from '../names/nobody'
import { type DraftLine, segmentsInOrder } from '../segments/drafts'
import { withNamesOnce } from '../segments/names-once'
import { withPlainNames } from '../speakers/plain-names'
import { hasVoices, speakersIn, spokenIn, withoutStyle } from './cue-text'
import { type Cue, srtCues, webVttCues } from './cues'
import { withNamesFirstInCues } from './names-within-cues'
import { withoutRolledLines } from './rolling-captions'

/** Some meeting tools name who speaks only there: `12 "Ana Ruiz" (3402188)` */
const NAMED_CUE = /^(?:\d+\s+)?"([^"<>]+)"(?:\s+\(\d+\))?$/

/** In a shorter talk that names people once, one cue may go on with a colon. */
const MANY_CUES = 20

/**
 * Meeting tools name somebody in each cue, also where they go on: whoever speaks once there does, too. Elsewhere
 * a cue may begin with `said: "Never!"`. Of two who share a cue, each has a line.
 */
function namesOfEach(lines: readonly string[]): string[] {
  const turns = turnsOn(lines)
  const areAll = lines.every((line, index) => !line || turns[index])
  const begun = lines.flatMap((line, index) =>
    line && (areAll || !lines[index - 1]) ? [index] : [],
  )
  const names = begun.flatMap((index) => turns[index]?.name ?? [])
  const isAgain = names.some((name, at) => name === names[at - 1])
  const areNamed =
    (isAgain || begun.length >= MANY_CUES) &&
    names.length === begun.length &&
    takingTurns(names).size > 1
  return areNamed ? names.filter((name) => !isNobody(name)) : []
}

/** `>> Ana: words`, `- Ana: words` */
const BEFORE_NAME = /^[^\p{L}\d]+/u

/** Of all lines: a film in which nobody is named may have "And he said: …" twice. */
const HARDLY_ANY = 1 / 40

/** A cue has its own times. Those in its words were said, and so were single colons. */
function withSaidSigns(lines: readonly string[]): readonly string[] {
  const filled = lines.filter(Boolean).length
  const names = lines.flatMap(
    (line, index) => turnOn(line.replace(BEFORE_NAME, ''), index)?.name ?? [],
  )
  const areTurns = takingTurns(names).size > 0 && names.length > HARDLY_ANY * filled
  const areNamed = areTurns || names.some(isCommonName)
  const plain = lines.map(withSaidTimeSigns)
  return areNamed ? plain : plain.map(withSaidColons)
}

/** "Okay" comes again and again, alone in its cue, and so has no words below it as a name would. */
const withLoneLinesSaid = (
  lines: readonly string[],
  written: readonly string[],
): readonly string[] =>
  lines.map((line, at) => (line === `${written[at]}:` && !written[at + 1] ? written[at]! : line))

function draftsOf(cues: readonly Cue[], separator: string): readonly DraftLine[] {
  const all = cues.map(({ block: { lines, number }, timeLine }) => {
    const line = lines[timeLine] ?? ''
    const beside = wordsBehind(line.replace(RANGE_LINE, ''))
    const below = lines.slice(timeLine + 1).map(withoutStyle)
    const said = beside ? [beside, ...below] : below
    const [, speaker] = NAMED_CUE.exec(lines[timeLine - 1] ?? '') ?? []
    return {
      times: timeRange(line, number + timeLine, separator),
      said: speaker ? [`<v ${speaker}>${said.join(' ')}`] : said,
    }
  })
  const cut = withoutRolledLines(all)
  const haveVoices = hasVoices(cut.flatMap(({ said }) => said))
  const written = haveVoices ? cut : withNamesFirstInCues(cut)
  // An empty line tells where the next cue begins.
  const said = written.flatMap((cue) => [...cue.said, ''])
  const signs = withPlainSigns(haveVoices ? said : withSaidSigns(said))
  const usual = inUsualForm(signs.lines)
  const named = withLoneLinesSaid(usual.lines, signs.lines)
  const plain = withPlainNames(named, new Set([...usual.speakers, ...namesOfEach(named)]))
  const { lines } = plain
  const asWritten = (text: string) => signs.asWritten(plain.asWritten(text))
  const speakers = new Set([...speakersIn(lines), ...plain.speakers])
  let place = 0
  const drafts = written.flatMap(({ times, said }) => {
    const own = lines.slice(place, place + said.length)
    place += said.length + 1
    return spokenIn(own, speakers).map(({ speaker, text }) => ({
      ...times,
      speaker: speaker && decode(asWritten(speaker)),
      text: [asWritten(text)],
    }))
  })
  return haveVoices ? drafts : withNamesOnce(drafts)
}

export const parseWebVtt = (text: string): TranscriptSegment[] =>
  segmentsInOrder(draftsOf(webVttCues(text), '.'))

export const parseSrt = (text: string): TranscriptSegment[] =>
  segmentsInOrder(draftsOf(srtCues(text), ','))
