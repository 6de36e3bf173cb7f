import { hourOfDay } from './clock-time'

export type OtherTime = [shape: RegExp, plain: (...parts: string[]) => string]

export const onWholeDay: OtherTime[1] = (_, hours, rest, half) =>
  `${hourOfDay(hours!, half)}${rest}`

/** No sentence ends there: "J. Hoffmann", "Dr. Krüger", "Leser:in". */
const NAME_AHEAD = String.raw`(?:(?:[^.?!…:]|:(?=\p{Ll})|(?<=(?<!\p{L})\p{L}{1,4})\.){1,80}\s)?`
const HALF_DAY = String.raw`([AP])M(?=$|:\s|\s[^:]{1,60}:\s)`

/** Before who speaks */
const NAMED = String.raw`(?=[^\s\d][^:：<]{0,60}[:：])`

/** Before a time; other short words, as in "Điều phối viên", are part of the name. */
const AT = '(?:@|kl\\.?|klo|um|at|om|às?|ore|saat|[ouвоі])'

/** Ways to write a time that people say, too, but for lines that are written so again and again. */
export const RARE_TIMES: { line: RegExp; other: OtherTime }[] = [
  {
    // No day begins with it. `J. Doe 00.00.05`
    line: /^(?:(?:[^.]|(?<=(?<!\p{L})\p{L}{1,4})\.){0,80}[\s[(])?00?\.[0-5]\d\.[0-5]\d(?:[\]):：\s]|$)/u,
    other: [
      /(?<![\d.])(\d\d?)\.([0-5]\d)\.([0-5]\d)(?!\.?\d)/g,
      (_, hours, minutes, seconds) => `${hours}:${minutes}:${seconds}`,
    ],
  },
  {
    line: /^\{\d{1,2}(?::\d\d){1,2}\}/,
    other: [/^\{([\d:]+)\}/g, (_, time) => `[${time}]`],
  },
  {
    // `0:05, Ana: words`
    line: /^\d{1,2}(?::\d\d){1,2}, [^\s\d][^:：]{0,60}[:：]/,
    other: [/^([\d:]+),(?= [^\s\d][^:：]{0,60}[:：])/g, (_, time) => `[${time}]`],
  },
  {
    // `00.12 Ana: words`
    line: /^[[(]?\d{1,3}\.[0-5]\d[\])]?\s+[^\s\d][^:：]{0,60}[:：]/,
    other: [
      /(?<=^[[(]?)(\d{1,3})\.([0-5]\d)(?=[\])]?\s)/g,
      (_, minutes, seconds) => `${minutes}:${seconds}`,
    ],
  },
  {
    // `Ana 10:02 AM`, `Ana 10:02 AM: words`, `10:02 AM Ana: words`
    line: new RegExp(`^${NAME_AHEAD}\\d{1,2}:\\d\\d ${HALF_DAY}`, 'u'),
    other: [new RegExp(`(?<=^${NAME_AHEAD})(\\d{1,2})(:\\d\\d) ${HALF_DAY}`, 'gu'), onWholeDay],
  },
  {
    // `<0:05> Ana: words`
    line: new RegExp(`^<[\\d:]+>\\s+${NAMED}`),
    other: [/^<(\d{1,2}(?::\d\d){1,2})>/g, (_, time) => `[${time}]`],
  },
  {
    // `0m05s Ana: words`, `1h 02m 03s Ana: words`
    line: new RegExp(`^(?:\\d+h ?)?\\d+m ?\\d+s\\s+${NAMED}`),
    other: [
      /^(?:(\d+)h ?)?(\d{1,2})m ?(\d{1,2})s/g,
      (_, hours = '0', minutes, seconds) =>
        [hours, minutes!.padStart(2, '0'), seconds!.padStart(2, '0')].join(':'),
    ],
  },
  {
    // `TC 00:00:05 Ana: words`, `0:05' Ana: words`
    line: new RegExp(`^(?:TC\\s+\\d[\\d:]+\\d|[\\d:]+['’])\\s+${NAMED}`, 'i'),
    other: [/^(?:TC\s+)?(\d{1,2}(?::\d\d){1,2})['’]?/gi, (_, time) => time!],
  },
  {
    // `Ana (min. 0:05): words`, `Ana (à 0:05): words`
    line: /^[^:：]{1,60}[[(]\p{L}{1,7}\.? \d{1,2}:\d\d[\])]/u,
    other: [/(?<=^[^:：]{1,60}[[(])\p{L}{1,7}\.? (?=\d{1,2}:\d\d[\])])/gu, () => ''],
  },
  {
    // `Ana @ 10:05: words`, `Ana kl. 10:05: words`, `Ana um 10:05 Uhr: words`
    line: new RegExp(`^[^:：]{1,60}? ${AT} \\d{1,2}:\\d\\d(?: Uhr)?:\\s`, 'u'),
    other: [
      new RegExp(`(?<=^[^:：]{1,60}?) ${AT} (\\d{1,2}:\\d\\d)(?: Uhr)?(?=:\\s)`, 'gu'),
      (_, time) => ` ${time}`,
    ],
  },
]
