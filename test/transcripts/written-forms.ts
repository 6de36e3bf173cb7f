/*
 * Writes a list of turns in many layouts, as text or as rows of cells, and packs either result
 * into a Word file. Most layouts are a small function for one turn; a shared helper joins the
 * paragraphs, works out when the turn ends, leaves lines that nobody says without a name and puts
 * the gap between turns. Layouts that need more, such as running numbers or tables, go over the
 * turns themselves. The style supplies colon, gap and time format, but a layout whose format is
 * fixed ignores parts of it. Turns are only read, so one list can be written in several forms.
 */
import { writeZip } from '../../core/reading/zip'

export interface Turn {
  /** Empty where nobody says it. */
  speaker: string
  /** In seconds. */
  start: number
  /**
   * Mostly joined with line breaks; forms that need a turn on one line join them with spaces
   * instead.
   */
  paragraphs: string[]
}

export interface Form {
  /** As text; how it is saved comes with the file. */
  write(turns: readonly Turn[], style: Style): string | Cells
  /** Each paragraph of an answer stands on a line of its own. */
  hasParagraphs: boolean
  timed: boolean
  /** Other than as text. */
  only?: 'docx' | 'md' | 'srt' | 'vtt' | 'csv'
}

/**
 * Rows first, then the cells of a row. A cell may hold line breaks, which become paragraphs of
 * their own in Word.
 */
export type Cells = string[][]

export interface Style {
  /**
   * Set directly between name and words, so it has to bring its own space. 'Ana: above' trims it,
   * because there a line break follows.
   */
  colon: string
  /** Between two turns. */
  gap: string
  time(seconds: number): string
}

const two = (number: number) => String(number).padStart(2, '0')
/**
 * Expects whole seconds, since a fraction would stay in the last part: 3725 gives 01:02:05.
 */
export const withHours = (seconds: number): string =>
  `${two(Math.floor(seconds / 3600))}:${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`
/**
 * Changes its shape at one hour: 65 gives 1:05, and 3600 gives 01:00:00 with two digits for the
 * hour.
 */
export const withMinutes = (seconds: number): string =>
  seconds < 3600 ? `${Math.floor(seconds / 60)}:${two(seconds % 60)}` : withHours(seconds)

/** As players in Finland write it, the press in France, and whoever cuts films. */
export const RARE_TIMES: ((seconds: number) => string)[] = [
  (seconds) => withHours(seconds).replaceAll(':', '.'),
  (seconds) => `${Math.floor(seconds / 60)}'${two(seconds % 60)}"`,
  (seconds) => `${withHours(seconds)}:12`,
]

/** In the morning, when somebody met or wrote to somebody. */
const byClock = (seconds: number): string => withHours(seconds + 10 * 3600)
/**
 * Noon has remainder 0, which the fallback turns into 12. As the clock starts at ten, second 5 is
 * 10:00:05 AM, 7200 is 12:00:00 PM and 10800 is 1:00:00 PM.
 */
const byHalfDay = (seconds: number): string => {
  const [hours, ...rest] = byClock(seconds).split(':')
  return `${Number(hours) % 12 || 12}:${rest.join(':')} ${Number(hours) < 12 ? 'AM' : 'PM'}`
}

/**
 * Gets the paragraphs already joined, and as its last argument the second at which the turn ends.
 */
type Write = (turn: Turn, said: string, style: Style, next: number) => string

/**
 * Calls the writer only for turns with a speaker; a line that nobody says goes out bare, without
 * name or time.
 */
const lines =
  (write: Write): Form['write'] =>
  (turns, style) =>
    turns
      .map((turn, index) => {
        // A turn ends where the following one starts. After the last turn this is 0, and in a
        // second recording the clock starts over; an end before the start is replaced by five
        // seconds after it, so a turn at 100 followed by one at 0 ends at 105.
        const next = turns[index + 1]?.start ?? 0
        const said = turn.paragraphs.join('\n')
        if (!turn.speaker) return said
        return write(turn, said, style, next >= turn.start ? next : turn.start + 5)
      })
      .join(style.gap)

/**
 * Assumes that paragraphs keep their own lines. Forms for which this doesn't hold spread the
 * result and set the flag to false afterwards; the order matters, since the later value wins.
 */
const inTurns = (write: Write, timed: boolean): Form => ({
  write: lines(write),
  hasParagraphs: true,
  timed,
})
const above = (write: (name: string, time: string) => string): Form =>
  inTurns(
    ({ speaker, start }, said, style) => `${write(speaker, style.time(start))}\n${said}`,
    true,
  )
