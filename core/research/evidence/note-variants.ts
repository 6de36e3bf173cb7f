/*
 * Resolves citations of Notes, one variant for those on transcripts and one for those on
 * Documents. Both look the Note up by its id, check that its anchor is of their kind, and then
 * read the Session or Document from the folder that holds the notes file. What is gone at any of
 * these steps gives an unavailable answer with its own reason. The reading of that folder is
 * shared within a pass, so many Notes of one file cost one read.
 */
import { dirname } from '../../base/text'
import { supportOf } from '../../documents/model/document-kinds'
import { unavailable } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { EvidenceVariant } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import { SUPPORT_LABEL } from '../../records/model/evidence-groups'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { studyOfPath } from '../../records/model/paths'
import { readSession } from '../../sessions/list-sessions'
import { countsAsSession, type SessionRecord, sessionView } from '../../sessions/model/session'
import { readSourceNotes } from '../notes/document-notes'
import { findNote } from '../notes/note-lookup'

/** Null when what a Note was taken on is gone. */
const orNull = <T>(reading: Promise<T>): Promise<T | null> => reading.catch(() => null)

/** The Session whose notes are in the file. */
export function notedSession(workspace: Workspace, file: string): Promise<SessionRecord | null> {
  // The notes file lies in the Session's own folder: studies/x/sessions/s01/notes.yaml leads to
  // studies/x/sessions/s01. The key is made of that folder, so all Notes in the file share one
  // reading, also when it ended in null.
  const folder = dirname(file)
  return sharedInPass(workspace, `noted-session\0${folder}`, () =>
    orNull(readSession(workspace, folder)),
  )
}

async function resolveTranscriptNote(
  workspace: Workspace,
  ref: EvidenceRef,
): Promise<ResearchResolution> {
  const found = await findNote(workspace, ref.id)
  if (!found) return unavailable(ref, 'Note deleted')
  const { note, file } = found
  const { anchor, quote, text } = note
  // The id finds a Note whatever it was taken on. The check keeps places in a Document from being
  // taken for times in a recording, and narrows the anchor's type for the lines below.
  if (anchor.kind !== 'transcript') return unavailable(ref, 'Not a transcript note')
  const session = await notedSession(workspace, file)
  if (!session) return unavailable(ref, 'Session removed')
  // Only an explicit false counts as present. Without a recording the comparison is with
  // undefined, which gives null too, and the Note is then shown without play or duration.
  const recording = session.recording?.missing === false ? session.recording : null
  const playable = recording !== null
  return {
    status: 'available',
    ref,
    label: session.id || session.name,
    // A transcript without times anchors Notes to lines, which are no seconds.
    ...(session.timed && { time: { start: anchor.start, end: anchor.end } }),
    quote,
    text,
    origin: session.name,
    playable,
    ...(recording?.duration && { duration: recording.duration }),
    sessions: countsAsSession(session) ? [session.id] : [],
    ...(session.stakeholder && { support: SUPPORT_LABEL.stakeholders }),
    date: session.date,
    scope: studyOfPath(file),
    open: {
      view: sessionView(session),
      at: { time: anchor.start, note: note.id, play: playable },
    },
  }
}

async function resolveSourceNote(
  workspace: Workspace,
  ref: EvidenceRef,
): Promise<ResearchResolution> {
  const found = await findNote(workspace, ref.id)
  if (!found) return unavailable(ref, 'Note deleted')
  // The counterpart of the check for transcripts: a Note that now has a transcript anchor is not
  // shown as one on a Document.
  if (found.note.anchor.kind !== 'source') return unavailable(ref, 'Not a source note')
  const folder = dirname(found.file)
  const document = await sharedInPass(workspace, `noted-document\0${folder}`, () =>
    orNull(readSourceNotes(workspace, folder)),
  )
  if (!document) return unavailable(ref, 'Document removed')
  const { source, notes } = document
  // The Document's own reading of its Notes comes first, and the Note found by id stands in when
  // that list lacks it. As the anchor may thus be another object than the one checked above, its
  // kind is tested again below, with 0 as the start for any other kind.
  const { id, anchor, quote, text } = notes.find((note) => note.id === ref.id) ?? found.note
  // Some kinds of Document have no support group, and then the key is left out.
  const support = supportOf(source.kind)
  return {
    status: 'available',
    ref,
    label: source.stakeholder || source.title,
    quote,
    text,
    origin: source.title,
    playable: false,
    sessions: [],
    ...(support && { support: SUPPORT_LABEL[support] }),
    date: source.date,
    scope: studyOfPath(found.file),
    open: {
      view: { id: 'research.source', ref: source.id || source.folder, title: source.title },
      at: { time: anchor.kind === 'source' ? anchor.start : 0, note: id },
    },
  }
}

export const transcriptNoteVariant: EvidenceVariant = {
  type: 'transcript-note',
  label: 'Transcript note',
  resolve: resolveTranscriptNote,
}

export const sourceNoteVariant: EvidenceVariant = {
  type: 'source-note',
  label: 'Document note',
  resolve: resolveSourceNote,
}
