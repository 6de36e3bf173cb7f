import { isMapping, type Mapping, readYaml } from '../base/yaml'
import type { Transcript, TranscriptSegment } from './model/transcript'

/**
 * A transcript has thousands of lines, and the YAML library needs most of a
 * second for them. Files in the form this app writes are therefore read and
 * written here, line by line; any other form goes through the library.
 */

const SEGMENT_KEYS = ['start', 'end', 'speaker', 'text'] as const

/** Words and numbers that some YAML reader takes for something else than text. */
const NOT_TEXT = /^(?:y|n|yes|no|on|off|true|false|null|\d[\w.:+-]*)$/i
const PLAIN = /^[\p{L}\p{N}](?:[^\p{Cc}\p{Cs}\u2028\u2029\ufeff]*[^\p{Cc}\p{Cs}\s:])?$/u

/** Whether a text can stand without quotes, whoever reads the file. */
const isPlain = (text: string): boolean =>
  PLAIN.test(text) && !/:\s|\s#/.test(text) && !NOT_TEXT.test(text)

const scalar = (value: unknown): string =>
  typeof value === 'string' && isPlain(value) ? value : JSON.stringify(value ?? null)

export function printTranscript({ segments, ...head }: Transcript): string {
  const lines: string[] = []
  for (const [key, value] of Object.entries(head))
    if (value !== undefined) lines.push(`${key}: ${scalar(value)}`)
  lines.push(segments.length > 0 ? 'segments:' : 'segments: []')
  for (const segment of segments)
    SEGMENT_KEYS.forEach((key, index) => {
      lines.push(`${index === 0 ? '  - ' : '    '}${key}: ${scalar(segment[key])}`)
    })
  return `${lines.join('\n')}\n`
}

/** The file's data, or undefined when it isn't valid YAML. */
export const readTranscriptYaml = (text: string): unknown => readOwnForm(text) ?? readYaml(text)

/** Null when anything in the text isn't as `printTranscript` writes it. */
function readOwnForm(text: string): Mapping | null {
  const data: Mapping = {}
  const lines = text.split('\n')
  let at = 0
  for (; at < lines.length && lines[at] !== 'segments:'; at++) {
    const line = lines[at]!
    if (line.startsWith('#') || line === '') continue
    const [, key, written] = /^([a-zA-Z]+): (\S.*)$/.exec(line) ?? []
    const value = written && readScalar(written)
    if (!key || !value || key in data) return null
    data[key] = value.is
  }
  const segments: Partial<TranscriptSegment>[] = []
  if (at === lines.length || 'segments' in data) return null
  while (lines.at(-1) === '') lines.pop()
  for (at++; at < lines.length; at += SEGMENT_KEYS.length) {
    const segment: Mapping = {}
    for (const [index, key] of SEGMENT_KEYS.entries()) {
      const start = `${index === 0 ? '  - ' : '    '}${key}: `
      const line = lines[at + index]
      const value = line?.startsWith(start) && readScalar(line.slice(start.length))
      if (!value) return null
      segment[key] = value.is
    }
    segments.push(segment)
  }
  return segments.length > 0 ? { ...data, segments } : null
}

/** Null when only the whole file can tell what the text means. */
function readScalar(written: string): { is: unknown } | null {
  if (/^(?:0|[1-9]\d*)(?:\.\d+)?$/.test(written)) return { is: Number(written) }
  if (written === 'null') return { is: null }
  if (isPlain(written)) return { is: written }
  if (written.startsWith('"'))
    try {
      return { is: JSON.parse(written) }
    } catch {
      // Quoted as YAML allows and JSON doesn't.
    }
  const alone = readYaml(`value: ${written}`)
  return isMapping(alone) ? { is: alone.value } : null
}
