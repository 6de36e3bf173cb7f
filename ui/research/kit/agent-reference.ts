import { clock } from '../../../core/base/time'
import { normalise } from '../../../core/research/model/passages'

/**
 * A pointer to something on the screen, as text for the agent's input line:
 * `[ref study=… session=S03 time=12:04 file=… quote="…"] `. It holds no line
 * break, and the researcher types the question after it.
 */

/** One complete reference, without the blank after it. */
export const REFERENCE_PATTERN = /\[ref(?: [a-z]+=(?:"(?:[^"\\]|\\.)*"|[^\s"\]]+))+\]/g

/** Every reference made here ends so: its last value is always quoted. */
export const REFERENCE_END = '"]'

/** Quotes are cut after this many characters: the agent reads the rest in the file. */
export const MAX_QUOTE = 160

interface Place {
  /** The Study's id, or its folder. */
  study: string
  /** Ids of the Notes that it is about. */
  notes: readonly string[]
  start: number
  end: number
  /** Workspace path of the file that it points into. */
  file: string
  quote: string
}

/** Words or a Note of a Document; `start` and `end` are offsets in its `source.md`. */
export const passageReference = (place: Place & { source: string }): string =>
  reference([
    ['study', place.study],
    ['source', place.source],
    noteField(place.notes),
    ['chars', `${place.start}-${place.end}`],
    ['file', place.file],
    ['quote', shorten(place.quote)],
  ])

/** A stretch or a Note of a Session's transcript; `start` and `end` are seconds. */
export const selectionReference = (place: Place & { session: string }): string =>
  reference([
    ['study', place.study],
    ['session', place.session],
    noteField(place.notes),
    ['time', clock(place.start) + (place.end > place.start ? `-${clock(place.end)}` : '')],
    ['file', place.file],
    ['quote', shorten(place.quote)],
  ])

interface AnalysisPlace {
  study: string
  /** Its folder. */
  analysis: string
  /** Its script. */
  file: string
  /** Lines of the script, counted from 1. */
  selection?: { from: number; to: number; code: string } | undefined
  /** The file that holds what the R console said. */
  console?: string | undefined
  /** Ids of its Quant Results. */
  outputs: readonly string[]
}

export const analysisReference = ({ selection, ...place }: AnalysisPlace): string =>
  reference([
    ['study', place.study],
    ['analysis', place.analysis],
    ['file', place.file],
    ['lines', selection && [...new Set([selection.from, selection.to])].join('-')],
    ['console', place.console],
    ['outputs', place.outputs.join(',') || undefined],
    ['code', selection && shorten(selection.code)],
  ])

/** Left out when it has no text. */
type Field = [key: string, text: string | undefined]

const noteField = (notes: readonly string[]): Field => [
  notes.length === 1 ? 'note' : 'notes',
  notes.join(',') || undefined,
]

function reference(fields: Field[]): string {
  const given = fields.filter((field): field is [string, string] => field[1] !== undefined)
  const texts = given.map(([key, text], at) => `${key}=${value(text, at === given.length - 1)}`)
  return `[ref ${texts.join(' ')}] `
}

/** Bare when a reader can tell where it ends, else in double quotes. */
export const value = (text: string, quoted = false): string =>
  quoted || !/^[^\s"\]\\]+$/.test(text) ? `"${text.replace(/["\\]/g, '\\$&')}"` : text

/** One line of at most `MAX_QUOTE` characters, cut between words where that loses little. */
export function shorten(text: string): string {
  const line = normalise(text)
  if (line.length <= MAX_QUOTE) return line
  const kept = line.slice(0, MAX_QUOTE)
  const space = kept.lastIndexOf(' ')
  return `${kept.slice(0, space > MAX_QUOTE / 2 ? space : MAX_QUOTE).trimEnd()}…`
}
