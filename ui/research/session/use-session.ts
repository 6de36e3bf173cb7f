import { useCallback, useEffect, useRef, useState } from 'react'
import type { Job } from '../../../core/kernel/model/jobs'
import type { SessionNotes } from '../../../core/records/model/note-records'
import type { TranscriptionEngine } from '../../../core/sessions/model/commands'
import {
  lastingRef,
  type SessionJob,
  type SessionRecord,
  sessionRef,
} from '../../../core/sessions/model/session'
import { TRANSCRIPT_FILE, type Transcript } from '../../../core/sessions/model/transcript'
import { quillmoor } from '../../bridge/quillmoor'
import { keepEqual } from '../../kit/keep-equal'
import { useLatest } from '../../kit/use-latest'
import { useWorkspaceData, type WorkspaceData } from '../../kit/use-workspace-data'
import type { SessionViewProps } from './of-one-session'
import { useDownload } from './recording/use-download'

/** Another target is only its new number: what is being typed on its page goes on. */
export const SAME_SESSION = { keep: true }

export interface SessionData {
  session: WorkspaceData<SessionRecord>
  transcript: Transcript | null
  /** Why there is none to show, such as a mistake in its file. */
  transcriptError: string | null
  /** Shows the answer of an edit at once. */
  setTranscript(edited: Transcript): void
  notes: WorkspaceData<SessionNotes>
  /** There is a summary, or Notes to write one from. */
  offersSummary: boolean
  /** What would transcribe the recording; null when nothing would, undefined until it is known. */
  engine: TranscriptionEngine | null | undefined
}

/**
 * The Session that a view shows. Its id may mean another one after a pull, as two teammates can
 * give the same: the view stays with its own for as long as it is there.
 */
export function useShownSession({
  target,
  onRetarget,
  onOther,
}: SessionViewProps): WorkspaceData<SessionRecord> {
  const shown = useRef<SessionRecord | null>(null)
  return useWorkspaceData(
    async (quillmoor) => {
      const read = (ref: string) => quillmoor.run('research', 'readSession', ref)
      const found = await read(target)
      const before = shown.current
      if (before && before.folder !== found.folder) {
        const own = await read(before.folder).catch(() => null)
        if (own) {
          onRetarget(sessionRef(own), own.name)
          return own
        }
      }
      if (before && before.imported !== found.imported) {
        onOther()
        return before
      }
      shown.current = found
      return found
    },
    [target],
    SAME_SESSION,
  )
}

/** What else a view reads of its Session is read by this, or for a moment it would be another one's. */
export const ownRef = ({ data }: WorkspaceData<SessionRecord>, target: string): string =>
  data ? lastingRef(data) : target

/** What a Session's page shows, kept up to date. */
export function useSession(view: SessionViewProps): SessionData {
  const { target } = view
  const session = useShownSession(view)
  const own = ownRef(session, target)
  const notes = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readNotes', own),
    [target],
    SAME_SESSION,
  )
  const summary = useWorkspaceData(
    (quillmoor) =>
      quillmoor.run('research', 'readSummary', own).then(
        ({ exists, notes }) => exists || notes > 0,
        () => false,
      ),
    [target],
  )
  useJobNews(session)
  useDownload(target, session)
  const engine = useEngine(session.data?.transcription.state)
  const offersSummary = summary.data === true
  return { session, notes, offersSummary, engine, ...useTranscript(target, own) }
}

/** Asked whenever there is something to transcribe. */
function useEngine(state: SessionJob['state'] | undefined): SessionData['engine'] {
  const [engine, setEngine] = useState<SessionData['engine']>()
  const idle = state === 'none' || state === 'cancelled' || state === 'failed'
  useEffect(() => {
    if (idle)
      quillmoor.run('research', 'transcriptionEngine').then(setEngine, () => setEngine(null))
  }, [idle])
  return engine
}

function useTranscript(
  target: string,
  own: string,
): Pick<SessionData, 'transcript' | 'transcriptError' | 'setTranscript'> {
  const edits = useRef(0)
  const { data, error } = useWorkspaceData(
    async (quillmoor) => {
      for (;;) {
        const after = edits.current
        const read = await quillmoor.run('research', 'readTranscript', own)
        // An answer from before the last edit would show the old lines once more.
        if (edits.current === after) return { read, after }
      }
    },
    [target],
    {
      ...SAME_SESSION,
      // Hours of talk aren't read again for every Note.
      when: (changes) =>
        changes.some(({ path, nodeKind }) => nodeKind === 'dir' || path.endsWith(TRANSCRIPT_FILE)),
    },
  )
  const [edit, setEdit] = useState<{ number: number; transcript: Transcript } | null>(null)
  // What was read may be drawn together with the answer of an edit that came right after it.
  const transcript =
    edit && edit.number > (data?.after ?? 0) ? edit.transcript : (data?.read ?? null)
  const latest = useLatest(transcript)
  const setTranscript = useCallback(
    (edited: Transcript) =>
      setEdit({ number: ++edits.current, transcript: keepEqual(latest.current, edited) }),
    [latest],
  )
  return { transcript, transcriptError: error, setTranscript }
}

const moved = (shown: SessionJob | null | undefined, job: Job): boolean =>
  shown?.jobId === job.id &&
  (shown.state !== job.state || shown.progress !== job.progress || shown.detail !== job.detail)

/** Reads the Session again when its transcription moves on, not for every job of the others. */
function useJobNews({ data, reload }: WorkspaceData<SessionRecord>): void {
  const latest = useLatest(data)
  const seen = useRef(new Set<string>())
  useEffect(
    () =>
      quillmoor.jobs.onChanged((jobs) => {
        const shown = latest.current
        let news = false
        for (const job of jobs) {
          if (job.kind !== 'research.transcribe') continue
          if (shown && job.subject !== sessionRef(shown)) continue
          const isNew = !seen.current.has(job.id)
          seen.current.add(job.id)
          if (isNew || moved(shown?.transcription, job) || moved(shown?.speakers, job)) news = true
        }
        if (news) reload()
      }),
    [latest, reload],
  )
}
