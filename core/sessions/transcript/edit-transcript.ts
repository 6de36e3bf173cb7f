import { now } from '../../base/time'
import { isActive } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SessionError } from '../../records/model/errors'
import { readSession } from '../list-sessions'
import type { Transcript, TranscriptEdit, TranscriptSegment } from '../model/transcript'
import { applyTranscriptEdit, TranscriptEditError } from './apply-transcript-edit'
import { renameInNotes } from './speakers-in-notes'
import { changeTranscript } from './transcript-file'

/** Corrects a transcript, unless it is just being made. */
export const editTranscript = (
  workspace: Workspace,
  ref: string,
  edit: TranscriptEdit,
): Promise<Transcript> =>
  serially(workspace, async () => {
    const session = await readSession(workspace, ref)
    const { name, transcription } = session
    if (isActive(transcription))
      throw new SessionError(`${name} is being transcribed. Edit the transcript once that is done.`)
    let before: readonly TranscriptSegment[] = []
    const edited = await changeTranscript(workspace, session, (old) => {
      before = old.segments
      return withEdit(old, edit)
    })
    if (!edited) throw new SessionError(`${name} has no transcript to edit yet.`)
    await renameInNotes(workspace, session.folder, { edit, before, after: edited.segments })
    return edited
  })

function withEdit({ speakerError, segments: old, ...head }: Transcript, edit: TranscriptEdit) {
  try {
    const segments = applyTranscriptEdit(old, edit)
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
