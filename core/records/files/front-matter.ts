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

const block = (yaml: string) => `---\n${yaml}${yaml.endsWith('\n') ? '' : '\n'}---\n`

/** Front matter and whatever follows it, which stays byte for byte. */
export const joinFront = (document: YamlDocument, rest: string): string =>
  block(printYaml(document)) + rest

/** A record file; an empty body ends it at the closing `---`. */
export function withFront(document: YamlDocument, body: string): string {
  const text = body.replace(/^[\r\n]+/, '').trimEnd()
  return joinFront(document, text && `\n${text}\n`)
}
