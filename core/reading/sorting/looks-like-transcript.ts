/*
 * Decides whether people talk in a text, through a chain of tests of which most can only say no
 * and end it early. The beginning of the text is freed of its markup and parsed, unless the caller
 * brings a transcript, and the turns found are then weighed against the text's own lines. The
 * order matters: a parse without result, a text with few turns, one without speakers and one with
 * a single person are each settled before the tests that weigh several signs together. Nothing is
 * kept between calls.
 */
import type { ParsedTranscript } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { insetLines } from '../transcripts/around/inset-lines'
import { withoutMarks } from '../transcripts/lines/marks'
import { speakerAbove } from '../transcripts/lines/timed-line'
import { turnOn } from '../transcripts/lines/turn'
import { markdownText } from '../transcripts/markdown'
import { parseTranscriptText } from '../transcripts/text'
import { answersReaders } from './answers-readers'
import { headingsOf } from './document-kind'
import {
  areFigures,
  areNotes,
  areNumbered,
  areOrdered,
  areQuotes,
  areRemarks,
  areToTick,
  isForm,
} from './labelled-texts'
import { isTold } from './long-answers'
import { areLabels } from './note-labels'
import {
  asksSomething,
  isGuide,
  NEARLY_ALL,
  SHARE_ASKED,
  shareOf,
  somebodyAsks,
} from './said-shares'
import { isShortTalk, isSomebody } from './short-talk'
import { isAnswered, isDictated, isPlanned, isSlow } from './talk-times'
import { arePeople, arePersons, comeAgain, isMonologue, isOnePerson } from './talking-people'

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
  // The line before is looked up among all written lines, not among those kept, so an empty line
  // between two paragraphs ends the first and the second counts as a line of its own.
  const lines = written.filter(
    (line, index) =>
      /\p{L}/u.test(line) && !GOES_ON.test(written[index - 1] ?? '') && !inset.has(index),
  )
  // It is -1 where no line bears a speaker's name, and then the count below takes in every line.
  const first = lines.findIndex((line) => speakers.has(turnOn(line, 0)?.name ?? nameAlone(line)))
  const labelled = lines.filter((line, index) => index >= first && turnOn(line, index)).length
  const begun = (timed ? segments : turns).length
  // The parser has to find more than half as many turns as there are lines that look like one:
  // with 10 such lines, 5 are refused and 6 pass. Nothing found is refused even where no line
  // looks like a turn, as 0 <= 0.
  if (begun * 2 <= labelled) return false
  if (timed && isSlow(segments) && !(speakers.size > 1 && isAnswered(segments))) return false
  // Below a name that stands alone are words.
  const alone = lines.filter((line) => speakers.has(nameAlone(line))).length
  const areTold = isTold(turns)
  // The larger count decides, so four turns under five labelled lines still go on to the full
  // tests. Lines with just a name are taken off for the short talk, or two names above two
  // paragraphs would count as four lines instead of two.
  if (Math.max(labelled, begun) < FEWEST_BEGUN)
    return areTold ? !areLabels(speakers) : isShortTalk(turns, lines.length - alone)
  // This has to stand before the tests below: they divide by the number of turns and read the
  // first one, and a timed text can come this far with no named turn.
  if (speakers.size === 0) return timed && isDictated(segments, text)
  const areAsked = areTold || (arePersons(turns) && shareOf(turns, asksSomething) >= SHARE_ASKED)
  // A name on its own line counts beside its turn, since such a turn takes up two lines or more.
  // Of 20 lines, 5 turns with 3 names alone make 8 and just pass. Times, or enough questions among
  // persons, lift this rule.
  if (!timed && !areAsked && turns.length + alone < SHARE_BEGUN * lines.length) return false
  if (areLabels(speakers) || areFigures(turns)) return false
  if (areQuotes(turns) || areToTick(lines) || areRemarks(turns)) return false
  if (isOnePerson(speakers))
    return (
      isMonologue(turns) &&
      (timed ? !isPlanned(segments, text) : turns.some(({ speaker }) => isSomebody(speaker!)))
    )
  // Counted from the first speaker on, so a title or an introduction above doesn't lower the
  // share.
  const areAllTurns = turns.length + alone >= NEARLY_ALL * (lines.length - first)
  const isNamed = arePeople(speakers)
  const mayBeTalk =
    (isNamed && !areNotes(turns, lines) && headingsOf(markdown).length < 2) ||
    (shareOf(turns, asksSomething) > 0 && !areOrdered(turns))
  const isTalk = timed || areTold || somebodyAsks(turns) || (areAllTurns && mayBeTalk)
  // Being sure only lifts the tests for forms and numbered questions; a guide, or answers to
  // readers, is refused even with times.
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

/** `Ana:`, `Ana (0:05):` */
const nameAlone = (line: string): string => speakerAbove(line) ?? line.replace(/\s*[:：]$/, '')

/** Whole lines: half a time is none, for which the reader refuses all of a text. */
function beginOf(markdown: string): string {
  // Searches backwards from the limit. Without a line break to cut at, the text is cut at the
  // limit itself, even within a line.
  const end = markdown.length > MOST_SIGNS ? markdown.lastIndexOf('\n', MOST_SIGNS) : -1
  return markdown.slice(0, end > 0 ? end : MOST_SIGNS)
}

function read(text: string): Pick<ParsedTranscript, 'segments' | 'timed'> {
  try {
    return parseTranscriptText(text, 'md')
  } catch {
    // No segments make the count of turns 0, so a text the parser refuses ends as no transcript
    // instead of as an error.
    return { segments: [], timed: false }
  }
}
