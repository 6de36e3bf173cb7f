import { ARROW_TIME, clockSeconds, TIME, withTwoDigits } from './clock-time'
import { NAME, withSpeaker } from './speaker-name'

/** A line that begins with a time, or with who speaks from then on. */
export interface TimedLine {
  /** Times as they are written. */
  start: string
  end: string | null
  speaker: string | null
  /** What the line says besides. */
  words: string
  /** An arrow leads to its end, which nobody says. */
  isCue: boolean
  /** It may as well be somebody's answer: "Around 10:15", "6:30 is fine". */
  maySpeak: boolean
}

const OPEN = '[[(]'
const CLOSE = String.raw`[\])]`
/** "6:30." and "6:30pm" are words. */
const SAID = String.raw`(?![.,;!?](?:\s|$)|[ap]m\b|h\b|\s(?:pm|Uhr|o['’]clock)\b|\s?[ap]\.m\.)`
/** A bracket that closes further on, as in "(10:15 all laugh)", holds words. */
const AT = String.raw`(?:${OPEN}(?=[\d:.,]+(?:${CLOSE}|[^\])]*$)))?(${TIME})${SAID}${CLOSE}?`
const REST = String.raw`\s*(?:(:)\s*)?(.*)$`
const form = (shape: string) => new RegExp(`^${shape}`, 'su')

const BRACKETED = form(`\\[(${NAME})\\]\\s*${AT}${REST}`)
const NAMED_AT = form(`(${NAME})\\s*${OPEN}(${TIME})${CLOSE}${REST}`)
const HEADER = form(`(${NAME})\\s+${AT}()()$`)
const COLON_HEADER = form(`(${NAME}):\\s+${AT}()()$`)
/** A dash right before a number is a minus. */
const LEADING = form(`${AT}(?:\\s*[-–—|:](?=\\s|$)|[-–—|:])?\\s*(.*)$`)

/** Nobody says the time to the second. */
export const HAS_HOURS = /:\d+:/

const to = (sign: string) => String.raw`${CLOSE}?\s*${sign}\s*${OPEN}?`
const ARROW_RANGE = new RegExp(`(${ARROW_TIME})${to('-->')}(${ARROW_TIME})`)
const DASH_RANGE = new RegExp(`(${TIME})${to('[\\p{Pd}~→]')}(${TIME})${SAID}`, 'u')
/** Where a cue stands in the picture. */
const SETTINGS = /^(?:\s*(?:align|line|position|region|size|vertical|[XY][12]):\S+)+\s*$/

/** What stands behind a cue's times, unless it tells the player something. */
export const wordsBehind = (text: string): string => (SETTINGS.test(text) ? '' : text.trim())

/** The line as it is written for a start alone, and the end that its first time has. */
function takeEnd(line: string): { text: string; end: string | null; isWritten: boolean } {
  const arrow = ARROW_RANGE.exec(line)
  const found = arrow ?? DASH_RANGE.exec(line)
  const before = line.slice(0, found?.index)
  if (!found || /\d:\d/.test(before)) return { text: line, end: null, isWritten: false }
  const [start, end] = found.slice(1).map(withTwoDigits) as [string, string]
  const isRange = arrow || Number(clockSeconds(end)) >= Number(clockSeconds(start))
  if (!isRange) return { text: line, end: null, isWritten: false }
  const [, closing, rest] = /^([\])]?)(.*)$/s.exec(line.slice(before.length + found[0].length))!
  return {
    text: `${before}${start}${closing} ${wordsBehind(rest!)}`.trim(),
    end,
    isWritten: arrow !== null,
  }
}

/** Null for a line of words. `Ana: 0:05` is one, unless such lines stand above what people say. */
export function timedLine(line: string, colonHeaders: boolean): TimedLine | null {
  const { text, end, isWritten } = takeEnd(line)
  const isBare = (start: string) => !isWritten && !/[[(]$/.test(text.slice(0, text.indexOf(start)))
  for (const shape of [BRACKETED, NAMED_AT, HEADER, ...(colonHeaders ? [COLON_HEADER] : [])]) {
    const [, speaker, start, colon, words = ''] = shape.exec(text) ?? []
    if (!speaker || !start) continue
    const maySpeak = shape === NAMED_AT ? !colon : shape !== BRACKETED && isBare(start)
    return { start, end, speaker, words, isCue: isWritten, maySpeak }
  }
  const [, start, rest = ''] = LEADING.exec(text) ?? []
  if (!start) return null
  const { speaker, text: words } = withSpeaker(rest)
  return {
    start,
    end,
    speaker,
    words,
    isCue: isWritten,
    maySpeak: !speaker && isBare(start) && !HAS_HOURS.test(start),
  }
}

export const isColonHeader = (line: string): boolean => COLON_HEADER.test(takeEnd(line).text)

/** The name on a line that holds only who speaks from when on: `Ana 0:03`, `Ana: 0:03`. */
export function speakerAbove(line: string): string | null {
  const timed = timedLine(line, true)
  return timed && !timed.words ? timed.speaker : null
}
