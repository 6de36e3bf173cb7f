import type { Transcript } from '../model/transcript'

const SEGMENT_KEYS = ['start', 'end', 'speaker', 'text'] as const

/** Words and numbers that some YAML reader takes for something else than text. */
const NOT_TEXT = /^(?:y|n|yes|no|on|off|true|false|null|\d[\w.:+-]*)$/i
const PLAIN = /^[\p{L}\p{N}](?:[^\p{Cc}\p{Cs}\u2028\u2029\ufeff]*[^\p{Cc}\p{Cs}\s:])?$/u

/** Whether a text can stand without quotes, whoever reads the file. */
const isPlain = (text: string): boolean =>
  PLAIN.test(text) && !/:\s|\s#/.test(text) && !NOT_TEXT.test(text)

/** JSON lets these stand; readers of older YAML break lines at them, or refuse the whole file. */
const BARE_IN_JSON = /[\x7f-\x9f\u2028\u2029\ufeff]/g

const quoted = (value: unknown): string =>
  JSON.stringify(value ?? null).replace(
    BARE_IN_JSON,
    (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

const scalar = (value: unknown): string =>
  typeof value === 'string' && isPlain(value) ? value : quoted(value)

/**
 * A transcript has thousands of lines, for which the YAML library would hold up
 * the window. Every text stays on one line, however long it is.
 */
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
