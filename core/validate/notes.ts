/*
 * Tells what is wrong with the Notes in a notes.yaml: their ids, anchors, texts, tags and
 * provenance. The check first reads what the Notes share, which is the ground for their anchors
 * and the codes and dimensions they may use. Then it takes the entries one after another and hands
 * each mapping to the helpers as a `NamedNote`, which carries the record, its place in the file
 * and the name that messages use. The helpers report through that place and return nothing, so one
 * Note can raise several issues. Ids met so far are kept in a set that lives as long as one run of
 * the check.
 */
import { asMapping, type Mapping } from '../base/mapping'
import type { FileCheck, Validator } from '../kernel/model/module'
import { textOf, textsOf } from '../records/files/record-fields'
import { dimensionProblems } from '../records/model/general-tag-rules'
import { NOTE_ID, NOTE_ID_HELP } from '../records/model/ids'
import { NOTES_PATH, studyOfPath } from '../records/model/paths'
import { CONFIDENCE, SOURCES } from '../records/model/provenance'
import type { Dimension } from '../records/model/records'
import {
  codesFor,
  knowsCodes,
  readCodebookFiles,
  readDimensions,
} from '../research/codebook/codebook-file'
import { codesSeenFrom } from '../research/codebook/codes-of-moved-notes'
import { CheckedPlace } from './checked-place'
import { checkNoteAnchor, groundOf, type NamedNote } from './note-anchor'
import { noteElsewhere } from './note-homes'
import { asJson, checkChoice } from './record'

/** What Notes of a Study may be tagged with. */
interface TagRules {
  /** Null while the Codebook can't be read. */
  codes: ReadonlySet<unknown> | null
  /** The name of another Study's own code; undefined for anything else. */
  nameElsewhere(tag: unknown): Promise<string | undefined>
  dimensions: readonly Dimension[]
}

export const notesFile: Validator = {
  id: 'research.notes',
  matches: (path) => NOTES_PATH.test(path),
  async check(file) {
    const yaml = file.yaml()
    if (yaml?.value == null) return // broken, which is told, or empty
    // A top level that is no mapping ends in the same error as a missing key, and so does `notes:`
    // with nothing after it.
    const notes = asMapping(yaml.value)?.notes
    if (!Array.isArray(notes)) {
      file.error('A notes file must have a `notes:` list.', {
        line: 1,
        fix: 'Write `notes:` followed by one `- id: note-…` entry per Note.',
      })
      return
    }
    const ground = await groundOf(file)
    const study = studyOfPath(file.path)
    // An unreadable Codebook must give null here, not an empty set: `checkTags` lets tags pass on
    // null, but would refuse them as unknown on an empty set.
    const rules = {
      codes: (await knowsCodes(file.ws, study))
        ? new Set((await codesFor(file.ws, study)).map(({ id }) => id))
        : null,
      dimensions: await readDimensions(file.ws),
      // A function, not a value, so that the Codebook files are read for it only once a tag turns
      // up that this Study doesn't know. A foreign code without a text as its name counts as
      // unknown.
      nameElsewhere: async (tag: unknown) => {
        const { foreign } = codesSeenFrom(await readCodebookFiles(file.ws), file.path)
        const name = foreign.get(tag)?.name
        return typeof name === 'string' ? name : undefined
      },
    }
    const list = new CheckedPlace(file, yaml.lineOf, ['notes'])
    const seen = new Set<string>()
    // The index from 0 gives the place in the YAML; messages count from 1, so the entry at index 1
    // is “Note 2”.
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
      // A malformed id such as `note-1` still serves as the name, since it can be found in the
      // file. Only an id that is empty, missing or no text gives way to the number.
      const called = typeof record.id === 'string' && record.id ? record.id : `Note ${index + 1}`
      const note = { record, place: list.at(index), called }
      // Must be awaited before the next entry starts. The id goes into `seen` after a lookup in
      // other files, so if entries ran side by side, two equal ids could both find the set without
      // them.
      await checkId(file, note, seen)
      await checkNoteAnchor(note, ground)
      checkTexts(note)
      await checkTags(note, rules)
      checkProvenance(note)
    }
  },
}

/**
 * Tells at most one problem per id: its form first, then a repeat in this file, then a use in
 * another file.
 */
