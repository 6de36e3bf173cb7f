import type { ParsedTranscript, TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { isCommonName } from '../transcripts/common-names'
import { insetLines } from '../transcripts/inset-lines'
import { markdownText } from '../transcripts/markdown'
import { withoutMarks } from '../transcripts/marked-names'
import { takingTurns } from '../transcripts/speaker-name'
import { parseTranscriptText } from '../transcripts/text'
import { BEGUN, HAS_HOURS, speakerAbove } from '../transcripts/timed-line'
import { turnOn } from '../transcripts/turn'
import { kindOf } from '../transcripts/turn-names'
import { comeAsTheyFall } from '../transcripts/unnamed-columns'
import { ASKS_UNMARKED } from '../unmarked-questions'
import { answersReaders } from './answers-readers'
import { headingsOf } from './document-kind'
import { isTold } from './long-answers'
import { areLabels } from './note-labels'
import { isShortTalk, isSomebody } from './short-talk'

/** Enough to tell, and read at once. */
const MOST_SIGNS = 30_000

/** In a text whose lines were broken, the next one is no line of its own. */
const GOES_ON = /.{50}[\p{Ll},]$/su

/** Lines that begin with a time or a name. */
const FEWEST_BEGUN = 5
/** Of all lines. */
const SHARE_BEGUN = 0.4

/** Whether people talk in a text. Forms, guides and lists have a name and a colon before their words, too. */
export function looksLikeTranscript(markdown: string, transcript?: ParsedTranscript): boolean {
  // Converted documents have backslashes before brackets.
  const text = markdownText(beginOf(markdown)).replace(/\\(?=[\p{P}\p{S}])/gu, '')
  const { segments, timed } = transcript ?? read(text)
  const turns = segments.filter(({ speaker }) => speaker)
  const speakers = new Set(turns.map(({ speaker }) => speaker))
  const written = withoutMarks(text).split('\n')
  const inset = arePersons(turns) ? insetLines(written) : new Set()
  const lines = written.filter(
    (line, index) =>
      /\p{L}/u.test(line) && !GOES_ON.test(written[index - 1] ?? '') && !inset.has(index),
  )
  const first = lines.findIndex((line) => speakers.has(turnOn(line, 0)?.name ?? nameAlone(line)))
  const labelled = lines.filter((line, index) => index >= first && turnOn(line, index)).length
  const begun = (timed ? segments : turns).length
  if (begun * 2 <= labelled) return false
  if (timed && isSlow(segments) && !(speakers.size > 1 && isAnswered(segments))) return false
  // Below a name that stands alone are words.
  const alone = lines.filter((line) => speakers.has(nameAlone(line))).length
  const areTold = isTold(turns)
  if (Math.max(labelled, begun) < FEWEST_BEGUN)
    return areTold ? !areLabels(speakers) : isShortTalk(turns, lines.length - alone)
  if (speakers.size === 0) return timed && isDictated(segments, text)
  const areAsked = areTold || (arePersons(turns) && shareOf(turns, asksSomething) >= SHARE_ASKED)
  if (!timed && !areAsked && turns.length + alone < SHARE_BEGUN * lines.length) return false
  if (areLabels(speakers) || areFigures(turns)) return false
  if (areQuotes(turns) || areToTick(lines) || areRemarks(turns)) return false
  if (isOnePerson(speakers))
    return (
      isMonologue(turns) &&
      (timed ? !isPlanned(segments, text) : turns.some(({ speaker }) => isSomebody(speaker!)))
    )
  const areAllTurns = turns.length + alone >= NEARLY_ALL * (lines.length - first)
  const isNamed = arePeople(speakers)
  const mayBeTalk =
    (isNamed && !areNotes(turns, lines) && headingsOf(markdown).length < 2) ||
    (shareOf(turns, asksSomething) > 0 && !areOrdered(turns))
  const isTalk = timed || areTold || somebodyAsks(turns) || (areAllTurns && mayBeTalk)
  const isSure = timed || (isNamed && shareOf(turns, asks) >= SHARE_ASKED)
  const maySpeakOnce = timed
    ? turns.length >= NEARLY_ALL * segments.length
    : areAllTurns && isNamed && asks(turns[0]!.text)
  const areTurns = areTold || maySpeakOnce || comeAgain(turns)
  return (
    isTalk &&
    areTurns &&
    !isGuide(turns) &&
    (isSure || !(isForm(turns) || areNumbered(lines))) &&
    !answersReaders(turns)
  )
}

const QUOTE = /^["“”„«»‘「『][^"“”„«»「」『』]*["“”«»’」』]\P{L}*$/u

const HARDLY_ANY = 0.1

/** What people said, collected: nobody asks them there, least of all first. */
const areQuotes = (turns: readonly TranscriptSegment[]): boolean =>
  !asksSomething(turns[0]!.text) &&
  shareOf(turns, (text) => QUOTE.test(text)) >= NEARLY_ALL &&
  shareOf(turns, asksSomething) < HARDLY_ANY

const FEWEST_TO_TICK = 4
const LETTER = /^\s*([A-H])[.)、．]/

/** Answers to choose from: "A. Yes", "B. No", "C. Perhaps", or with boxes. */
function areToTick(lines: readonly string[]): boolean {
  const letters = lines.flatMap((line) => LETTER.exec(line)?.[1] ?? [])
  const areLettered = ['A', 'B', 'C'].every((letter) => letters.includes(letter))
  const boxes = lines.filter((line) => /[☐□]|^\[ ?\]/.test(line)).length
  return Math.max(areLettered ? letters.length : 0, boxes) >= FEWEST_TO_TICK
}

/** "1. …", "2. …": a questionnaire, whose answers come again below each question as names do. */
function areNumbered(lines: readonly string[]): boolean {
  const numbers = lines.flatMap((line) => {
    const [, number, words = ''] = /^(\d+)[.)]\s(.*)$/.exec(line) ?? []
    return number && !turnOn(words, 0) ? Number(number) : []
  })
  return numbers.length >= FEWEST_TO_TICK && numbers.every((number, at) => number === at + 1)
}

