/*
 * Builds references about a Session, from selected words or from one Note, by handing
 * selectionReference the Study, Session, Note ids, times, file and quote. Both functions take the
 * Study and Session from where.
 */
import { type Note, studyRef } from '../../../core/records/model/records'
import { type SessionRecord, sessionRef } from '../../../core/sessions/model/session'
import { TRANSCRIPT_FILE } from '../../../core/sessions/model/transcript'
import { selectionReference } from '../../kit/agent-reference'
import { notesBetween } from './session-drafts'
import type { TranscriptSelection } from './transcript-selection'

const where = (session: SessionRecord) => ({
  study: studyRef(session.study),
  session: sessionRef(session),
})

/** Selected words, and the Notes on them. */
export const askAboutSelection = (
  session: SessionRecord,
  notes: readonly Note[],
  { anchor, quote }: TranscriptSelection,
): string =>
  selectionReference({
    ...where(session),
    notes: notesBetween(notes, anchor).map(({ id }) => id),
    start: anchor.start,
    end: anchor.end,
    file: `${session.folder}/${TRANSCRIPT_FILE}`,
    quote,
  })

export function askAboutSessionNote(
  session: SessionRecord,
  { id, anchor, quote, text }: Note,
  file = `${session.folder}/notes.yaml`,
): string {
  // A Note anchored to something other than the transcript has no stretch to give, so it gets 0 to
  // 0. An empty quote likewise gives way to the Note's own text.
  const { start, end } = anchor.kind === 'transcript' ? anchor : { start: 0, end: 0 }
  return selectionReference({
    ...where(session),
    notes: [id],
    start,
    end,
    file,
    quote: quote || text,
  })
}
