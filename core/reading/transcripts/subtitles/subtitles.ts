import { decode } from '../../../base/character-references'
import { TranscriptFormatError, type TranscriptSegment } from '../../../sessions/model/transcript'
import { inUsualForm } from '../forms/usual-form'
import { expectedTimeLine, RANGE_LINE, timeRange } from '../lines/clock-time'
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
import { withNamesFirstInCues } from './names-within-cues'
import { withoutRolledLines } from './rolling-captions'

interface Block {
  lines: string[]
  /** Of its first line, from 1. */
  number: number
}

export const cueLines = (text: string): string[] => text.split(/\r\n|\r|\n/)

const hasArrow = (line: string | undefined): boolean => line?.includes('-->') ?? false

/**
 * Runs of lines between empty ones. A line of blanks is a cue without words in
 * automatic captions; it only ends a block when the next cue begins behind it.
 */
function blocksOf(text: string): Block[] {
  const lines = cueLines(text)
  const blocks: Block[] = []
  let block: Block | null = null
  for (const [index, line] of lines.entries()) {
    const [next, second] = [lines[index + 1], lines[index + 2]]
    const isBlank = line.trim() === ''
    const isEnd = line === '' || (isBlank && (hasArrow(next) || (next !== '' && hasArrow(second))))
    if (isEnd) block = null
    else if (block && beginsCue(line, block)) {
      const own = takeNumber(block)
      block = { lines: [...own, line.trim()], number: index + 1 - own.length }
      blocks.push(block)
    } else if (block) block.lines.push(line.trim())
    else if (!isBlank) {
      block = { lines: [line.trim()], number: index + 1 }
      blocks.push(block)
    }
  }
  return blocks
}

const isNumber = (line: string | undefined): boolean => /^\d+$/.test(line ?? '')

const isComment = ({ lines }: Block): boolean => /^(?:NOTE|STYLE|REGION)(?:\s|$)/.test(lines[0]!)

/** Of another file, where somebody put two into one. */
const isHeader = ({ lines }: Block): boolean => startsWebVtt(lines[0]!) && !lines.some(hasArrow)

/** Some programs leave out the empty line between two cues. */
const beginsCue = (line: string, block: Block): boolean =>
  RANGE_LINE.test(line.trim()) && !isComment(block) && block.lines.some((each) => hasArrow(each))

/** Takes the next cue's number off the end of a block whose own cue has one. */
function takeNumber({ lines }: Block): string[] {
  const timeLine = lines.findIndex(hasArrow)
  const isNumbered = isNumber(lines[timeLine - 1]) && lines.length > timeLine + 1
  return isNumbered && isNumber(lines.at(-1)) ? lines.splice(-1) : []
}

interface Cue {
  block: Block
  timeLine: number
}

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

export const startsWebVtt = (line: string): boolean => /^WEBVTT(?:\s|$)/.test(line)

export function parseWebVtt(text: string): TranscriptSegment[] {
  if (!startsWebVtt(cueLines(text)[0] ?? ''))
    throw new TranscriptFormatError('Line 1: a WebVTT file starts with WEBVTT.')
  const [header, ...blocks] = blocksOf(text)
  const cues = blocks
    .filter((block) => !isComment(block) && !isHeader(block))
    .map((block): Cue => {
      const timeLine = block.lines.slice(0, 2).findIndex(hasArrow)
      if (timeLine < 0)
        throw new TranscriptFormatError(
          `Line ${block.number}: a cue needs a time line like 00:00:01.000 --> 00:00:04.000.`,
        )
      return { block, timeLine }
    })
  // Some programs leave out the empty line between the header and the first cue.
  const inHeader = header!.lines.findIndex(hasArrow)
  if (inHeader > 0) cues.unshift({ block: header!, timeLine: inHeader })
  if (cues.length === 0) throw new TranscriptFormatError('It has no cues.')
  return segmentsInOrder(draftsOf(cues, '.'))
}

export function parseSrt(text: string): TranscriptSegment[] {
  const cues = blocksOf(text).map((block): Cue => {
    const timeLine = isNumber(block.lines[0]) ? 1 : 0
    if (!hasArrow(block.lines[timeLine])) throw expectedTimeLine(block.number + timeLine, ',')
    return { block, timeLine }
  })
  if (cues.length === 0) throw new TranscriptFormatError('It has no subtitles.')
  return segmentsInOrder(draftsOf(cues, ','))
}