/** "Choose only one." in italics above the answers is nobody's name. */
const TOLD = /(?:\S+\s+){2}\S{3,}\.$|。$/
const areRemarks = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ speaker }) => TOLD.test(speaker ?? '')).length * 2 > turns.length

/** "Yes: 51 %" */
const areFigures = (turns: readonly TranscriptSegment[]): boolean =>
  shareOf(turns, (text) => !/\p{L}/u.test(text)) > 0.5

const arePersons = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ speaker }) => isSomebody(speaker!)).length * 2 > turns.length

/** `Ana:`, `Ana (0:05):` */
const nameAlone = (line: string): string => speakerAbove(line) ?? line.replace(/\s*[:：]$/, '')

/** Whole lines: half a time is none, for which the reader refuses all of a text. */
function beginOf(markdown: string): string {
  const end = markdown.length > MOST_SIGNS ? markdown.lastIndexOf('\n', MOST_SIGNS) : -1
  return markdown.slice(0, end > 0 ? end : MOST_SIGNS)
}

function read(text: string): Pick<ParsedTranscript, 'segments' | 'timed'> {
  try {
    return parseTranscriptText(text, 'md')
  } catch {
    return { segments: [], timed: false }
  }
}

/** In signs a second. Between the times of an agenda, a diary or a chat, little is said. */
const SLOWEST = 0.1
/** In seconds: people pause, too, and have lunch. */
const LONGEST_COUNTED = 600

function isSlow(segments: readonly TranscriptSegment[]): boolean {
  let [signs, seconds] = [0, 0]
  for (const [index, { start, text }] of segments.entries()) {
    signs += text.length
    seconds += Math.min(LONGEST_COUNTED, start - (segments[index - 1]?.start ?? start))
  }
  return signs < SLOWEST * seconds
}

/** By messenger, an answer takes a while, but most come within minutes. */
function isAnswered(segments: readonly TranscriptSegment[]): boolean {
  const soon = segments.filter(
    ({ start }, index) => start - (segments[index - 1]?.start ?? start) < LONGEST_COUNTED,
  )
  return soon.length * 2 > segments.length
}

const shareOf = (segments: readonly TranscriptSegment[], is: (text: string) => boolean): number =>
  segments.filter(({ text }) => is(text)).length / segments.length

/** In Thai, nothing ends one. */
const SENTENCE = /[.?!…。？！؟।]\P{L}*$|(?<=\p{Script=Greek});\P{L}*$|\p{Script=Thai}\P{L}*$/u
const isSentence = (text: string): boolean => SENTENCE.test(text)

/** "0:05 Warm-up", "0:15 The shop": how long each part of a guide may take. Other marks come every minute. */
function isForMinutes(segments: readonly TranscriptSegment[]): boolean {
  const starts = segments.map(({ start }) => start)
  const steps = starts.slice(1).map((start, index) => start - starts[index]!)
  return starts.every((start) => start % 5 === 0) && new Set(steps.filter(Boolean)).size > 1
}

/** From a recording's start on, by the second, or with questions between the answers: no plan for a day. */
const isDictated = (segments: readonly TranscriptSegment[], text: string): boolean =>
  !isForMinutes(segments) &&
  (segments[0]!.start < BEGUN ||
    (shareOf(segments, isSentence) > 0.5 && (HAS_HOURS.test(text) || areAnswered(segments))))

const areAnswered = (segments: readonly TranscriptSegment[]): boolean =>
  shareOf(segments, asks) >= SHARE_ASKED && !isGuide(segments)

