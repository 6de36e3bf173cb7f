import { clockSeconds } from '../lines/clock-time'
import { takingTurns, withSpeaker } from '../lines/named-line'
import { BEGUN, HAS_HOURS, type TimedLine } from '../lines/timed-line'
import { heaviestOrder } from './heaviest-order'

/** A line with something in it. */
export interface WrittenLine {
  text: string
  /** In the file, from 1. */
  number: number
  /** Null for words. */
  timed: TimedLine | null
}

/**
 * People say times, too: "6:30", "Around 10:15", and above it all stands "Duration 45:12". Such a
 * line is one of words. Three things tell: the times around it are in order without it, nobody
 * speaks below it, or it is all that would make an interview timed.
 */
export function withSaidTimes(lines: readonly WrittenLine[]): WrittenLine[] {
  const told = withoutEmpty(inOrder(lines))
  const timed = told.filter((line) => line.timed)
  const names = told.map((line, index) => {
    const above = told[index - 1]?.timed
    const isBelowTime = above && !above.speaker && !above.words
    return line.timed || isBelowTime ? null : withSpeaker(line.text).speaker
  })
  // Above it all may stand "Date: 3 May" and "Participant: Bo", and nobody speaks there.
  const speakers = takingTurns(names)
  const spoken = names.filter((name) => name && speakers.has(name))
  const isEnough = timed.length > 1 || told.length <= 3 || timed.some((line) => line.timed?.isCue)
  const isSure = timed.some((line) => !line.timed?.maySpeak)
  // Some programs write a time every few minutes, from the recording's start on.
  const first = clockSeconds(timed[0]?.timed?.start ?? '') ?? 0
  const areExact = timed.every((line) => HAS_HOURS.test(line.timed!.start))
  const isMarked = first < BEGUN || areExact || timed.length * MOST_BETWEEN >= told.length
  const isTimed =
    isSure || (isMarked && timed.length >= 2 * spoken.length) || (first < BEGUN && areMarks(told))
  return isEnough && isTimed ? told : told.map(asWords)
}

const speakersBesideNoTime = (lines: readonly WrittenLine[]): Set<string> =>
  takingTurns(lines.map(({ timed, text }) => (timed ? null : withSpeaker(text).speaker)))

/** Of all times. Below one, somebody may begin who speaks once. */
const MOST_MARKS = 0.8

/** Each time stands alone, and below it somebody begins who takes turns: nobody says those. */
function areMarks(lines: readonly WrittenLine[]): boolean {
  const speakers = speakersBesideNoTime(lines)
  const times = lines.flatMap(({ timed }, index) => (timed ? [index] : []))
  const marks = times.filter((index) => {
    const { speaker, words } = lines[index]!.timed!
    const next = lines[index + 1]
    const begins = next && !next.timed && speakers.has(withSpeaker(next.text).speaker ?? '')
    return !speaker && !words && begins
  })
  return marks.length >= MOST_MARKS * times.length
}

/** Lines from one time to the next. Who tells when they get up and when they eat says more between. */
const MOST_BETWEEN = 3

const asWords = (line: WrittenLine): WrittenLine => ({ ...line, timed: null })

/** How many times share this with one. */
function countOf(
  lines: readonly WrittenLine[],
  kindOf: (timed: TimedLine) => string,
): (timed: TimedLine) => number {
  const counts = new Map<string, number>()
  for (const { timed } of lines)
    if (timed) counts.set(kindOf(timed), (counts.get(kindOf(timed)) ?? 0) + 1)
  return (timed) => counts.get(kindOf(timed)) ?? 0
}

/** How a time is written: beside a name, with words on its line, with an end. */
const formOf = ({ speaker, words, end }: TimedLine): string =>
  [speaker, words, end].map(Boolean).join()

/** In seconds. */
const TALKS_OVER = 60
const HOUR = 3600
const ALL_BUT_FEW = 0.9

/**
 * Those stay that are in order with the most others; of two, the one written as more others are, as
 * nobody says it, or beside whoever speaks more than once.
 */