/**
 * The sign stands before the milliseconds: a comma in srt, a dot in vtt. Second 65 becomes
 * 00:01:05,000 with a comma. Hours are always written, whatever time format the style has.
 */
const cue = (write: (name: string, said: string) => string, sign: string): Write =>
  function cueOf({ speaker, start }, said, _, next) {
    return `${withHours(start)}${sign}000 --> ${withHours(next)}${sign}000\n${write(speaker, said)}`
  }
/**
 * Goes over the turns without the shared helper, so a line that nobody says still gets a row, with
 * an empty cell for the name. Forms that put the time into a cell set the timed flag themselves.
 */
const table = (write: (turn: Turn, said: string, time: string) => string[]): Form => ({
  write: (turns, { time }) =>
    turns.map((turn) => write(turn, turn.paragraphs.join('\n'), time(turn.start))),
  hasParagraphs: true,
  timed: false,
  only: 'docx',
})

/** Those who code what was said count the turns. */
const numbered = (count: (number: number) => string): Form => ({
  // Lines that nobody says are left out of the count, so a heading between two turns doesn't take
  // a number: they stay 1 and 2. The number is found by looking up the turn object itself, which
  // works because the helper passes on the same objects.
  write: (turns, style) => {
    const spoken = turns.filter(({ speaker }) => speaker)
    return lines(
      (turn, said, { colon }) => `${count(spoken.indexOf(turn) + 1)}${turn.speaker}${colon}${said}`,
    )(turns, style)
  },
  hasParagraphs: true,
  timed: false,
})

