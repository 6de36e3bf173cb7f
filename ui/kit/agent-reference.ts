import { clock } from '../../core/base/time'

/*
 * A pointer to what is on the screen, as one line for the agent's input:
 * `[ref study=… session=S03 time=12:04-12:31 file=… quote="…"] `. The researcher
 * types the question after it.
 */

/** The most that is quoted; the agent finds the rest by its place. */
const MAX_QUOTE = 160

/** Finds complete references in a text. */
export const REFERENCE_PATTERN = /\[ref(?: [a-z]+=(?:"(?:[^"\\]|\\.)*"|[^\s"\]]+))+\]/gs

/** What every reference ends with: its last value is always in quotes. */
export const REFERENCE_END = '"]'

type Field = [key: string, value: string | undefined]

const encode = (value: string, quoted: boolean): string =>
  !quoted && value !== '' && !/[\s"\]\\]/.test(value)
    ? value
    : `"${value.replace(/["\\]/g, '\\$&')}"`

/** One line, cut between words where that doesn't lose half of it. */
function shorten(text: string): string {
  const line = text.replace(/\s+/g, ' ').trim()
  if (line.length <= MAX_QUOTE) return line
  const start = line.slice(0, MAX_QUOTE)
  const space = start.lastIndexOf(' ')
  return `${(space > MAX_QUOTE / 2 ? start.slice(0, space) : start).trimEnd()}…`
}

function reference(fields: readonly Field[]): string {
  const given = fields.flatMap(([key, value]) => (value === undefined ? [] : [{ key, value }]))
  const written = given.map(
    ({ key, value }, at) => `${key}=${encode(value, at === given.length - 1)}`,
  )
  return `[ref ${written.join(' ')}] `
}

const listed = (ids: readonly string[]): string | undefined => ids.join() || undefined

const noteField = (notes: readonly string[]): Field => [
  notes.length === 1 ? 'note' : 'notes',
  listed(notes),
]

interface Quoted {
  /** The Study's id, or its folder. */
  study: string
  /** Ids of the Notes concerned. */
  notes: readonly string[]
  /** The Workspace file that it points into. */
  file: string
  quote: string
}

/** Words or a Note of a Document; `start` and `end` are character offsets in its text. */
export const passageReference = (
  r: Quoted & { source: string; start: number; end: number },
): string =>
  reference([
    ['study', r.study],
    ['source', r.source],
    noteField(r.notes),
    ['chars', `${r.start}-${r.end}`],
    ['file', r.file],
    ['quote', shorten(r.quote)],
  ])

/** A stretch or a Note of a Session's transcript; `start` and `end` are seconds. */
export const selectionReference = (
  r: Quoted & { session: string; start: number; end: number },
): string =>
  reference([
    ['study', r.study],
    ['session', r.session],
    noteField(r.notes),
    ['time', r.end > r.start ? `${clock(r.start)}-${clock(r.end)}` : clock(r.start)],
    ['file', r.file],
    ['quote', shorten(r.quote)],
  ])

interface AnalysisPointer {
  study: string
  analysis: string
  file: string
  /** The lines selected in the script, counted from 1. */
  selection?: { from: number; to: number; code: string } | null
  /** Where the R console's text was saved. */
  console?: string
  /** Ids of the Quant Results. */
  outputs: readonly string[]
}

const lineRange = (from: number, to: number) => (from === to ? `${from}` : `${from}-${to}`)

export const analysisReference = (r: AnalysisPointer): string =>
  reference([
    ['study', r.study],
    ['analysis', r.analysis],
    ['file', r.file],
    ['lines', r.selection ? lineRange(r.selection.from, r.selection.to) : undefined],
    ['console', r.console],
    ['outputs', listed(r.outputs)],
    ['code', r.selection ? shorten(r.selection.code) : undefined],
  ])