function inOrder(lines: readonly WrittenLine[]): WrittenLine[] {
  const stamps = lines.flatMap(({ timed }) => timed ?? [])
  const starts = stamps.map(({ start }) => clockSeconds(start) ?? 0)
  const alike = countOf(lines, formOf)
  const speakers = takingTurns(stamps.map(({ speaker }) => speaker))
  const isLikely = ({ speaker, maySpeak }: TimedLine) => !maySpeak || speakers.has(speaker ?? '')
  const weights = stamps.map((timed) => alike(timed) + (isLikely(timed) ? 1 : 0))
  const kept = heaviestOrder(starts, weights)
  // Who talks over somebody else may begin earlier than the line above.
  const isNear = (index: number, other: number) =>
    kept.has(other) && Math.abs(starts[index]! - starts[other]!) <= TALKS_OVER
  const fits = (index: number) =>
    kept.has(index) ||
    (speakers.has(stamps[index]!.speaker ?? '') &&
      (isNear(index, index - 1) || isNear(index, index + 1)))
  const isOther = otherThanMost(stamps)
  // "We met there (9:15)", broken before the bracket, where all others have hours.
  const areExact =
    stamps.filter(({ start }) => HAS_HOURS.test(start)).length > ALL_BUT_FEW * stamps.length
  const isBroken = ({ start, speaker, words, end }: TimedLine) =>
    areExact && !HAS_HOURS.test(start) && !speaker && !words && !end
  const ordered = new Set(
    stamps.filter((timed, index) =>
      timed.maySpeak ? fits(index) && !isOther(timed) : !isBroken(timed),
    ),
  )
  for (const timed of longRuns(stamps, ordered)) if (!isOther(timed)) ordered.add(timed)
  const heard = new Set([...ordered].map(({ speaker }) => speaker))
  const isSaid = (timed: TimedLine) =>
    !ordered.has(timed) && !(timed.speaker && heard.has(timed.speaker))
  return lines.map((line) => (line.timed && isSaid(line.timed) ? asWords(line) : line))
}

/** Programs write all their times in one way, but for the hours that come with the first. */
function otherThanMost(stamps: readonly TimedLine[]): (timed: TimedLine) => boolean {
  const early = stamps.filter(({ start }) => (clockSeconds(start) ?? 0) < HOUR)
  const areMost = (isSo: (timed: TimedLine) => unknown) =>
    early.filter(isSo).length > early.length / 2
  const areCues = areMost(({ end, maySpeak }) => end && !maySpeak)
  const areHeaders = areMost(({ speaker, words }) => speaker && !words)
  const areStarts = areMost(({ end }) => !end)
  const haveHours = areMost(({ start }) => HAS_HOURS.test(start))
  return ({ start, end, speaker }) =>
    areCues ||
    (areHeaders && !speaker) ||
    (areStarts && end !== null) ||
    (haveHours && !HAS_HOURS.test(start))
}

/** Nobody says more times in a row. */
const MOST_SAID = 5

/** Where times begin anew, as in a second recording, many that stand together are out of order. */
function longRuns(stamps: readonly TimedLine[], ordered: ReadonlySet<TimedLine>): TimedLine[] {
  const runs: TimedLine[][] = [[]]
  for (const timed of stamps)
    if (ordered.has(timed)) runs.push([])
    else runs.at(-1)!.push(timed)
  return runs.filter((run) => run.length > MOST_SAID).flat()
}

/** A time with no words to it is somebody's answer, or a heading, unless others stand like it. */
function withoutEmpty(lines: readonly WrittenLine[]): WrittenLine[] {
  const alike = countOf(lines, (timed) => timed.speaker ?? formOf(timed))
  const isWaiting = (line?: WrittenLine) => line?.timed && !line.timed.words
  // "Around 10:15" only ever stands where somebody's words begin.
  const speakers = new Set(
    lines.map(({ timed }, index) => !isWaiting(lines[index - 1]) && timed?.speaker),
  )
  // "Transcription ended after 0:52:10": whoever speaks has no time beside their name.
  const named = lines.filter(({ timed }) => timed?.speaker)
  const others = named.length === 1 ? speakersBesideNoTime(lines) : new Set()
  const isNobody = ({ speaker, words }: TimedLine) =>
    speaker && !words && others.size > 0 && !others.has(speaker)
  const told: WrittenLine[] = []
  for (const [index, line] of lines.entries()) {
    const { timed } = line
    const above = told.at(-1)
    const next = lines[index + 1]
    const isEmpty = timed?.maySpeak && !timed.words && (!next || next.timed)
    const isNoHeader = timed?.speaker ? !speakers.has(timed.speaker) : above?.timed?.speaker
    const isAnswer =
      timed?.maySpeak && isWaiting(above) && (isNoHeader || (isEmpty && !timed.speaker))
    const isHeading = timed?.maySpeak && !timed.speaker && index === 0 && next
    const isAlone = (isEmpty || isHeading) && alike(timed) === 1
    const isLast = isEmpty && !timed.speaker && !next
    const isSaid = isAnswer || isAlone || isLast || (timed?.maySpeak && isNobody(timed))
    told.push(isSaid ? asWords(line) : line)
  }
  return told
}
