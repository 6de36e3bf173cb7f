/*
 * Applies one edit to the transcript of a session, writes the result back and returns it.
 * `editTranscript` resolves the session and does the reading and writing, while `withEdit`
 * computes the new transcript without touching the disk.
 */
import { now } from '../base/time'
import type { Workspace } from '../kernel/model/workspace'
import { serially } from '../kernel/serially'
import { SessionError } from '../research/model/errors'
import { sessionRef } from './model/session'
import type { Transcript, TranscriptEdit } from './model/transcript'
import { readSession } from './session-records'
import { applyTranscriptEdit, TranscriptEditError } from './transcript-edits'
import { readTranscript, writeTranscript } from './transcript-file'

/** Corrects a transcript as it is on disk by now. */
export async function editTranscript(
  workspace: Workspace,
  ref: string,
  edit: TranscriptEdit,
): Promise<Transcript> {
  const session = await readSession(workspace, ref)
  const { name, folder, transcription } = session
  if (transcription.state === 'queued' || transcription.state === 'running')
    throw new SessionError(`${name} is being transcribed. Edit the transcript once that is done.`)
  // Reading and writing share one turn, so that two edits made at once build on each other instead
  // of the later one overwriting the earlier.
  return serially(workspace, async () => {
    const old = await readTranscript(workspace, folder)
    if (!old) throw new SessionError(`${name} has no transcript to edit yet.`)
    const edited = withEdit(old, edit)
    await writeTranscript(workspace, folder, sessionRef(session), edited)
    return edited
  })
}

function withEdit({ speakerError, segments: old, ...head }: Transcript, edit: TranscriptEdit) {
  try {
    const segments = applyTranscriptEdit(old, edit)
    // An earlier `speakerError` is kept only while no segment has a speaker. One named segment
    // drops it; an empty list counts as unnamed and keeps it.
    const isUnnamed = segments.every(({ speaker }) => speaker === null)
    return {
      ...head,
      ...(speakerError !== undefined && isUnnamed ? { speakerError } : {}),
      edited: now(),
      segments,
    }
  } catch (problem) {
    if (problem instanceof TranscriptEditError) throw new SessionError(problem.message)
    throw problem
  }
}
