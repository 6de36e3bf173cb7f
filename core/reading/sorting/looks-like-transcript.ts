import { withColons } from '../transcripts/names-above'
import { withNamesBefore } from '../transcripts/names-behind'
import { takingTurns } from '../transcripts/speaker-name'
import { speakingAmong } from '../transcripts/speaking-among'
import { withoutTabs } from '../transcripts/tabbed-lines'
import { speakerAbove } from '../transcripts/timed-line'
import { columnsOf } from '../transcripts/unnamed-columns'

const MOST_LINES = 80
const FEWEST_MATCHES = 5
const SHARE = 0.4

/** Converted documents have a backslash before a bracket, and table rows a bar before their cells. */
const TIME = /^(?:\| )?\\?\[?\(?(?:\d{1,2}:)?\d{1,2}:\d\d(?!\d)/
/** In an agenda. */
const ON_THE_CLOCK = /^(?:\| )?(?:[6-9]|1\d|2[0-3]|0[6-9]):\d[05](?![\d:])/
const SPEAKER =
  /^\*{0,2}(\p{L}[\p{L}\p{M}\p{N} .'’_-]{0,30})\*{0,2}(?:\s*\((?:\d{1,2}:)?\d{1,2}:\d\d\))?\s*:\*{0,2}\s+\S/u
const TIME_RANGE = /^\d[\d:.,]*\s*-->\s*\d/
const MARKS = /\\|\*\*|__/g

/** Whether enough lines begin with a time or with somebody's name and a colon. */
export function looksLikeTranscript(text: string): boolean {
  const lines = withColons(text.split('\n').map((line) => line.trim()))
    .filter(Boolean)
    .slice(0, MOST_LINES)
  const times = lines.filter((line) => TIME.test(line))
  const names = lines.flatMap((line) => SPEAKER.exec(line)?.[1] ?? [])
  const spoken =
    (times.every((line) => ON_THE_CLOCK.test(line)) ? 0 : times.length) +
    (speakAgain(names) ? names.length : 0)
  return (
    (spoken >= FEWEST_MATCHES && spoken >= SHARE * lines.length) ||
    lines.filter((line) => TIME_RANGE.test(line)).length >= FEWEST_MATCHES ||
    takesTurns(lines) ||
    speaksInTurns(lines) ||
    isSpokenTable(lines)
  )
}

/**
 * In a transcript the same people speak again and again. In a recipe every line has a name of its own, and
 * in e-mails and notes on several people the same three or more come again in the same order.
 */
function speakAgain(names: readonly string[]): boolean {
  const distinct = new Set(names).size
  const isForm =
    distinct > 2 &&
    names.length >= 2 * distinct &&
    names.every((name, index) => name === names[index % distinct])
  const again = takingTurns(names)
  return names.filter((name) => again.has(name)).length * 2 > names.length && !isForm
}

/**
 * Most meeting tools write who speaks, and when, above the words, and those can
 * take many lines.
 */
function takesTurns(lines: string[]): boolean {
  const names = lines.flatMap((line) => speakerAbove(line.replace(MARKS, '')) ?? [])
  return names.length >= FEWEST_MATCHES && speakAgain(names)
}

const SENTENCE = /[.?!…。？！؟।]\P{L}*$/u

/**
 * The same where people are called `Interviewer:in`, or stand behind a time or in brackets. So do kinds in
 * lists, as in "[Must] Search", which hold no sentences.
 */
function speaksInTurns(lines: string[]): boolean {
  const { turns, speakers, others } = speakingAmong(
    withNamesBefore(withoutTabs(lines.map((line) => line.replace(MARKS, '')))),
  )
  const own = turns.filter((turn) => speakers.has(turn.name) && !others.has(turn))
  const names = own.map(({ name }) => name)
  // Below a name that stands alone are words.
  const spoken = own.reduce((sum, { hasWords }) => sum + (hasWords ? 1 : 2), 0)
  return (
    names.length >= FEWEST_MATCHES &&
    spoken >= SHARE * lines.length &&
    new Set(names).size > 1 &&
    speakAgain(names) &&
    lines.filter((line) => SENTENCE.test(line)).length >= SHARE * lines.length
  )
}

/** Most of the text is a table in which few people take turns. */
function isSpokenTable(lines: string[]): boolean {
  const rows = lines.filter((line) => line.startsWith('|') && !/^[|\s:-]+$/.test(line))
  if (rows.length < FEWEST_MATCHES || rows.length < lines.length / 2) return false
  const cells = rows.map((row) => row.replace(/^\||\|$/g, '').split(/(?<!\\)\|/))
  return columnsOf(cells) !== null
}
