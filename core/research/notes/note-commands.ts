/*
 * Creates, changes and deletes Notes in the notes files of Sessions, Documents and Datasets. Each
 * command runs as one serial step: it opens the YAML document, checks the input, edits the entry
 * in memory and writes the file at the end, so a failed check leaves the notes file as it was. The
 * kind of the anchor decides where a new Note belongs and how its place is checked. Changes and
 * deletions find the file by the Note's id instead.
 */
import type { YAMLMap } from 'yaml'
import { asChoice, asProse, type Ways } from '../../base/join/join-fields'
import { setKey } from '../../base/yaml'
import { readSource, readSourceMarkdown } from '../../documents/sources/list-sources'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { trimmed } from '../../records/files/record-fields'
import { flowNode } from '../../records/files/yaml-edits'
import { NoteError, StudyError } from '../../records/model/errors'
import { asTags, dimensionProblems } from '../../records/model/general-tag-rules'
import { joinedFields } from '../../records/model/joined-fields'
import type { NoteInput, NotePatch } from '../../records/model/note-records'
import { Passages } from '../../records/model/passages'
import { DATASET_PATH, studyOfPath } from '../../records/model/paths'
import { CONFIDENCE } from '../../records/model/provenance'
import type { Anchor, Note, SourceAnchor, TranscriptAnchor } from '../../records/model/records'
import { readSession } from '../../sessions/list-sessions'
import { lengthForMoment } from '../../sessions/media/recording-length'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { checkAnchor } from './anchors'
import { openNote } from './note-lookup'
import { keepFittingText, NotedParagraphs, paragraphAt } from './noted-paragraphs'
import { NotesDocument, notesFileOf } from './notes-file'

/** The anchor check for commands, whose failures are all `StudyError`s. */
function anchorOf(value: unknown): Anchor {
  try {
    return checkAnchor(value)
  } catch (problem) {
    // The message is kept and just the class changes; a problem of another class passes through
    // untouched.
    throw problem instanceof NoteError ? new StudyError(problem.message) : problem
  }
}

/** Where a new Note goes, and its anchor as it holds there. */
interface Owner {
  folder: string
  anchor: Anchor
  /** What the paragraph says there, of a Document that isn't quoted. */
  passage?: string | undefined
}

function ownerOf(
  workspace: Workspace,
  ref: string,
  anchor: Anchor,
  { quote = '', passage }: NoteInput,
): Owner | Promise<Owner> {
  if (anchor.kind === 'transcript') return sessionOf(workspace, ref, anchor)
  if (anchor.kind === 'source') return documentOf(workspace, ref, anchor, quote, passage)
  // Nothing looks this reference up: it becomes the folder itself, so it has to be the full path
  // of a Dataset.
  if (!DATASET_PATH.test(ref)) {
    throw new StudyError(
      'A response Note belongs to a Dataset: give its folder, studies/<study>/surveys/<dataset>.',
    )
  }
  return { folder: ref, anchor }
}

async function sessionOf(
  workspace: Workspace,
  ref: string,
  anchor: TranscriptAnchor,
): Promise<Owner> {
  const { folder, recording } = await readSession(workspace, ref)
  const duration = await lengthForMoment(recording, anchor.start)
  // Half a second of tolerance: with a recording of 60 s, a start at 60.5 passes and one at 60.6
  // is refused. Without a known length the check is skipped.
  if (duration && anchor.start > duration + 0.5) {
    throw new StudyError(
      `The Note starts at ${anchor.start}s, after the recording ends (${Math.round(duration)}s).`,
    )
  }
  return { folder, anchor }
}

