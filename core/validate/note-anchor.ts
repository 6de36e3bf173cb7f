/*
 * Checks that a Note's anchor fits the place its notes file lies in. groundOf works out from the
 * path whether that is a Session or a Document and gathers what can be compared: the recording's
 * length, or the Document's id and text. checkNoteAnchor then takes one Note with that ground,
 * checks the anchor's form and goes on by its kind, to times or to a passage. One ground can serve
 * all the Notes of a file, so the text is read at most once.
 */
import { messageOf } from '../base/errors'
import { dirname } from '../base/text'
import { SOURCE_FILE, SOURCE_TEXT } from '../documents/model/source'
import type { FileCheck } from '../kernel/model/module'
import { readMappingFile } from '../records/files/parsed-text'
import { textOf } from '../records/files/record-fields'
import { Passages } from '../records/model/passages'
import { pathForm } from '../records/model/paths'
import type { Anchor, SourceAnchor, TranscriptAnchor } from '../records/model/records'
import { checkAnchor } from '../research/notes/anchors'
import type { Checked } from './record'
import { AFTER_THE_END, recordingLength } from './transcript'

const SESSION_FOLDER = pathForm('studies/*/sessions/*')
const DOCUMENT_FOLDER = pathForm('studies/*/sources/*')

/** What the Notes of a file can be on. */
interface Ground {
  /** What the folder holds; null for a Dataset's or any other. */
  on: 'Session' | 'Document' | null
  /** Of the Session's recording, in seconds. */
  length: number | null
  /** The Document's id. */
  document: unknown
  /** The Document's text. */
  passages(): Promise<Passages>
}

export interface NamedNote extends Checked {
  /** In messages. */
  called: string
}

export async function groundOf({ ws, path }: FileCheck): Promise<Ground> {
  const folder = dirname(path)
  const on = SESSION_FOLDER.test(folder)
    ? 'Session'
    : DOCUMENT_FOLDER.test(folder)
      ? 'Document'
      : null
  // The promise is kept, not its result, so calls that overlap share one read. Nothing is read
  // until a source anchor needs the text.
  let passages: Promise<Passages> | undefined
  return {
    on,
    length: on === 'Session' ? await recordingLength(ws, folder) : null,
    document: on === 'Document' ? (await readMappingFile(ws, `${folder}/${SOURCE_FILE}`)).id : null,
    // Text that can't be read counts as empty, so this doesn't reject for a missing file.
    passages() {
      passages ??= ws
        .readFile(`${folder}/${SOURCE_TEXT}`)
        .catch(() => '')
        .then((text) => new Passages(text))
      return passages
    },
  }
}

export async function checkNoteAnchor(note: NamedNote, ground: Ground): Promise<void> {
  const { record, place, called } = note
  const { on } = ground
  let anchor: Anchor
  // checkAnchor throws on a malformed anchor. Its message is passed on with an example suited to
  // the folder, and the later checks, which rely on a valid anchor, are skipped.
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
  // What is left after these two kinds is a response anchor. It is an error in a Session's or
  // Document's folder, while any other folder passes.
  if (anchor.kind === 'transcript') checkTimes(note, anchor, ground)
  else if (anchor.kind === 'source') await checkPassage(note, anchor, ground)
  else if (on)
    place.error(
      'anchor',
      `${called}: a response anchor belongs in its Dataset's folder, not a ${on}'s.`,
      'Move it to studies/<study>/surveys/<dataset>/notes.yaml.',
    )
}

function checkTimes(
  { place, called }: NamedNote,
  { end }: TranscriptAnchor,
  { on, length }: Ground,
): void {
  if (on !== 'Session')
    place.error(
      'anchor',
      `${called}: a transcript anchor belongs in a Session's notes.yaml.`,
      'Move it to the Session folder it quotes.',
    )
  // An unknown length skips this test. Otherwise the end may overrun the recording by up to
  // AFTER_THE_END; exactly that much still passes.
  if (length !== null && end > length + AFTER_THE_END)
    place.error(
      'anchor',
      `${called} ends at ${end}s, after the recording ends (${length}s).`,
      'Anchor times are seconds from the start of the recording; take them from the transcript segments.',
    )
}

async function checkPassage(
  { record, place, called }: NamedNote,
  anchor: SourceAnchor,
  { on, document, passages }: Ground,
): Promise<void> {
  if (on !== 'Document') {
    place.error(
      'anchor',
      `${called}: a source anchor belongs in its Document's notes.yaml.`,
      'Move it to studies/<study>/sources/<source>/notes.yaml.',
    )
    // Outside a Document's folder there is no matching text to search, so the passage isn't looked
    // up.
    return
  }
  // This is skipped when the Document has no text id to compare with. A mismatch doesn't stop the
  // check of the passage.
  if (typeof document === 'string' && anchor.source !== document)
    place.error(
      ['anchor', 'source'],
      `${called}: the anchor names Document ${anchor.source}, but this is ${document}.`,
      `Set \`source: ${document}\`, the id in this folder's source.yaml.`,
    )
  const quote = textOf(record.quote)
  // The app finds such a paragraph again, also one that was just changed.
  if (!quote && textOf(record.passage)) return
  // Without a quote, only the offsets can place the Note, which is why the error below then falls
  // on `anchor` and not on `quote`.
  if ((await passages()).place(anchor, quote ?? '')) return
  place.error(
    quote ? 'quote' : 'anchor',
    quote
      ? `${called}: its quote is no longer in source.md, so its passage can't be found.`
      : `${called}: its passage (${anchor.start}–${anchor.end}) is past the end of source.md.`,
    'Quote the passage exactly as source.md now reads, or delete the Note.',
  )
}
