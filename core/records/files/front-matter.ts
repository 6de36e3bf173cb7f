import { lineBreakOf, linesFor } from '../../base/text'
import {
  asMapping,
  type Mapping,
  openYaml,
  printYaml,
  readYaml,
  topMap,
  type YamlDocument,
} from '../../base/yaml'
import type { StudyError } from '../model/errors'

/** A Markdown file that may open with YAML between two `---` lines. */
export interface FrontSplit {
  /** The YAML, or null when the text has none. */
  front: string | null
  body: string
  /** Where the body starts in the text. */
  offset: number
  /** The body's first line, from 1. */
  line: number
}

const MARKER = /^---[ \t]*\r?$/
/** Editors on Windows put a mark in front of a text. */
const FIRST_MARKER = /^\ufeff?---[ \t]*\r?$/

export function splitSummary(text: string): FrontSplit {
  const whole = { front: null, body: text, offset: 0, line: 1 }
  const first = text.indexOf('\n')
  if (first < 0 || !FIRST_MARKER.test(text.slice(0, first))) return whole
  const start = first + 1
  for (let at = start, line = 2; at < text.length; line++) {
    const found = text.indexOf('\n', at)
    const end = found < 0 ? text.length : found
    if (text.startsWith('---', at) && MARKER.test(text.slice(at, end))) {
      if (at === start) return whole // two markers in a row: a rule, not front matter
      const offset = Math.min(end + 1, text.length)
      const front = text.slice(start, at).replace(/\r?\n$/, '')
      return { front, body: text.slice(offset), offset, line: line + 1 }
    }
    at = end + 1
  }
  return whole
}

/** Never fails: what is missing, broken or no mapping reads as empty. */
export const frontMap = (front: string | null): Mapping =>
  (front !== null && asMapping(readYaml(front))) || {}

/**
 * The front matter to change in place. What doesn't parse is left alone:
 * writing it anew would lose what the researcher wrote there.
 */
export function openFront(
  front: string | null,
  file: string,
  Failure: new (message: string) => StudyError,
): YamlDocument {
  const document = openYaml(front ?? '')
  if (!document || !topMap(document)) {
    throw new Failure(
      `The front matter of ${file} doesn't parse. Fix it first (quillmoor validate).`,
    )
  }
  return document
}

/**
 * The text with its front matter as the document has it by now, and with
 * another `rest` behind it. Null and undefined leave theirs as they are, and
 * new lines end like those of the text.
 */
export function joinFront(text: string, document: YamlDocument | null, rest?: string): string {
  const { front, body, offset } = splitSummary(text)
  const lineBreak = lineBreakOf(text)
  const withBreaks = (lines: string) => linesFor(text, lines)
  const after = rest === undefined ? body : withBreaks(rest)
  const yaml = document ? printYaml(document).replace(/\r?\n$/, '') : front
  if (front === null) {
    if (!yaml) return rest === undefined ? body : after.replace(/^(?:\r?\n)+/, '')
    const mark = text.startsWith('\ufeff') ? '\ufeff' : ''
    const block = mark + withBreaks(`---\n${yaml}\n---\n`)
    if (rest !== undefined) return block + after
    const bare = body.replace(/^\ufeff?(?:[ \t]*\r?\n)*/, '')
    return block + (bare && lineBreak) + bare
  }
  const start = text.indexOf('\n') + 1
  // A single line didn't tell how the others end.
  const changed = front.includes('\n') ? yaml : withBreaks(yaml ?? '')
  const head = text.slice(0, start) + changed + text.slice(start + front.length, offset)
  return head + (after && !head.endsWith('\n') ? lineBreak : '') + after
}

/** A record's body as it stands below its front matter; an empty one ends the file there. */
export function laidOut(body: string): string {
  const text = body.replace(/^[\r\n]+/, '').trimEnd()
  return text && `\n${text}\n`
}
