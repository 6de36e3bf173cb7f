/*
 * Shows a Session's recording in a player or, where it can't play, a notice, with a download when
 * the recording is marked as `lfs`. The Notes' timeline comes in as children and stands after
 * either of them. The playback object is made outside and shared by the player, its controls and
 * the hook for linked files. In Focus mode a bar to leave it is added and the playback controls
 * are left out.
 */
import type { ReactNode } from 'react'
import { sessionRef } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { MediaFrame, PlaybackControls } from '../playback/MediaFrame'
import type { Playback } from '../playback/playback'
import { LfsDownload } from './recording/LfsDownload'
import { RecordingNotHere } from './recording/RecordingNotHere'
import { useLinkedFile } from './recording/use-download'
import type { SessionData } from './use-session'

interface SessionStageProps {
  data: SessionData
  target: string
  playback: Playback
  /**
   * Not enough by itself: without a loaded Session or a recording the notice is shown even when
   * this is true.
   */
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
  // Hooks have to run on every render, so this stands before the choice between player and notice
  // and is given null when there is no recording.
  useLinkedFile(recording, playback, reload)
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
            session={sessionRef(session)}
            recording={recording}
            onOpenElsewhere={() =>
              quillmoor.media.openRecording(sessionRef(session)).catch(onError)
            }
          >
            {!focus && <PlaybackControls playback={playback} />}
          </MediaFrame>
        ) : (
          <div className="qm-session-stage-notice">
            <RecordingNotHere recording={recording}>
              {recording?.lfs && <LfsDownload target={target} onDone={reload} onError={onError} />}
            </RecordingNotHere>
          </div>
        )}
        {children}
      </div>
    </div>
  )
}
