/*
 * Shows a Session's transcript or, while there is none to show, how its transcription stands and
 * what can be done next. The state of the transcription picks the view: a finished one gets a head
 * with the mode switch above the lines given as children, and a notice between them when the
 * speakers are missing; waiting and running share a view with progress; failed, cancelled and not
 * yet begun offer a button to start. The pane holds no state: its buttons call back, and a changed
 * Session brings the next view.
 */
import type { ReactNode } from 'react'
import { formatBytes, plural } from '../../../core/base/text'
import { isActive } from '../../../core/kernel/model/jobs'
import type { TranscriptionEngine } from '../../../core/sessions/model/commands'
import type { SessionJob, SessionRecord } from '../../../core/sessions/model/session'
import type { Transcript } from '../../../core/sessions/model/transcript'
import { Button, Segments } from '../../kit/Button'
import { ErrorPanel, Progress } from '../../kit/states'
import './transcript-pane.css'

/**
 * The pane only shows the mode and reports a change of it. The caller has to pass the children
 * that fit.
 */
export type TranscriptMode = 'read' | 'edit'

interface TranscriptPaneProps {
  session: SessionRecord
  transcript: Transcript | null
  /** Why the transcript can't be read. */
  error: string | null
  /** Null when there is none; undefined until it is known. */
  engine: TranscriptionEngine | null | undefined
  /** The recording is on this machine. */
  playable: boolean
  /** There is a recording to transcribe. */
  transcribable: boolean
  mode: TranscriptMode
  onMode(mode: TranscriptMode): void
  onOpenFile(): void
  onTranscribe(): void
  onAddSpeakers(): void
  /**
   * Takes the id of a job, because transcribing and telling speakers apart are separate jobs that
   * can both be cancelled from here.
   */
  onCancel(job: string): void
  /** The lines themselves, to read or to edit. */
  children: ReactNode
}

/** The transcript, or how far it is and the next step towards it. */
export function TranscriptPane(props: TranscriptPaneProps) {
  const { session, transcript, error, children } = props
  // The state counts before the transcript: one that is already loaded isn't shown while another
  // transcription waits or runs.
  switch (session.transcription.state) {
    case 'done':
      // Finished but with no transcript at hand: an error is shown with a way to the file, and
      // without one the pane stays empty until either arrives.
      if (!transcript) return error && <Unreadable error={error} onOpenFile={props.onOpenFile} />
      return (
        <div className="qm-transcript">
          <Head {...props} transcript={transcript} />
          {transcript.speakerError && (
            <Speakers {...props} speakerError={transcript.speakerError} />
          )}
          {children}
        </div>
      )
    case 'queued':
    case 'running':
      return <Running job={session.transcription} onCancel={props.onCancel} />
    case 'failed':
      return (
        <div className="qm-transcript-state" role="alert">
          <h3 className="qm-missing">Transcription failed</h3>
          <p className="qm-selectable">{session.transcription.error}</p>
          <Button disabled={!props.transcribable} onClick={props.onTranscribe}>
            Try again
          </Button>
        </div>
      )
    default:
      // Takes the cancelled state along with those that have no case of their own; None tells them
      // apart by the heading.
      return <None {...props} />
  }
}

/**
 * Offers the file itself, as it may still open elsewhere when it can't be shown here.
 */
const Unreadable = ({ error, onOpenFile }: { error: string; onOpenFile(): void }) => (
  <div className="qm-transcript-state">
    <ErrorPanel title="Can't show the transcript" message={error} />
    <Button onClick={onOpenFile}>Open file</Button>
  </div>
)

function Head({
  transcript,
  session,
  playable,
  mode,
  onMode,
  onOpenFile,
}: TranscriptPaneProps & { transcript: Transcript }) {
  // The provider goes only into the tooltip; the visible text, which may be cut, has the number of
  // lines, the language and whether it was corrected.
  const { segments, language, provider, edited } = transcript
  const lines = plural(segments.length, 'line')
  // Leaves out what is undefined, false or empty, so a missing fact leaves no stray dot: 12 lines
  // without a language but corrected read as "12 lines · corrected".
  const join = (...facts: (string | undefined | false)[]) => facts.filter(Boolean).join(' · ')
  // Compared with undefined, so whatever value `edited` has, its being there is what counts.
  const corrected = edited !== undefined && 'corrected'
  return (
    <div className="qm-transcript-head">
      <Segments
        label="Transcript"
        value={mode}
        onChange={onMode}
        options={[
          {
            id: 'read',
            label: 'Read',
            title: playable
              ? 'Read along, play from any line, select words to quote them'
              : 'Read, pick a line, select words to quote them',
          },
          {
            id: 'edit',
            label: 'Edit',
            title: session.timed ? 'Correct text, speakers and times' : 'Correct text and speakers',
          },
        ]}
      />
      <span className="qm-quiet-text qm-cut" title={join(lines, language, provider, corrected)}>
        {join(lines, language, corrected)}
      </span>
      <Button kind="quiet" small onClick={onOpenFile}>
        Open file
      </Button>
    </div>
  )
}