async function documentOf(
  workspace: Workspace,
  ref: string,
  anchor: SourceAnchor,
  quote: string,
  passage: string | undefined,
): Promise<Owner> {
  // Without a reference the Document named in the anchor is used. With one, both must lead to the
  // same Document, as the next check makes sure.
  const { id, folder } = await readSource(workspace, ref || anchor.source)
  if (id !== anchor.source) {
    throw new StudyError(
      `The anchor names Document ${anchor.source}, but the Note is for ${id || folder}.`,
    )
  }
  const text = await readSourceMarkdown(workspace, folder)
  const passages = new Passages(text)
  if (passage && !quote.trim()) {
    // The text may have changed since somebody began to write.
    const paragraphs = new NotedParagraphs(passages, workspace, folder)
    // When the paragraph can't be found, the range is empty and the passage is the given one, so
    // the Note is kept with the anchor as it came.
    const { words, ...range } = (await paragraphs.find(anchor.start, passage)) ?? { words: passage }
    return { folder, anchor: { ...anchor, ...range }, passage: words }
  }
  if (anchor.end > text.length) {
    throw new StudyError(
      `The passage ends at character ${anchor.end}, after the end of the text (${text.length}).`,
    )
  }
  // The range that comes back replaces the given one, so the stored anchor says where the quote
  // was actually found.
  const range = passages.place(anchor, quote)
  if (!range) throw new StudyError("The quote is not in the Document's text; quote it exactly.")
  // A Note with a quote can be found again by its words. One without gets the words of its
  // paragraph, if there is one at that range, which placing later searches for.
  const words = quote.trim() ? undefined : paragraphAt(passages, range)?.words
  return { folder, anchor: { ...anchor, ...range }, passage: words }
}

/**
 * Tags that a Note of this Study may carry, each once. What the Note had
 * already passes: an edit elsewhere in it mustn't fail over an old tag.
 */
async function checkTags(
  workspace: Workspace,
  study: string,
  tags: unknown,
  had: readonly string[] = [],
): Promise<string[]> {
  if (!Array.isArray(tags)) throw new StudyError('Tags must be a list of code ids.')
  // The Note's earlier tags count as known even when the Codebook no longer has them.
  const known = new Set([...had, ...(await codesFor(workspace, study)).map(({ id }) => id)])
  const dimensions = await readDimensions(workspace)
  const problemsOf = (list: readonly string[]) => dimensionProblems(dimensions, 'notes', list)
  for (const tag of tags) {
    if (known.has(tag)) continue
    // The tag is tried alone to give the more telling reason: a problem with its dimension if
    // there is one, otherwise that the code is unknown.
    const [problem] = problemsOf([tag])
    throw new StudyError(
      problem ? `${problem}.` : `No code ${JSON.stringify(tag)} in the Codebook this Study uses.`,
    )
  }
  // The first occurrence keeps its place: a, b, a becomes a, b.
  const distinct = [...new Set(tags as string[])]
  // Tags can each be known and still not go together. Problems are compared by their text: one
  // that the earlier tags had already is let through, and the first new one is thrown.
  const tolerated = problemsOf(had)
  const problem = problemsOf(distinct).find((each) => !tolerated.includes(each))
  if (problem) throw new StudyError(`${problem}.`)
  return distinct
}

/** Null and empty texts are left out, as people leave them out. */
function entryOf(yaml: NotesDocument['yaml'], note: Note): YAMLMap {
  const { id, anchor, speaker, text, quote, passage, tags, source, author } = note
  return yaml.createNode({
    id,
    anchor: flowNode(yaml, anchor),
    ...(speaker && { speaker }),
    ...(text && { text }),
    ...(quote && { quote }),
    ...(passage && { passage }),
    tags: flowNode(yaml, tags),
    source,
    author,
  }) as unknown as YAMLMap
}

/** One step, checks included: a Study that moves meanwhile would get its Notes in the old folder. */
export const createNote = (workspace: Workspace, ref: string, input: NoteInput): Promise<Note> =>
  serially(workspace, async () => {
    // The anchor's shape is checked before anything is read, because its kind decides what the
    // reference means.
    const given = anchorOf(input?.anchor)
    const { folder, anchor, passage } = await ownerOf(workspace, ref, given, input)
    const tags = await checkTags(workspace, studyOfPath(folder), input.tags ?? [])
    const text = trimmed(input.text)
    const quote = trimmed(input.quote)
    // Checked after trimming, so a text of mere spaces doesn't count.
    if (!text && !quote) throw new StudyError('A Note needs text or a quote.')
    const document = await NotesDocument.open(workspace, notesFileOf(folder))
    const note: Note = {
      id: workspace.newId('research.note'),
      anchor,
      speaker: trimmed(input.speaker) || null,
      text,
      quote,
      ...(passage && { passage }),
      tags,
      questions: [],
      source: 'manual',
      author: await workspace.researcher(),
    }
    // This changes just the document in memory; the file gets the entry with the write below.
    document.add(entryOf(document.yaml, note))
    if (passage) await keepFittingText(workspace, folder)
    await document.write()
    return note
  })