async function checkId(
  { ws, path }: FileCheck,
  { record: { id }, place, called }: NamedNote,
  seen: Set<string>,
): Promise<void> {
  // Leaves before the id is added to `seen`, so two entries with `note-1` are each told about the
  // form and not about each other.
  if (typeof id !== 'string' || !NOTE_ID.test(id)) {
    place.error(
      'id',
      `${called}: id must be ${NOTE_ID_HELP}.`,
      'Never change an existing id; give a new Note a new random id.',
    )
    return
  }
  // A repeat skips the search through other files. If an id is used elsewhere and stands here
  // twice, the first entry is told of the other file and the second of the repeat.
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
  // Added even when the id is taken elsewhere, so that a later copy in this file is told as a
  // repeat.
  seen.add(id)
}

/**
 * An absent key and an explicit null both pass. Whether a Note says enough is asked apart from
 * this, in `checkTexts`.
 */
const isTextOrNone = (value: unknown): boolean => value == null || typeof value === 'string'

function checkTexts({ record, place, called }: NamedNote): void {
  const { text, quote, passage, speaker } = record
  if (!isTextOrNone(text)) place.error('text', `${called}: text must be the note itself, as text.`)
  if (!isTextOrNone(quote))
    place.error(
      'quote',
      `${called}: quote must be the quoted text.`,
      'Quote the transcript exactly; do not paraphrase.',
    )
  if (!isTextOrNone(passage))
    place.error('passage', `${called}: passage must be what its paragraph says, as text.`)
  // Comes on top of the type errors: `text: [a]` with `quote: 3` gives one for each key and this
  // one, too. It is told at the Note itself, because neither key need be there.
  if (!textOf(text) && !textOf(quote))
    place.error(
      [],
      `${called} is empty: it needs text, a quote or both.`,
      'Write what the moment shows in `text`, and the exact words said in `quote`.',
    )
  if (!isTextOrNone(speaker))
    place.error('speaker', `${called}: speaker must be a label like P03, or null.`)
}

/**
 * Looks at the tags twice: together against the rules of the dimensions, then one by one against
 * the codes. The first part doesn't need `codes`, so it also runs while that is null.
 */
async function checkTags(
  { record, place, called }: NamedNote,
  { codes, dimensions, nameElsewhere }: TagRules,
): Promise<void> {
  const { tags } = record
  const problems = dimensionProblems(dimensions, 'notes', textsOf(tags))
  // One issue for each broken rule, at the list and not at a tag: code-good and code-bad together
  // give a single “Mood takes one value”.
  for (const problem of problems)
    place.error(
      'tags',
      `${called}: ${problem}.`,
      'Keep one value per `select: one` dimension, and only general tags that apply to Notes (`quillmoor codes`).',
    )
  // A Note without tags is fine; `tags: code-price` isn't, as it is a text and not a list.
  if (tags == null) return
  if (!Array.isArray(tags)) {
    place.error('tags', `${called}: tags must be a list, e.g. [code-…].`)
    return
  }
  // A general tag that isn't for Notes is told above, once.
  const told = problems.length > 0 ? valuesFor(dimensions) : []
  for (const [index, tag] of tags.entries()) {
    // Passes a tag if there is nothing to check it against, if this Study knows it, or if the
    // dimension rules told of it already. So code-gain, a value for Findings, raises one issue and
    // not two.
    if (!codes || codes.has(tag) || told.includes(tag)) continue
    // A name means the tag is another Study's code and gets a warning. Without one, as for
    // `code-nice` or the number 7, it is an error.
    const name = await nameElsewhere(tag)
    // Its Session was moved here: an agent that is told of a mistake takes the researcher's tags off.
    if (name)
      place.warning(
        ['tags', index],
        `${called}: ${name} is a code of another Study.`,
        'Leave the tag: this Study gets the code, too, while the app has the Workspace open.',
      )
    else
      place.error(
        ['tags', index],
        `${called}: ${asJson(tag)} is not a code this Study can use.`,
        'Use a code id from `quillmoor codes`, or ask the researcher to add the code.',
      )
  }
}

/**
 * Collects the values that are not for Notes. With Mood for notes and Type for findings, as in the
 * tests, it gives Type's code-gain alone.
 */
const valuesFor = (dimensions: readonly Dimension[]): unknown[] =>
  dimensions
    .filter(({ appliesTo }) => !appliesTo.includes('notes'))
    .flatMap(({ values }) => values.map(({ id }) => id))

/**
 * Stricter on null than the texts are: a key may be left out, but `source: null` or `author: null`
 * is told.
 */
function checkProvenance(note: NamedNote): void {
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