/** "9:00 Workshop: the list", "9:30 Workshop: the map": nobody speaks every five minutes. */
const isPlanned = (segments: readonly TranscriptSegment[], text: string): boolean =>
  segments[0]!.start >= BEGUN &&
  !HAS_HOURS.test(text) &&
  segments.every(({ start }) => start % 5 === 0)

/** Where questions without a name stand between the answers, the reader would take them for that person's. */
const isMonologue = (turns: readonly TranscriptSegment[]): boolean => shareOf(turns, asks) < 0.2

/** `Ana Horvat (AH)` may be called `AH` from then on. */
function isOnePerson(speakers: ReadonlySet<string | null>): boolean {
  const [first, second] = speakers
  return speakers.size === 1 || (speakers.size === 2 && Boolean(first?.endsWith(`(${second})`)))
}

const INITIALS = /^\p{Lu}{2}$/u

/**
 * "Problem: …" and "Solution: …" take turns, too, but are nobody's names. Beside Priit Tamm, Külli Kõiv is somebody.
 */
function arePeople(speakers: ReadonlySet<string | null>): boolean {
  const names = [...speakers].flatMap((name) => name ?? [])
  const whole = new Set(names.filter((name) => isCommonName(name) && / /.test(name)).map(kindOf))
  const isPerson = (name: string) =>
    isCommonName(name) || INITIALS.test(name) || whole.has(kindOf(name))
  return names.filter(isPerson).length * 2 > speakers.size
}

/**
 * "Ana – She opens the list." Notes on people have nobody's questions, and come as they fall. Minutes say who was
 * there, or what was decided.
 */
function areNotes(turns: readonly TranscriptSegment[], lines: readonly string[]): boolean {
  const names = turns.map(({ speaker }) => speaker!)
  const whole = [...new Set(names)].filter((name) => name.length > 1)
  const listsNames = (line: string) => whole.filter((name) => line.includes(name)).length > 1
  return (
    shareOf(turns, asksSomething) === 0 &&
    (comeAsTheyFall(names) ||
      lines.some((line, at) => areLabels([turnOn(line, at)?.name ?? null]) || listsNames(line)))
  )
}

const ASKS = /[?？؟՞]|(?<=\p{Script=Greek});/u
const asksSomething = (text: string): boolean => ASKS.test(text) || ASKS_UNMARKED.test(text)
const BEGINS_AS_WRITTEN = /^\P{L}*\p{Lu}/u

/**
 * Whoever talks asks, and who writes capital letters or full stops writes question marks, too. One question
 * stands in many a report.
 */
const somebodyAsks = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ text }) => asksSomething(text)).length > 1 ||
  shareOf(turns, (text) => isSentence(text) || BEGINS_AS_WRITTEN.test(text)) < 0.5

const NEARLY_ALL = 0.8

/** "Problem: …", "Solution: …": below each label stands the same one. People speak as it comes. */
function areOrdered(turns: readonly TranscriptSegment[]): boolean {
  const names = turns.map(({ speaker }) => speaker)
  const followers = [...takingTurns(names.slice(0, -1))].map((name) =>
    names.slice(1).filter((_, index) => names[index] === name),
  )
  const usual = followers.map((own) =>
    Math.max(...own.map((name) => own.filter((other) => other === name).length)),
  )
  const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0)
  return sum(usual) >= NEARLY_ALL * sum(followers.map(({ length }) => length))
}

/** Of a talk's turns. Notes on what each of several people said have hardly any questions. */
const SHARE_ASKED = 1 / 5

/** A guide does hardly anything else. */
const MOST_ASKING = 0.7

const isGuide = (turns: readonly TranscriptSegment[]): boolean => shareOf(turns, asks) > MOST_ASKING

/** Most turns are said by somebody who speaks again. */
function comeAgain(turns: readonly TranscriptSegment[]): boolean {
  const again = takingTurns(turns.map(({ speaker }) => speaker))
  return turns.filter(({ speaker }) => again.has(speaker ?? '')).length * 2 > turns.length
}

const FEWEST_AGAIN = 3

/** In e-mails, profiles, diaries and notes on several people the same three or more come again in the same order. */
function isForm(turns: readonly TranscriptSegment[]): boolean {
  const names = turns.map(({ speaker }) => speaker)
  const { size } = new Set(names)
  const isInOrder = names.every((name, index) => name === names[index % size])
  // An interpreter, too, speaks in turns with two others.
  const isFilled =
    isInOrder ||
    (size > 3 && areEven(names) && areOrdered(turns) && shareOf(turns, asksSomething) === 0)
  return size > 2 && names.length >= size + FEWEST_AGAIN && isFilled
}

/** Here and there a form leaves out a field. In a talk, some say much more than others. */
function areEven(names: readonly (string | null)[]): boolean {
  const counts = [...new Set(names)].map((name) => names.filter((each) => each === name).length)
  return Math.min(...counts) * 2 >= Math.max(...counts)
}