/**
 * How each field is joined when a Note changed while somebody was editing it: the anchor and the
 * confidence as a whole, the texts as prose, the tags by the rules of their dimensions.
 */
const noteWays = async (workspace: Workspace): Promise<Ways<NotePatch>> => ({
  anchor: asChoice,
  text: asProse,
  quote: asProse,
  speaker: asProse,
  tags: asTags(await readDimensions(workspace)),
  rationale: asProse,
  confidence: asChoice,
})

/** Null when the entry still doesn't read as a Note afterwards. */
export const updateNote = (
  workspace: Workspace,
  id: string,
  changes: NotePatch,
  from: NotePatch = {},
): Promise<Note | null> =>
  serially(workspace, async () => {
    const { document, entry } = await openNote(workspace, id)
    // Null for an entry that was found but doesn't read as a Note; it can still be edited in part.
    const before = document.noteOf(entry)
    // Joins what the caller started from, what they want and what the file says now. An unreadable
    // entry takes part as an empty one.
    const patch = joinedFields(await noteWays(workspace), from, changes, before ?? {})
    const set = (key: string, value: unknown) => setKey(document.yaml, entry, key, value)
    // Called just where the old value is needed, for the anchor and the tags. The other fields of
    // an unreadable entry can therefore be changed, which may be what mends it.
    const readable = (): Note => {
      if (before) return before
      throw new StudyError(
        `${id} doesn't read as a Note. Run \`quillmoor validate ${document.file}\` to see why.`,
      )
    }

    if (patch.anchor !== undefined) {
      set('anchor', flowNode(document.yaml, movedAnchor(readable().anchor, anchorOf(patch.anchor))))
      set('passage', undefined) // it would lead back to the old place
    }
    if (patch.text !== undefined) set('text', trimmed(patch.text))
    if (patch.quote !== undefined) set('quote', trimmed(patch.quote))
    if (patch.speaker !== undefined) set('speaker', trimmed(patch.speaker) || null)
    if (patch.tags !== undefined) {
      const study = studyOfPath(document.file)
      // The earlier tags go along, so that a tag the Codebook has dropped doesn't block a change
      // to the others.
      const tags = await checkTags(workspace, study, patch.tags, readable().tags)
      set('tags', flowNode(document.yaml, tags))
    }
    if (patch.rationale !== undefined) set('rationale', trimmed(patch.rationale) || undefined)
    // Null takes the confidence away; any other value must be one of the listed ones.
    if (patch.confidence !== undefined) {
      if (patch.confidence !== null && !CONFIDENCE.includes(patch.confidence)) {
        throw new StudyError(`Confidence must be one of: ${CONFIDENCE.join(', ')}`)
      }
      set('confidence', patch.confidence ?? undefined)
    }
    // Written once after all fields, so a patch with one bad field changes nothing in the file,
    // not even its good fields.
    await document.write()
    // Read back from the edited entry, so the caller gets what the entry now says and not merely
    // what was asked for.
    return document.noteOf(entry)
  })

/** A Note stays where it was taken; only the place in there changes. */
function movedAnchor(old: Anchor, next: Anchor): Anchor {
  if (next.kind !== old.kind) {
    throw new StudyError(
      `A ${old.kind} Note can't become a ${next.kind} one; delete it and add a new one.`,
    )
  }
  // The kinds are equal by now; testing both again lets TypeScript see that each anchor has a
  // source.
  if (next.kind === 'source' && old.kind === 'source' && next.source !== old.source) {
    throw new StudyError(
      'A Note stays on its Document; delete it and add a new one on the other Document.',
    )
  }
  return next
}

export const deleteNote = (
  workspace: Workspace,
  id: string,
): Promise<{ id: string; file: string }> =>
  serially(workspace, async () => {
    const { document, entry } = await openNote(workspace, id)
    // Compares the entry itself and not its id, so another entry that happens to have the same id
    // stays.
    document.list.items = document.list.items.filter((item) => item !== entry)
    await document.write()
    return { id, file: document.file }
  })