/**
 * Takes a share from 0 to 1. Rounding can reach the end early: 0.994 gives 99%, but 0.996 already
 * gives 100% while the job still runs.
 */
const percent = (share: number) => `${Math.round(share * 100)}%`

/** The words are there, but not who said them. */
function Speakers({
  session: { speakers },
  speakerError,
  transcribable,
  onAddSpeakers,
  onCancel,
}: TranscriptPaneProps & { speakerError: string }) {
  // A job under way is looked at before any error: the transcript keeps its speakerError during a
  // new try, which would otherwise look as if nothing were happening.
  if (speakers && isActive(speakers)) {
    // With a progress of null no percentage is shown, and without a job id a press on Cancel does
    // nothing.
    const { progress, jobId } = speakers
    return (
      <div className="qm-transcript-notice" role="status">
        <p>Telling speakers apart… {progress !== null && percent(progress)}</p>
        <Progress share={progress} />
        <p className="qm-quiet-text">The words stay as they are; only the speakers are added.</p>
        <Button small onClick={() => jobId && onCancel(jobId)}>
          Cancel
        </Button>
      </div>
    )
  }
  // The error of the last job for the speakers is preferred, and the one kept in the transcript is
  // shown when there is no such job or it has no error.
  return (
    <div className="qm-transcript-notice" role="status">
      <p className="qm-selectable">
        <strong>Transcribed without speakers.</strong> {speakers?.error ?? speakerError}
      </p>
      <p className="qm-quiet-text">Try again to add them; the words stay. Or name them in Edit.</p>
      <Button small disabled={!transcribable} onClick={onAddSpeakers}>
        Try again
      </Button>
    </div>
  )
}

/**
 * Serves waiting and running alike. A progress of null counts as 0 for the bar but gives no
 * percentage, and Cancel does nothing as long as there is no job id.
 */
function Running({ job, onCancel }: { job: SessionJob; onCancel(job: string): void }) {
  const { state, progress, detail, jobId } = job
  // The detail "Transcribing" would only repeat the heading, so the percentage is shown for it: at
  // 0.4 that is 40%. Another detail goes before the percentage, and with neither nothing is added.
  const how = detail && detail !== 'Transcribing' ? detail : progress !== null && percent(progress)
  return (
    <div className="qm-transcript-state" role="status">
      <h3>
        {state === 'queued' ? 'Waiting to transcribe…' : 'Transcribing…'}
        {how && <span className="qm-quiet-text">{how}</span>}
      </h3>
      <Progress share={progress ?? 0} />
      <p>You can watch the recording and take notes meanwhile; progress is also in the job tray.</p>
      <Button onClick={() => jobId && onCancel(jobId)}>Cancel</Button>
    </div>
  )
}

/**
 * Only an engine of null disables the button. While it is still undefined the button can be
 * pressed, as long as there is a recording to transcribe.
 */
function None({ session, engine, transcribable, onTranscribe }: TranscriptPaneProps) {
  const cancelled = session.transcription.state === 'cancelled'
  return (
    <div className="qm-transcript-state">
      <h3>{cancelled ? 'Transcription cancelled' : 'No transcript yet'}</h3>
      <p>{howTranscribed(engine)}</p>
      <Button kind="primary" disabled={!transcribable || engine === null} onClick={onTranscribe}>
        Transcribe
      </Button>
    </div>
  )
}

/**
 * An engine that isn't known yet reads like a local one, because only the locality "remote" picks
 * the sentence about uploading.
 */
function howTranscribed(engine: TranscriptionEngine | null | undefined): string {
  if (engine === null) return 'No transcription engine is set up.'
  const where =
    engine?.locality === 'remote'
      ? `Transcribed by ${engine.label}: the recording is uploaded for this.`
      : 'Transcription runs on this machine; the recording never leaves it.'
  // Undefined and 0 are treated alike: there is nothing to fetch, so the sentence about the first
  // download is left out.
  const missing = engine?.downloadBytes
  return missing
    ? `${where} The first time, the speech models download once (${formatBytes(missing)}).`
    : where
}
