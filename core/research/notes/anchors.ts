/*
 * Checks anchors and Notes of unknown shape and rebuilds them from the fields it knows, so extra
 * fields don't get through. One `check` holds the anchor rules for two callers: checkAnchor throws
 * the broken rule as a NoteError, while toNote answers null. A stricter rule therefore also makes
 * toNote drop entries that it accepted before. The last function puts finished Notes in order.
 */
import { hundredths } from '../../base/time'
import { isMapping, type Mapping } from '../../base/yaml'
import { textsOf } from '../../records/files/record-fields'
import { NoteError } from '../../records/model/errors'
import { NOTE_ID } from '../../records/model/ids'
import { CONFIDENCE, SOURCES } from '../../records/model/provenance'
import type { Anchor, Note, ResponseAnchor } from '../../records/model/records'

/** An anchor with nothing but its own fields, or the first rule that the value breaks. */
type Checked = { anchor: Anchor } | { problem: string }

const isTime = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0

/**
 * isInteger is already false for strings, so the Number call converts nothing and only satisfies
 * the type checker.
 */
const isOffset = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

function transcriptAnchor(value: Mapping): Checked {
  const { start, end } = value
  if (!isTime(start) || !isTime(end)) {
    // When both times are bad, the start is the one named.
    const name = isTime(start) ? 'end' : 'start'
    return { problem: `The ${name} time must be a number of seconds from the start.` }
  }
  const anchor = { kind: 'transcript' as const, start: hundredths(start), end: hundredths(end) }
  // Compared after conversion, so the order holds for the values that are kept. Equal times pass.
  return anchor.end < anchor.start
    ? { problem: `A Note can't end (${anchor.end}s) before it starts (${anchor.start}s).` }
    : { anchor }
}

function sourceAnchor({ source, start, end }: Mapping): Checked {
  if (!isText(source)) {
    return { problem: "A source anchor needs its `source`: the Document's src- id." }
  }
  if (!isOffset(start) || !isOffset(end)) {
    return {
      problem:
        'A source anchor needs `start` and `end`: whole-number character offsets into source.md.',
    }
  }
  return end < start
    ? { problem: `A passage can't end (${end}) before it starts (${start}).` }
    : { anchor: { kind: 'source', source, start, end } }
}

function responseAnchor(value: Mapping): Checked {
  const { dataset, respondent, variable, span } = value
  // Checked in this order, so the message names the first missing field. The loop doesn't narrow
  // the types, hence the cast below.
  for (const field of ['dataset', 'respondent', 'variable'])
    if (!isText(value[field])) return { problem: `A response anchor needs its ${field}.` }
  const anchor = { kind: 'response', dataset, respondent, variable } as ResponseAnchor
  if (span === undefined || span === null) return { anchor }
  // A span that isn't a mapping leaves both offsets undefined and so fails the next test with the
  // same message.
  const { start, end } = isMapping(span) ? span : {}
  // Stricter than a Document passage: a span from 3 to 3 is refused here, while sourceAnchor
  // accepts it.
  return isOffset(start) && isOffset(end) && end > start
    ? { anchor: { ...anchor, span: { start, end } } }
    : { problem: 'A response span needs whole-number character offsets with start before end.' }
}

function check(value: unknown): Checked {
  if (!isMapping(value)) {
    return {
      problem:
        'A Note needs an anchor: a transcript time range, a Document passage or a survey response.',
    }
  }
  switch (value.kind) {
    case 'transcript':
      return transcriptAnchor(value)
    case 'source':
      return sourceAnchor(value)
    case 'response':
      return responseAnchor(value)
    default: {
      const kind = JSON.stringify(value.kind)
      return { problem: `Unknown anchor kind ${kind}: use transcript, source or response.` }
    }
  }
}

/**
 * Callers should keep the returned anchor, not the value they passed in, which may hold other
 * fields.
 */
export function checkAnchor(value: unknown): Anchor {
  const checked = check(value)
  if ('problem' in checked) throw new NoteError(checked.problem)
  return checked.anchor
}

/**
 * A Set keeps the first of each duplicate in its place: b, a, b becomes b, a.
 */
const distinct = (list: unknown): string[] => [...new Set(textsOf(list))]

/** Null for an entry without a Note's id or with an anchor that breaks a rule. */
export function toNote(entry: unknown): Note | null {
  if (!isMapping(entry) || typeof entry.id !== 'string' || !NOTE_ID.test(entry.id)) return null
  const checked = check(entry.anchor)
  if ('problem' in checked) return null
  // Anything but a string reads as empty; a number is not converted.
  const text = (key: string) => (typeof entry[key] === 'string' ? entry[key] : '')
  const note: Note = {
    id: entry.id,
    anchor: checked.anchor,
    speaker: text('speaker').trim() ? text('speaker') : null,
    text: text('text'),
    quote: text('quote'),
    tags: distinct(entry.tags),
    questions: distinct(entry.questions),
  }
  // Optional fields are set only when they hold more than white space, so an absent key, not an
  // empty string, means that there is none.
  if (text('passage').trim()) note.passage = text('passage')
  // An unknown value is left out without rejecting the Note; the same goes for the confidence.
  const source = SOURCES.find((each) => each === entry.source)
  if (source) note.source = source
  for (const key of ['author', 'skill', 'rationale'] as const)
    if (text(key).trim()) note[key] = text(key)
  const confidence = CONFIDENCE.find((each) => each === entry.confidence)
  if (confidence) note.confidence = confidence
  return note
}

/** In the order of the recording or the text; survey responses come last as they stand. */
export function byTime(notes: readonly Note[]): Note[] {
  // MAX_VALUE and not Infinity, because Infinity minus Infinity is NaN. Two responses differ by 0,
  // and the stable sort leaves them in their order.
  const start = ({ anchor }: Note) => (anchor.kind === 'response' ? Number.MAX_VALUE : anchor.start)
  // Sorts a copy, so the caller's list stays as it was.
  return [...notes].sort((a, b) => start(a) - start(b))
}