/** The ways in which services, dictaphones and people write who said what. */
export const FORMS: Record<string, Form> = {
  'Ana: words': inTurns(({ speaker }, said, { colon }) => `${speaker}${colon}${said}`, false),
  'Ana: above': inTurns(
    ({ speaker }, said, { colon }) => `${speaker}${colon.trim()}\n${said}`,
    false,
  ),
  '[0:05] Ana: words': inTurns(
    ({ speaker, start }, said, { colon, time }) => `[${time(start)}] ${speaker}${colon}${said}`,
    true,
  ),
  '0:05 Ana: words': inTurns(
    ({ speaker, start }, said, { colon, time }) => `${time(start)} ${speaker}${colon}${said}`,
    true,
  ),
  'Ana [0:05]: words': inTurns(
    ({ speaker, start }, said, { colon, time }) => `${speaker} [${time(start)}]${colon}${said}`,
    true,
  ),
  'Ana (0:05): above': above((name, time) => `${name} (${time}):`),
  'Ana (0:05) above': above((name, time) => `${name} (${time})`),
  'Ana 0:05 above': above((name, time) => `${name} ${time}`),
  'Ana: 0:05 above': above((name, time) => `${name}: ${time}`),
  '0:05 Ana above': above((name, time) => `${time} ${name}`),
  '[0:05] Ana: above': above((name, time) => `[${time}] ${name}:`),
  '[0:05] - Ana above': above((name, time) => `[${time}] - ${name}`),
  'Ana - 0:05 above': above((name, time) => `${name} - ${time}`),
  '[0:05 - 0:09] Ana: words': inTurns(
    ({ speaker, start }, said, { colon, time }, next) =>
      `[${time(start)} - ${time(next)}] ${speaker}${colon}${said}`,
    true,
  ),
  'Ana (0:05 - 0:09) above': inTurns(
    ({ speaker, start }, said, { time }, next) =>
      `${speaker} (${time(start)} - ${time(next)})\n${said}`,
    true,
  ),
  'Ana: [0:05] words': inTurns(
    ({ speaker, start }, said, { colon, time }) => `${speaker}${colon}[${time(start)}] ${said}`,
    true,
  ),
  '#0:05# Ana: words': inTurns(
    ({ speaker, start }, said, { colon }) => `#${withHours(start)}-0# ${speaker}${colon}${said}`,
    true,
  ),
  'Ana 10:00:05 AM above': inTurns(
    ({ speaker, start }, said) => `${speaker}   ${byHalfDay(start)}\n${said}`,
    true,
  ),
  '[14.03.25, 10:00:05] Ana: words': inTurns(
    ({ speaker, start }, said) => `[14.03.25, ${byClock(start)}] ${speaker}: ${said}`,
    true,
  ),
  '3/14/25, 10:00 AM - Ana: words': inTurns(
    ({ speaker, start }, said) =>
      `3/14/25, ${byHalfDay(start).replace(/:\d\d /, ' ')} - ${speaker}: ${said}`,
    true,
  ),
  'Ana 0:05: words': inTurns(
    ({ speaker, start }, said, { colon, time }) => `${speaker} ${time(start)}${colon}${said}`,
    true,
  ),
  'Ana 0:05 words': inTurns(
    ({ speaker, start }, said, { time }) => `${speaker} ${time(start)} ${said}`,
    true,
  ),
  '00.05 Ana: words': inTurns(
    ({ speaker, start }, said, { colon }) =>
      `${two(Math.floor(start / 60))}.${two(start % 60)} ${speaker}${colon}${said}`,
    true,
  ),
  '⁃ Ana: words': inTurns(({ speaker }, said, { colon }) => `⁃ ${speaker}${colon}${said}`, false),
  '- Ana: words': inTurns(({ speaker }, said, { colon }) => `- ${speaker}${colon}${said}`, false),
  'Ana – words': inTurns(({ speaker }, said) => `${speaker} – ${said}`, false),
  'Ana, 0 minutes 5 seconds, 0:05, words': inTurns(
    ({ speaker, start }, said) =>
      `${speaker}\n${Math.floor(start / 60)} minutes ${start % 60} seconds\n${withMinutes(start)}\n${said}`,
    true,
  ),
  'a numbered line a breath': {
    // Numbers run through the whole transcript and not per turn. Only the first line of a turn has
    // the name; the rest are indented.
    write: (turns, { colon }) =>
      turns
        .flatMap(({ speaker, paragraphs }) => {
          // Splits at a space after a comma and keeps the comma: 'No, never: it was gone.' becomes
          // 'No,' and 'never: it was gone.'
          const [first, ...others] = paragraphs.join(' ').split(/(?<=,) /)
          return [`${speaker && speaker + colon}${first}`, ...others.map((said) => `      ${said}`)]
        })
        .map((line, at) => `${two(at + 1)}  ${line}`)
        .join('\n'),
    hasParagraphs: false,
    timed: false,
  },
  '7 Ana: words': numbered((number) => `${number} `),
  '(7) Ana: words': numbered((number) => `(${number}) `),
  'Ana: words, in short lines': inTurns(
    ({ speaker }, said, { colon }) =>
      `${speaker}${colon}${said}`.replace(/(.{60,72}) (?=\S)/g, '$1\n'),
    false,
  ),
  'Ana: words, with slips': {
    write(turns, style) {
      // The eighth and the fifteenth turn get a semicolon in place of the colon. In a shorter
      // interview these are undefined and match no turn.
      const slips = [turns[7], turns[14]]
      return lines(
        (turn, said, { colon }) => `${turn.speaker}${slips.includes(turn) ? '; ' : colon}${said}`,
      )(turns, style)
    },
    hasParagraphs: true,
    timed: false,
  },
  'Ana, a tab, words': inTurns(({ speaker }, said) => `${speaker}\t${said}`, false),
  '0:05, a tab, Ana, a tab, words': inTurns(
    ({ speaker, start }, said, { time }) => `${time(start)}\t${speaker}\t${said}`,
    true,
  ),
  '0:05 --> 0:07, Ana, words': {
    ...inTurns(
      ({ speaker, start }, said, _, next) =>
        `${withHours(start)}.0 --> ${withHours(next)}.0\n${speaker}\n${said}`,
      true,
    ),
    hasParagraphs: false,
  },
  '[Ana] words': {
    ...inTurns(({ speaker }, said) => `[${speaker}] ${said}`, false),
  },
  '[0:05] [Ana] words': {
    ...inTurns(
      ({ speaker, start }, said, { time }) => `[${time(start)}] [${speaker}] ${said}`,
      true,
    ),
  },
  'Ana, above': {
    // Replaces the gap of the style by a blank line: the name has neither colon nor time here, so
    // the blank line above is what sets it off from the words before.
    write: (turns, style) =>
      lines(({ speaker }, said) => `${speaker}\n${said}`)(turns, { ...style, gap: '\n\n' }),
    hasParagraphs: true,
    timed: false,
  },
  '>> Ana: words': inTurns(({ speaker }, said, { colon }) => `>> ${speaker}${colon}${said}`, false),
  'Ana: words [0:05]': inTurns(
    ({ speaker }, said, { colon, time }, next) => `${speaker}${colon}${said} [${time(next)}]`,
    true,
  ),
  'Ana: words #0:05#': inTurns(
    ({ speaker }, said, { colon }, next) => `${speaker}${colon}${said} #${withHours(next)}-0#`,
    true,
  ),
  'subtitles, Ana: words': {
    ...inTurns(
      cue((name, said) => `${name}: ${said}`, ','),
      true,
    ),
    hasParagraphs: false,
    only: 'srt',
  },
  'subtitles, [Ana] words': {
    ...inTurns(
      cue((name, said) => `[${name}] ${said}`, ','),
      true,
    ),
    hasParagraphs: false,
    only: 'srt',
  },
  'captions, Ana: words': {
    ...inTurns(
      cue((name, said) => `${name}: ${said}`, '.'),
      true,
    ),
    hasParagraphs: false,
    only: 'vtt',
  },
  'captions, <v Ana>words': {
    ...inTurns(
      cue((name, said) => `<v ${name.replaceAll('&', '&amp;')}>${said}</v>`, '.'),
      true,
    ),
    hasParagraphs: false,
    only: 'vtt',
  },
  'captions, Ana in the identifier': {
    write: (turns, style) =>
      turns
        .map((turn, at) => {
          // The name stands in the identifier line above the times, so the cue itself holds only
          // the words.
          const cueOfTurn = cue((_, said) => said, '.')
          // The end is never before the start. Unlike in the shared helper no five seconds are
          // added, so the last cue ends when it begins.
          const next = Math.max(turn.start, turns[at + 1]?.start ?? 0)
          const written = cueOfTurn(turn, turn.paragraphs.join('\n'), style, next)
          return `${at + 1} "${turn.speaker}" (3402188)\n${written}`
        })
        .join('\n\n'),
    hasParagraphs: false,
    timed: true,
    only: 'vtt',
  },
  'Ana: words, below a rule': {
    // The blank line before the closing rule is needed: directly below text, Markdown would take
    // the dashes as the mark of a heading.
    write: (turns, style) =>
      `---\n\n${lines(({ speaker }, said) => `**${speaker}:** ${said}`)(turns, style)}\n\n---`,
    hasParagraphs: true,
    timed: false,
    only: 'md',
  },
  'a table of signs: Ana, words': {
    // A row of a Markdown table must stay on one line, hence the spaces between paragraphs.
    write: (turns) =>
      ['| Speaker | Text |', '| --- | --- |']
        .concat(
          turns.map(
            ({ speaker, paragraphs }) =>
              `| ${speaker.replace('|', '\\|')} | ${paragraphs.join(' ')} |`,
          ),
        )
        .join('\n'),
    hasParagraphs: false,
    timed: false,
    only: 'md',
  },
  'a table: Ana, words': table(({ speaker }, said) => [speaker, said]),
  'a table: Ana, 0:05, words': {
    ...table(({ speaker }, said, time) => [speaker, time, said]),
    timed: true,
  },
  'a table: 0:05, Ana, words': {
    ...table(({ speaker }, said, time) => [time, speaker, said]),
    timed: true,
  },
  'a table: Ana once, words': {
    ...table(({ speaker }, said) => [speaker, said]),
    // Makes a row of each paragraph and names the speaker only in the first row after a change of
    // speaker. The split needs a letter in the following line: 'Yes.' and '1. No.' are two rows,
    // while '– 2 –' stays in the cell of the words before it.
    write: (turns) =>
      turns.flatMap(({ speaker, paragraphs }, at) =>
        // A page's number is no row.
        paragraphs
          .join('\n')
          .split(/\n(?=.*\p{L})/u)
          .map((said, place) => [
            place > 0 || speaker === turns[at - 1]?.speaker ? '' : speaker,
            said,
          ]),
      ),
  },
  'a table: words, Ana': table(({ speaker }, said) => [said, speaker]),
}

/**
 * The ampersand has to come first; otherwise the one in '&lt;' would be escaped again and '<'
 * would end as '&amp;lt;'.
 */
const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
/**
 * An empty text still gives one empty paragraph, which a table cell in Word needs. A blank line
 * between turns becomes an empty paragraph too.
 */
const paragraphs = (text: string) =>
  text
    .split('\n')
    .map((line) => `<w:p><w:r><w:t>${escaped(line)}</w:t></w:r></w:p>`)
    .join('')

/** A Word file of these lines, or with this table below a title. */
export function asWord(written: string | Cells): Uint8Array {
  // The type of the written form decides: a string becomes paragraphs, anything else is taken as
  // rows of cells.
  const body =
    typeof written === 'string'
      ? paragraphs(written)
      : `${paragraphs('Interview')}<w:tbl>${written
          .map(
            (row) =>
              `<w:tr>${row.map((cell) => `<w:tc>${paragraphs(cell)}</w:tc>`).join('')}</w:tr>`,
          )
          .join('')}</w:tbl>`
  const data = Buffer.from(`<w:document>${body}</w:document>`)
  return writeZip([{ name: 'word/document.xml', data }])
}
