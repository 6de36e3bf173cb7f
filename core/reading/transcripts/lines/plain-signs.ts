import { type PlainTimes, withPlainTimes } from './plain-times'
import { withOwnColons, withSaidTimeSigns } from './said-colons'

/** Nobody sees them: they tell the direction of a text, or where a line may break. */
const UNSEEN = /[\u061c\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]+/g
/** Japanese minutes have it between a name and the words, as others have a tab. */
const WIDE_BLANK =
  /^(\s*(?:[[(]?[\d:]+[\])]?\s+(?:[-–—]\s+)?)?[^\s:：]{1,20}(?: [^\s:：]{1,10})?)\u3000+(?=\S)/
/** Names there may be spaced out to one width: `司　会：` */
const SPACED_OUT = /^\s*(?:\p{Script=Han}\u3000+){1,2}\p{Script=Han}(?=[:：\u3000])/u
/** Where who speaks, and when, may stand. What is said keeps its signs. */
const HEAD = /^(?:(?![:：]\s).){0,100}/su
/** Of a remark such as "[unclear 12:08]" that goes on in the next line. */
const OPENS = /[[(][^\])]*$/
const CLOSES = /^[^[(]{0,40}?[\])]/

/** A time that ends somebody's remark is no line's own. */
const withRemarks = (lines: readonly string[]): readonly string[] =>
  lines.map((line, index) =>
    CLOSES.test(line) && OPENS.test(lines[index - 1] ?? '')
      ? line.replace(CLOSES, withSaidTimeSigns)
      : line,
  )

/** All but single plain ones, and tabs. */
const OTHER_BLANKS = /[^\S\t ][^\S\t]*| [^\S\t]+/g
const HAS_OTHER_BLANKS = new RegExp(OTHER_BLANKS.source)

const withPlainBlanks = (line: string): string =>
  HAS_OTHER_BLANKS.test(line)
    ? line
        .replace(SPACED_OUT, (name) => name.trim().replace(/\s+/g, ' '))
        .replace(WIDE_BLANK, '$1\t')
        .replace(OTHER_BLANKS, ' ')
    : line

function withSeenHead(line: string): string {
  const [head = ''] = HEAD.exec(line) ?? []
  return `${head.replace(UNSEEN, '')}${line.slice(head.length)}`
}

/** Words lined up without tabs: `Ana    words`, `Interviewer:in   words` */
const ALIGNED = /^([^\s:：](?:[^:：\s]|:(?=\p{L})| (?! )){0,40}) {2,}(?=\S)/u
const MOST = 0.6

function withAligned(lines: readonly string[]): readonly string[] {
  const aligned = lines.filter((line) => ALIGNED.test(line)).length
  return aligned > 0 && aligned >= MOST * lines.filter(Boolean).length
    ? lines.map((line) => line.replace(ALIGNED, '$1\t'))
    : lines
}

/** Trimmed lines with names, times and blanks in the signs that all forms know. */
export function withPlainSigns(written: readonly string[]): PlainTimes {
  const { lines, asWritten } = withPlainTimes(
    withAligned(written).map((line) =>
      withPlainBlanks(line.search(UNSEEN) < 0 ? line : withSeenHead(line)).trim(),
    ),
  )
  return {
    lines: withRemarks(lines),
    asWritten: (text) => withOwnColons(asWritten(text)),
  }
}

/** What stands in a table's cell, in which all is a name or a time. */
export const withoutUnseen = (cell: string): string => cell.replace(UNSEEN, '')
