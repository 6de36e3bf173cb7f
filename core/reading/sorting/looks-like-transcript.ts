import { withNamesBefore } from '../transcripts/names-behind'
import { speakingAmong } from '../transcripts/speaking-among'
import { speakerAbove } from '../transcripts/timed-line'
import { columnsOf } from '../transcripts/unnamed-columns'

const MOST_LINES = 80
const FEWEST_MATCHES = 5
const SHARE = 0.4

/** Converted documents have a backslash before a bracket, and table rows a bar before their cells. */
const TIME = /^(?:\| )?\\?\[?\(?(?:\d{1,2}:)?\d{1,2}:\d\d(?!\d)/
const SPEAKER =
  /^\*{0,2}\p{L}[\p{L}\p{M}\p{N} .'’_-]{0,30}\*{0,2}(?:\s*\((?:\d{1,2}:)?\d{1,2}:\d\d\))?\s*:\*{0,2}\s+\S/u
const TIME_RANGE = /^\d[\d:.,]*\s*-->\s*\d/
const MARKS = /\\|\*\*|__/g

/** Whether enough lines begin with a time or with somebody's name and a colon. */
export function looksLikeTranscript(text: string): boolean {
  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .slice(0, MOST_LINES)
  const spoken = lines.filter((line) => TIME.test(line) || SPEAKER.test(line)).length
  return (
    (spoken >= FEWEST_MATCHES && spoken >= SHARE * lines.length) ||
    lines.filter((line) => TIME_RANGE.test(line)).length >= FEWEST_MATCHES ||
    takesTurns(lines) ||
    speaksInTurns(lines) ||
    isSpokenTable(lines)
  )
}

/**
 * Most meeting tools write who speaks, and when, above the words, and those can
 * take many lines. In a transcript the same people speak again and again; in an
 * agenda every line has a name of its own.
 */
function takesTurns(lines: string[]): boolean {
  const names = lines.flatMap((line) => speakerAbove(line.replace(MARKS, '')) ?? [])
  return names.length >= FEWEST_MATCHES && new Set(names).size <= names.length / 2
}

/** The same where people are called `Interviewer:in`, or stand behind a time or in brackets. */
function speaksInTurns(lines: string[]): boolean {
  const { turns, speakers, others } = speakingAmong(
    withNamesBefore(lines.map((line) => line.replace(MARKS, ''))),
  )
  const names = turns.filter((turn) => speakers.has(turn.name) && !others.has(turn))
  const distinct = new Set(names.map(({ name }) => name)).size
  // Below a name that stands alone are words.
  const spoken = names.reduce((sum, { hasWords }) => sum + (hasWords ? 1 : 2), 0)
  return (
    names.length >= FEWEST_MATCHES &&
    spoken >= SHARE * lines.length &&
    distinct > 1 &&
    distinct <= names.length / 2
  )
}

/** Most of the text is a table in which few people take turns. */
function isSpokenTable(lines: string[]): boolean {
  const rows = lines.filter((line) => line.startsWith('|') && !/^[|\s:-]+$/.test(line))
  if (rows.length < FEWEST_MATCHES || rows.length < lines.length / 2) return false
  const cells = rows.map((row) => row.replace(/^\||\|$/g, '').split(/(?<!\\)\|/))
  return columnsOf(cells) !== null
}
