import { withPlainDigits } from './clock-time'

/** Nobody sees them: they tell the direction of a text, or where a line may break. */
const UNSEEN = /[\u061c\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]+/g
/** Where who speaks, and when, may stand. What is said keeps its signs. */
const HEAD = /^(?:(?![:：]\s).){0,100}/su
const ANY_TIME = /(?<!\p{Nd})\p{Nd}{1,2}(?::\p{Nd}{2}){1,2}(?!\p{Nd})/gu

/** Stand for colons that are said, in a file that tells by other signs who speaks. */
const SAID_COLONS: Record<string, string> = { ':': '\ue000', '：': '\ue001' }

export const withSaidColons = (line: string): string =>
  line.replace(/:(?=\s|$)|：/g, (colon) => SAID_COLONS[colon]!)

interface PlainSigns {
  lines: string[]
  /** Gives times that are said their own digits back. */
  asWritten(text: string): string
}

/** Trimmed lines with names, times and blanks in the signs that all forms know. */
export function withPlainSigns(written: readonly string[]): PlainSigns {
  const times = new Map<string, string>()
  const lines = written.map((line) => {
    const [head = ''] = HEAD.exec(line) ?? []
    return `${head.replace(UNSEEN, '')}${line.slice(head.length)}`
      .replace(ANY_TIME, (time) => {
        const plain = withPlainDigits(time)
        if (plain === time || !times.has(plain)) times.set(plain, time)
        return plain
      })
      .replace(/[^\S\t]+/g, ' ')
      .trim()
  })
  const asWritten = (text: string) => {
    const said = text.replaceAll(SAID_COLONS[':']!, ':').replaceAll(SAID_COLONS['：']!, '：')
    return times.size > 0 ? said.replace(ANY_TIME, (time) => times.get(time) ?? time) : said
  }
  return { lines, asWritten }
}

/** What stands in a table's cell, in which all is a name or a time. */
export const withoutUnseen = (cell: string): string => cell.replace(UNSEEN, '')
