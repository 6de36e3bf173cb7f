import { speakerAbove } from '../transcripts/timed-line'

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
    takesTurns(lines)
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
