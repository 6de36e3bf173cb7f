import { messageOf } from '../base/errors'
import { asMapping, type Mapping } from '../base/mapping'
import { dirname } from '../base/text'
import { SOURCE_FILE, SOURCE_TEXT } from '../documents/model/source'
import type { FileCheck, Validator } from '../kernel/model/module'
import { codesFor, readDimensions } from '../research/codebook/codebook-file'
import { readMappingFile } from '../research/files/parsed-text'
import { textOf, textsOf } from '../research/files/record-fields'
import { CONFIDENCE, SOURCES } from '../research/model/constants'
import { dimensionProblems } from '../research/model/general-tag-rules'
import { NOTE_ID, NOTE_ID_HELP } from '../research/model/ids'
import { Passages } from '../research/model/passages'
import { NOTES_PATH, pathForm, studyOfPath } from '../research/model/paths'
import type { Anchor, Dimension, SourceAnchor, TranscriptAnchor } from '../research/model/records'
import { checkAnchor } from '../research/notes/anchors'
import { noteElsewhere } from './note-homes'
import { Place } from './place'
import { asJson, type Checked, checkChoice } from './record'
import { AFTER_THE_END, recordingLength } from './transcript'

const SESSION_FOLDER = pathForm('studies/*/sessions/*')
const DOCUMENT_FOLDER = pathForm('studies/*/sources/*')

/** What a Note's folder and Study allow it to say. */
interface Surroundings {
  /** What the folder holds; null for a Dataset's or any other. */
  on: 'Session' | 'Document' | null
  /** Of the Session's recording, in seconds. */
  length: number | null
  /** The Document's id. */
  document: unknown
  /** The Document's text. */
  passages(): Promise<Passages>
  codes: ReadonlySet<unknown>
  dimensions: readonly Dimension[]
}

/** A Note and what it is called in messages. */
interface CheckedNote extends Checked {
  called: string
  index: number
  list: Place
}

export const notesFile: Validator = {
  id: 'research.notes',
  matches: (path) => NOTES_PATH.test(path),
  async check(file) {
    const yaml = file.yaml()
    if (yaml?.value == null) return // broken, which is told, or empty
    const notes = asMapping(yaml.value)?.notes
    if (!Array.isArray(notes)) {
      file.error('A notes file must have a `notes:` list.', {
        line: 1,
        fix: 'Write `notes:` followed by one `- id: note-…` entry per Note.',
      })
      return
    }
    const surroundings = await surroundingsOf(file)
    const list = new Place(file, yaml.lineOf, ['notes'])
    const seen = new Set<string>()
    for (const [index, entry] of notes.entries()) {
      const record = asMapping(entry)
      if (!record) {
        list.error(
          index,
          `Entry ${index + 1} must be a mapping with id, anchor and text.`,
          'Write it as `- id: note-…` with `anchor:`, `text:` and `tags:` indented below.',
        )
        continue
      }
      const called = typeof record.id === 'string' && record.id ? record.id : `Note ${index + 1}`
      const note = { record, place: list.at(index), called, index, list }
      await checkId(file, note, seen)
      await checkNoteAnchor(note, surroundings)
      checkTexts(note)
      checkTags(note, surroundings)
      checkProvenance(note)
    }
  },
}

async function surroundingsOf({ ws, path }: FileCheck): Promise<Surroundings> {
  const folder = dirname(path)
  const study = studyOfPath(path)
  const on = SESSION_FOLDER.test(folder)
    ? 'Session'
    : DOCUMENT_FOLDER.test(folder)
      ? 'Document'
      : null
  let passages: Promise<Passages> | undefined
  return {
    on,
    length: on === 'Session' ? await recordingLength(ws, folder) : null,
    document: on === 'Document' ? (await readMappingFile(ws, `${folder}/${SOURCE_FILE}`)).id : null,
    passages() {
      passages ??= ws
        .readFile(`${folder}/${SOURCE_TEXT}`)
        .catch(() => '')
        .then((text) => new Passages(text))
      return passages
    },
    codes: new Set((await codesFor(ws, study)).map(({ id }) => id)),
    dimensions: await readDimensions(ws),
  }
}

async function checkId(
  { ws, path }: FileCheck,
  { record: { id }, place, called }: CheckedNote,
  seen: Set<string>,
): Promise<void> {
  if (typeof id !== 'string' || !NOTE_ID.test(id)) {
    place.error(
      'id',
      `${called}: id must be ${NOTE_ID_HELP}.`,
      'Never change an existing id; give a new Note a new random id.',
    )
    return
  }
  const other = seen.has(id) ? null : await noteElsewhere(ws, id, path)
  if (seen.has(id))
    place.error(
      'id',
      `Note id ${id} appears twice in this file.`,
      `Give the second one a new id: ${NOTE_ID_HELP}.`,
    )
  else if (other)
    place.error(
      'id',
      `Note id ${id} is already used in ${other}.`,
      `Note ids are unique across the Workspace; use a new one: ${NOTE_ID_HELP}.`,
    )
  seen.add(id)
}

