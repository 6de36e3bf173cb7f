import { ReadableError } from '../../base/errors'

/** A document that can't be read; the message is a sentence for the researcher. */
export class SourceFormatError extends ReadableError {}

/** In letters: a longer text is no heading, however large it is. */
export const LONGEST_HEADING = 120

/** Stand for the marks of emphasis until the text around them is whole. */
const [EMPHASIS, EMPHASIS_END] = ['\ue010', '\ue011']
const [STRONG, STRONG_END] = ['\ue012', '\ue013']

/** Those, and control signs that no text has: most programs would take it for something else. */
const UNWRITTEN = /[^\t-\r -\ue00f\ue014-\uffff]/g

/** Keeps Markdown from reading signs in ordinary text as its own: a row of tildes begins code. */
export const escapeMarkdown = (text: string): string =>
  text.replace(UNWRITTEN, '').replace(/[\\`*_[\]]|(?<!~)~(?=~~)/g, '\\$&')

const RAISED: Record<string, string> = { '+': '⁺', '-': '⁻', '−': '⁻', i: 'ⁱ', v: 'ᵛ', x: 'ˣ' }
for (const [digit, sign] of [...'⁰¹²³⁴⁵⁶⁷⁸⁹'].entries())
  for (const each of [digit, '٠١٢٣٤٥٦٧٨٩'[digit]!, '۰۱۲۳۴۵۶۷۸۹'[digit]!]) RAISED[each] = sign

/**
 * Raised text, as in 10⁶ and 30¹ people: on the line, its digits would make another figure. Those of "1st" and of
 * a note's [1] would not. Endnotes have Roman numbers: "they leftii" is no word.
 */
export const raised = (text: string): string =>
  /[\p{L}[]/u.test(text) && !/^[ivx]+$/.test(text)
    ? text
    : text.replace(/[\d٠-٩۰-۹+−ivx-]/g, (sign) => RAISED[sign]!)

/**
 * "> 50 % agreed" and ">= 18 years" are no quotes, and "2024. Then" is no list's item. Other signs at a
 * line's start are meant: people type lists and headings.
 */
export const asParagraph = (text: string): string =>
  text.replace(/^(?=>(?:=|\s*\p{Sc}?\s*\d))|(?<=^\d{4,})(?=[.)]\s)/gmu, '\\')

/** Marks hold for one line: the next may begin a list. */
export const eachLine = (text: string, change: (line: string) => string): string =>
  text.replace(/[^\n\v]+/g, (line) => (line.trim() ? change(line) : line))

export const emphasised = (text: string): string =>
  eachLine(text, (line) => wrapIn(line, EMPHASIS, EMPHASIS_END))
export const strong = (text: string): string =>
  eachLine(text, (line) => wrapIn(line, STRONG, STRONG_END))

/**
 * Within a word an underscore is one: "_re_design" has no emphasis, "*re*design" has. And a mark that
 * stands among the words would end it.
 */
export function withEmphasis(markdown: string): string {
  if (!ANY_MARK.test(markdown)) return markdown
  return outerOnly(outerOnly(markdown, STRONG, STRONG_END), EMPHASIS, EMPHASIS_END)
    .replace(/\ue010([^\ue010\ue011]*)\ue011/g, atWords)
    .replace(/\ue012([^\ue012\ue013]*)\ue013/g, atWords)
    .replace(/\ue010([^\ue010\ue011]*)\ue011/g, (whole, words, at, text) => {
      const beside = [text[at - 1], text[at + whole.length]]
      const inWord = beside.some((sign) => /[\p{L}\p{N}_]/u.test(sign ?? ''))
      // Three asterisks would end both at once.
      const isInStrong = beside.some((sign) => sign === STRONG || sign === STRONG_END)
      const marks = [...(inWord ? [] : ['_']), ...(isInStrong ? [] : ['*'])]
      const mark = marks.find((each) => !words.replace(STRONG_MARK, '*').includes(each)) ?? ''
      return mark + words + mark
    })
    .replace(STRONG_MARK, '**')
}

/** Blanks, signs and marks; a letter or a figure is none. */
const PARTS = /^[\s\p{P}\p{S}\ue010-\ue013]?$/u
const IN_WORD = /[\p{L}\p{M}\p{N}]/u
const OWN_MARKS = /(?<!\\)[`_[]/

/**
 * Between a sign and a letter, readers take no asterisks for marks: "**Ana:**Yes" would show them, and so would
 * most bold words of Japanese and Chinese, which have no blanks. There the sign stands outside.
 */
function atWords(whole: string, marked: string, at: number, text: string): string {
  const isBehindWord = !PARTS.test(text[at - 1] ?? '')
  const isBeforeWord = !PARTS.test(text[at + whole.length] ?? '')
  const isRead =
    (!isBehindWord || IN_WORD.test(marked[0]!)) && (!isBeforeWord || IN_WORD.test(marked.at(-1)!))
  if (isRead) return whole
  // One mark is enough there.
  if (whole[0] === EMPHASIS && marked.includes(STRONG)) return marked
  const words = marked.replace(EMPHASIS_MARK, '')
  let [start, end] = [0, words.length]
  while (isBehindWord && start < end && !IN_WORD.test(words[start]!)) start++
  while (isBeforeWord && end > start && !IN_WORD.test(words[end - 1]!)) end--
  const [before, inner, after] = [words.slice(0, start), words.slice(start, end), words.slice(end)]
  // Code and links stay whole.
  const cuts = OWN_MARKS.test(before + after) || /(?<!\\)\]\([^()\s]*$/.test(inner)
  return cuts || !inner ? words : before + whole[0] + inner + whole.at(-1) + after
}

/** What is marked twice, or goes on in the next piece, has one pair of marks. */
function outerOnly(markdown: string, start: string, end: string): string {
  if (!markdown.includes(start)) return markdown
  let open = 0
  return markdown
    .replaceAll(end + start, '')
    .replace(start === STRONG ? STRONG_MARK : EMPHASIS_MARK, (mark) =>
      (mark === start ? open++ : --open) === 0 ? mark : '',
    )
}

const ANY_MARK = /[\ue010-\ue013]/
const EMPHASIS_MARK = /[\ue010\ue011]/g
const STRONG_MARK = /[\ue012\ue013]/g

/** Marks around the words; white space at the ends stays outside, or they wouldn't count. */
export function wrapIn(text: string, before: string, after: string): string {
  const words = text.trim()
  if (!words) return text
  const start = text.indexOf(words)
  return text.slice(0, start) + before + words + after + text.slice(start + words.length)
}

/** Its other lines stand below its text, or they would be paragraphs of their own. */
export const listItem = (sign: string, text: string): string =>
  sign + text.replace(/\n+/g, `\n${' '.repeat(sign.length)}`)

export const unixLines = (text: string): string => text.replace(/\r\n?/g, '\n')

/**
 * No blanks at line ends, no more than one empty line in a row, one line break at the end.
 * Without the look behind it, every blank of a long row of them would be a new beginning.
 */
export const tidy = (markdown: string): string =>
  `${unixLines(markdown)
    .replace(/(?<![ \t])[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()}\n`
