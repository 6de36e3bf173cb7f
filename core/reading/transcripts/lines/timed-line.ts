import { isShortRole } from '../names/common-names'
import { ARROW_TIME, BRACKET, clockSeconds, TIME, withTwoDigits } from './clock-time'
import { NAME, takingTurns, withSpeaker } from './named-line'
import { ENDS } from './sentence-ends'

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

const { open: OPEN, close: CLOSE } = BRACKET
/** "6:30." and "6:30pm" are words. */
const SAID = String.raw`(?![.,;!?](?:\s|$)|[ap]m\b|h\b|\s(?:pm|Uhr|o['’]clock)\b|\s?[ap]\.m\.)`
/** A bracket that closes further on, as in "(10:15 all laugh)", holds words. */
const AT = String.raw`(?:${OPEN}(?=[\d:.,]+(?:${CLOSE}|[^\])]*$)))?(${TIME})${SAID}${CLOSE}?`
/** The colon may be a slip of the finger. */
const REST = String.raw`\s*(?:([:：;])\s*)?(.*)$`
const form = (shape: string) => new RegExp(`^${shape}`, 'su')

const BRACKETED = form(`\\[(${NAME})\\]\\s*${AT}${REST}`)
const NAMED_AT = form(`(${NAME})\\s*${OPEN}(${TIME})${CLOSE}${REST}`)
const HEADER = form(`(${NAME})\\s+${AT}()()$`)
/** Who speaks may be called anything: `Doe, John`, `Participant #3`, `+1 617 555 0101`. In brackets stand remarks. */
const ANYBODY = String.raw`(?![\s[(])(?:(?!:\s).){1,80}?`
const HEADERS = [
  form(`(${ANYBODY})(?<!:)\\s+${AT}()()$`),
  form(`(${ANYBODY})(?::\\s+|：\\s*)${AT}()()$`),
  form(`(${ANYBODY})\\s*${OPEN}(${TIME})${CLOSE}\\s*(:(?=\\s)|：)\\s*(.*)$`),
]
/** "We met there. (15:30)": nobody is called so. */
const SENTENCE = new RegExp(
  String.raw`(?:[${ENDS}]|\p{L}{4,}\.|\s(?!(?:jr|sr|jun|sen|med)\.)(?:\p{Ll}|\p{Lo}[\p{L}\p{M}])[\p{L}\p{M}]*\.)$`,
  'u',
)
export const isSentence = (name: string): boolean => SENTENCE.test(name) && !isShortRole(name)
/** A dash right before a number is a minus. */
const LEADING = form(`${AT}(?:\\s*[-–—|:](?=\\s|$)|[-–—|:])?\\s*(.*)$`)

/** In seconds: by then a recording has its first time. */
export const BEGUN = 60

/** Nobody says the time to the second. */
export const HAS_HOURS = /:\d+:/

const to = (sign: string) => String.raw`${CLOSE}?\s*${sign}\s*${OPEN}?`
const ARROW_RANGE = new RegExp(`(${ARROW_TIME})${to('-->')}(${ARROW_TIME})`)
const DASH_RANGE = new RegExp(`(${TIME})${to('[\\p{Pd}~→]')}(${TIME})${SAID}`, 'u')
const DASH = /[\p{Pd}~→]/u
/** Where a cue stands in the picture. */
const SETTINGS = /^(?:\s*(?:align|line|position|region|size|vertical|[XY][12]):\S+)+\s*$/

/** What stands behind a cue's times, unless it tells the player something. */
export const wordsBehind = (text: string): string => (SETTINGS.test(text) ? '' : text.trim())

/** The line as it is written for a start alone, and the end that its first time has. */
function takeEnd(line: string): { text: string; end: string | null; isWritten: boolean } {
  const arrow = line.includes('-->') ? ARROW_RANGE.exec(line) : null
  const found = arrow ?? (DASH.test(line) ? DASH_RANGE.exec(line) : null)
  const before = line.slice(0, found?.index)
  if (!found || /\d:\d/.test(before)) return { text: line, end: null, isWritten: false }
  const [start, end] = found.slice(1).map(withTwoDigits) as [string, string]
  const isRange = arrow || Number(clockSeconds(end)) >= Number(clockSeconds(start))
  if (!isRange) return { text: line, end: null, isWritten: false }
  const [, closing, rest] = /^([\])）】]?)(.*)$/s.exec(line.slice(before.length + found[0].length))!
  return {
    text: `${before}${start}${closing} ${wordsBehind(rest!)}`.trim(),
    end,
    isWritten: arrow !== null,
  }
}

/** Most lines have none, and are read at once. */
const HAS_TIME = /\d:\d/

/** Null for a line of words. `headers` are the forms in which anybody's name may stand above theirs. */
export function timedLine(line: string, headers: readonly RegExp[]): TimedLine | null {
  if (!HAS_TIME.test(line)) return null
  const { text, end, isWritten } = takeEnd(line)
  const isBare = (start: string) =>
    !isWritten && !/[[(（【]$/.test(text.slice(0, text.indexOf(start)))
  const [, leading, rest = ''] = LEADING.exec(text) ?? []
  for (const shape of [BRACKETED, NAMED_AT, HEADER, ...(leading ? [] : headers)]) {
    const [, speaker, start, colon, words = ''] = shape.exec(text) ?? []
    // `Part. (0:05): words`
    if (!speaker || !start || (!colon && isSentence(speaker))) continue
    const maySpeak = shape === NAMED_AT ? !colon : shape !== BRACKETED && isBare(start)
    return { start, end, speaker, words, isCue: isWritten, maySpeak }
  }
  if (!leading) return null
  const { speaker, text: words } = withSpeaker(rest)
  return {
    start: leading,
    end,
    speaker,
    words,
    isCue: isWritten,
    maySpeak: !speaker && isBare(leading) && !HAS_HOURS.test(leading),
  }
}

/**
 * Where most lines with a speaker or a time are of one form, such as `Ana 0:03`, each line of that form is
 * a header, whatever the name. A diary's "I got up at 6:30" isn't: it begins late, and nobody speaks again.
 */
export function headersIn(lines: readonly string[]): RegExp[] {
  const timed = lines.flatMap((line) =>
    HAS_TIME.test(line) ? [{ line, text: takeEnd(line).text }] : [],
  )
  return HEADERS.filter((header) => {
    const headers = timed.flatMap(({ line, text }) => {
      const [, name, start] = header.exec(text) ?? []
      return name && start ? [{ line, name, start }] : []
    })
    if (headers.length < 2) return false
    const found = new Set(headers.map(({ line }) => line))
    const others = lines.filter(
      (line) => !found.has(line) && (withSpeaker(line).speaker || timedLine(line, [])),
    )
    const isTranscript =
      takingTurns(headers.map(({ name }) => name)).size > 0 ||
      Number(clockSeconds(headers[0]?.start ?? '')) < BEGUN
    return isTranscript && headers.length > others.length
  })
}

/** The name on a line that holds only who speaks from when on: `Ana 0:03`, `Ana: 0:03`. */
export function speakerAbove(line: string): string | null {
  const timed = timedLine(line, HEADERS)
  return timed && !timed.words ? timed.speaker : null
}
