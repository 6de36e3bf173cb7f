import type { ReactNode } from 'react'
import { type RecordingState, sessionRef } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { MediaFrame, PlaybackControls } from '../playback/MediaFrame'
import type { Playback } from '../playback/playback'
import { LfsDownload } from './recording/LfsDownload'
import type { SessionData } from './use-session'

interface SessionStageProps {
  data: SessionData
  target: string
  playback: Playback
  playable: boolean
  focus: boolean
  onLeaveFocus(): void
  onError(problem: unknown): void
  /** The Notes over the recording. */
  children: ReactNode
}

/** The recording, or why it doesn't play here. */
export function SessionStage(props: SessionStageProps) {
  const { data, target, playback, playable, focus, onLeaveFocus, onError, children } = props
  const { data: session, reload } = data.session
  const recording = session?.recording ?? null
  return (
    <div className="qm-session-stage">
      {focus && (
        <div className="qm-session-stage-bar">
          <Button small shortcut="Esc" title="Leave Focus mode (Esc)" onClick={onLeaveFocus}>
            Leave
          </Button>
        </div>
      )}
      <div className="qm-session-stage-middle">
        {session && recording && playable ? (
          <MediaFrame
            playback={playback}
            src={quillmoor.media.recordingUrl(sessionRef(session))}
            kind={recording.kind}
            knownDuration={recording.duration}
            onOpenElsewhere={() =>
              quillmoor.media.openRecording(sessionRef(session)).catch(onError)
            }
          >
            {!focus && <PlaybackControls playback={playback} />}
          </MediaFrame>
        ) : (
          <div className="qm-session-stage-notice">
            <NotHere recording={recording}>
              {recording?.lfs && <LfsDownload target={target} onDone={reload} onError={onError} />}
            </NotHere>
          </div>
        )}
        {children}
      </div>
    </div>
  )
}

const NotHere = ({
  recording,
  children,
}: {
  recording: RecordingState | null
  children: ReactNode
}) => {
  const [title, line] = whyNotHere(recording)
  return (
    <Empty title={title}>
      <p>{line}</p>
      {children}
    </Empty>
  )
}

function whyNotHere(recording: RecordingState | null): [title: string, line: string] {
  if (!recording) return ['No recording', 'Drag one onto the window to import it.']
  const { missing, place, lfs, elsewhere, mode, owner, path } = recording
  if (!missing && place === 'cloud')
    return [
      'The recording is in the cloud',
      'The drive keeps it online only. Download it to play it here.',
    ]
  if (!missing)
    return [
      'Downloading the recording…',
      'The drive keeps it online until it is opened, and is bringing it to this Mac now. It plays here once it is in.',
    ]
  const another = 'Recording on another Mac'
  if (lfs)
    return [
      another,
      "It is in git LFS on your team's host, not on this Mac yet. Download it to play it here.",
    ]
  if (elsewhere && mode === 'copy')
    return [
      another,
      `${owner ?? 'Whoever made this Session'} has it: recordings stay out of git, so the Session, its transcript and Notes came without it. Once Settings › Recordings in git (LFS) is on, their next Sync sends it.`,
    ]
  if (elsewhere)
    return [
      another,
      `It is linked from ${path}, which isn't on this Mac. Whoever has it can open this Session and choose Copy into the Workspace; it plays here once the copy has synced.`,
    ]
  return ['The recording is missing', `Put it back at ${path}, or import the recording again.`]
}