async function checkNoteAnchor(note: CheckedNote, surroundings: Surroundings): Promise<void> {
  const { record, place, called } = note
  const { on } = surroundings
  let anchor: Anchor
  try {
    anchor = checkAnchor(record.anchor)
  } catch (problem) {
    place.error(
      'anchor',
      `${called}: ${messageOf(problem)}`,
      on === 'Document'
        ? 'Write e.g. `anchor: { kind: source, source: src-…, start: 120, end: 184 }` with offsets into source.md, and the passage in `quote`.'
        : 'Write e.g. `anchor: { kind: transcript, start: 754.2, end: 781.9 }` with times from the transcript.',
    )
    return
  }
  if (anchor.kind === 'transcript') checkTimes(note, anchor, surroundings)
  else if (anchor.kind === 'source') await checkPassage(note, anchor, surroundings)
  else if (on)
    place.error(
      'anchor',
      `${called}: a response anchor belongs in its Dataset's folder, not a ${on}'s.`,
      'Move it to studies/<study>/surveys/<dataset>/notes.yaml.',
    )
}

function checkTimes(
  { place, called }: CheckedNote,
  { end }: TranscriptAnchor,
  { on, length }: Surroundings,
): void {
  if (on !== 'Session')
    place.error(
      'anchor',
      `${called}: a transcript anchor belongs in a Session's notes.yaml.`,
      'Move it to the Session folder it quotes.',
    )
  if (length !== null && end > length + AFTER_THE_END)
    place.error(
      'anchor',
      `${called} ends at ${end}s, after the recording ends (${length}s).`,
      'Anchor times are seconds from the start of the recording; take them from the transcript segments.',
    )
}

async function checkPassage(
  { record, place, called }: CheckedNote,
  anchor: SourceAnchor,
  { on, document, passages }: Surroundings,
): Promise<void> {
  if (on !== 'Document') {
    place.error(
      'anchor',
      `${called}: a source anchor belongs in its Document's notes.yaml.`,
      'Move it to studies/<study>/sources/<source>/notes.yaml.',
    )
    return
  }
  if (typeof document === 'string' && anchor.source !== document)
    place.error(
      ['anchor', 'source'],
      `${called}: the anchor names Document ${anchor.source}, but this is ${document}.`,
      `Set \`source: ${document}\`, the id in this folder's source.yaml.`,
    )
  const quote = textOf(record.quote)
  if ((await passages()).place(anchor, quote ?? '')) return
  place.error(
    quote ? 'quote' : 'anchor',
    quote
      ? `${called}: its quote is no longer in source.md, so its passage can't be found.`
      : `${called}: its passage (${anchor.start}–${anchor.end}) is past the end of source.md.`,
    'Quote the passage exactly as source.md now reads, or delete the Note.',
  )
}

const isTextOrNone = (value: unknown): boolean => value == null || typeof value === 'string'

function checkTexts({ record, place, called, index, list }: CheckedNote): void {
  const { text, quote, speaker } = record
  if (!isTextOrNone(text)) place.error('text', `${called}: text must be the note itself, as text.`)
  if (!isTextOrNone(quote))
    place.error(
      'quote',
      `${called}: quote must be the quoted text.`,
      'Quote the transcript exactly; do not paraphrase.',
    )
  if (!textOf(text) && !textOf(quote))
    list.error(
      index,
      `${called} is empty: it needs text, a quote or both.`,
      'Write what the moment shows in `text`, and the exact words said in `quote`.',
    )
  if (!isTextOrNone(speaker))
    place.error('speaker', `${called}: speaker must be a label like P03, or null.`)
}

function checkTags({ record, place, called }: CheckedNote, { codes, dimensions }: Surroundings) {
  const { tags } = record
  const problems = dimensionProblems(dimensions, 'notes', textsOf(tags))
  for (const problem of problems)
    place.error(
      'tags',
      `${called}: ${problem}.`,
      'Keep one value per `select: one` dimension, and only general tags that apply to Notes (`quillmoor codes`).',
    )
  if (tags == null) return
  if (!Array.isArray(tags)) {
    place.error('tags', `${called}: tags must be a list, e.g. [code-…].`)
    return
  }
  // A general tag that isn't for Notes is told above, once.
  const told = problems.length > 0 ? valuesFor(dimensions) : []
  for (const [index, tag] of tags.entries())
    if (!codes.has(tag) && !told.includes(tag))
      place.error(
        ['tags', index],
        `${called}: ${asJson(tag)} is not a code this Study can use.`,
        'Use a code id from `quillmoor codes`, or ask the researcher to add the code.',
      )
}

const valuesFor = (dimensions: readonly Dimension[]): unknown[] =>
  dimensions
    .filter(({ appliesTo }) => !appliesTo.includes('notes'))
    .flatMap(({ values }) => values.map(({ id }) => id))

function checkProvenance(note: CheckedNote): void {
  const { record, place, called } = note
  checkChoice(note, 'source', SOURCES, `${called}: source must be one of ${SOURCES.join(', ')}.`)
  checkChoice(
    note,
    'confidence',
    CONFIDENCE,
    `${called}: confidence must be one of ${CONFIDENCE.join(', ')}.`,
  )
  for (const key of ['author', 'skill', 'rationale'] as Extract<keyof Mapping, string>[])
    if (record[key] !== undefined && typeof record[key] !== 'string')
      place.error(key, `${called}: ${key} must be text.`)
}
