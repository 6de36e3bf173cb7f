/*
 * Turns a Note's id into the stretch of recording it stands for, or into a sentence saying why
 * that can't play. The Note leads to its Session, the Session to its recording, and the anchor's
 * times to padded bounds. The checks run from the Note outwards and stop at the first obstacle, so
 * a caller gets one reason at a time.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { CLIP_TAG } from '../../records/model/built-in-codes'
import { notedSession } from '../../research/evidence/note-variants'
import { findNote } from '../../research/notes/note-lookup'
import { lengthForMoment } from '../../sessions/media/recording-length'
import type { RecordingState, SessionRecord } from '../../sessions/model/session'
import { downloadRecording } from '../../sessions/recording/recording-place'
import type { ReportClip } from '../model/report-model'
import { clipBounds } from './clip-bounds'

/**
 * Without the number, which belongs to a clip's place in one report; a Note can be played outside
 * any report.
 */
export type Clip = Omit<ReportClip, 'n'>

/** Null when the Note is no clip; a problem says why one can't play. */
export type NoteClip = { clip: Clip } | { problem: string } | null

export async function noteClip(workspace: Workspace, id: string): Promise<NoteClip> {
  const found = await findNote(workspace, id)
  // An unknown id ends here too, because the optional chain gives undefined.
  if (!found?.note.tags.includes(CLIP_TAG)) return null
  const { anchor } = found.note
  if (anchor.kind !== 'transcript') return { problem: 'it is not from a recording' }
  const session = await notedSession(workspace, found.file)
  if (!session) return { problem: 'its Session is gone' }
  const { name, recording, timed, folder } = session
  if (!recording) return { problem: `${name} has a transcript but no recording` }
  if (recording.missing) return { problem: missingRecording(session, recording) }
  if (recording.place !== 'here') {
    // Nobody waits for the download and its failure is dropped: the caller gets the problem at
    // once and has to ask again later.
    void downloadRecording(workspace, folder).catch(() => undefined)
    return { problem: `the recording of ${name} is still downloading from the drive` }
  }
  if (!timed) return { problem: `the transcript of ${name} has no times` }
  const { absolutePath: media, kind } = recording
  // The length is asked for a moment, so the padded end is needed before the duration is known. A
  // Note from 2 to 3 asks about second 4, and the second call then caps the end.
  const wanted = clipBounds(anchor.start, anchor.end, null)
  const duration = await lengthForMoment(recording, wanted.end)
  const { start, end } = clipBounds(anchor.start, anchor.end, duration)
  // `clipBounds` leaves the end uncapped when the start lies at or past the duration, so that case
  // must be caught here. An unknown length passes.
  if (duration && start >= duration)
    return { problem: `its moment is later than the recording of ${name} ends` }
  // `at` is the middle, 2.5 for a clip from 1 to 4, and gives a video its still picture.
  return { clip: { note: id, media, kind, start, end, at: (start + end) / 2 } }
}

function missingRecording(
  { name }: SessionRecord,
  { elsewhere, owner, absolutePath, leadsOut }: RecordingState,
): string {
  // `leadsOut` goes first, as its own text explains more than a path that is merely missing.
  if (leadsOut) return `${name} has none: ${leadsOut}`
  if (!elsewhere) return `the recording of ${name} is missing (${absolutePath})`
  return `the recording of ${name} is on another Mac (${owner ? `${owner}'s` : absolutePath})`
}
