/*
 * Draws an info button whose popover tells what a Session was made from: its recording, else the
 * text transcript it was imported from, else a hint to import one. The open state is local,
 * toggled by the button and cleared by the popover's onClose. For a missing recording, whyMissing
 * turns the state's flags into one sentence.
 */
import { useState } from 'react'
import { formatDuration } from '../../../../core/base/time'
import type { RecordingState, SessionRecord } from '../../../../core/sessions/model/session'
import { IconButton } from '../../../kit/Button'
import { Icon } from '../../../kit/icons/Icon'
import { Popover } from '../../../kit/Popover'
import './recording.css'

/** The button that tells about the file behind a Session. */
export function RecordingInfo({ session }: { session: SessionRecord }) {
  const [open, setOpen] = useState(false)
  const { id, folder, recording, transcriptOrigin: origin } = session
  // A recording wins over a transcript, as in the popover's body. With neither, path is undefined
  // and place falls back to the folder and id.
  const path = recording?.path ?? origin?.path
  // The slash keeps out a sibling folder with the same beginning: for the folder talks/a, the path
  // talks/ab/x.mp4 is not inside.
  const inside = path?.startsWith(`${folder}/`)
  // A path inside the folder already shows it, so the id is enough. Otherwise both are joined, as
  // in talks/a · 7, and an empty one is dropped with its separator.
  const place = inside ? id && `Session ${id}` : [folder, id].filter(Boolean).join(' · ')
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Recording"
      className="qm-recording-info"
      trigger={
        <IconButton
          icon="info"
          size={14}
          label="About the recording"
          aria-expanded={open}
          className={recording?.missing ? 'qm-missing' : ''}
          onClick={() => setOpen(!open)}
        />
      }
    >
      <h2>{origin && !recording ? 'Transcript' : 'Recording'}</h2>
      {recording ? (
        <RecordingFile recording={recording} />
      ) : origin ? (
        <div className="qm-recording-file">
          <Icon name="file" />
          <div>
            <strong>{origin.original}</strong>
            <p>
              No recording: imported from a text transcript{!session.timed && ' without times'}. The
              original is kept beside it.
            </p>
            <code>{origin.path}</code>
          </div>
        </div>
      ) : (
        <p>No recording. Drag one onto the window to import it.</p>
      )}
      {place && <p className="qm-quiet-text">{place}</p>}
    </Popover>
  )
}

function RecordingFile({ recording }: { recording: RecordingState }) {
  const { kind, original, path, absolutePath, mode, missing } = recording
  const facts = [
    kind === 'audio' ? 'Audio' : 'Video',
    formatDuration(recording.duration),
    mode === 'copy' ? 'copied into the Workspace' : 'referenced in place',
  ]
  return (
    <div className={`qm-recording-file${missing ? ' qm-missing' : ''}`}>
      <Icon name={kind === 'audio' ? 'play' : 'video'} />
      <div>
        <strong>{original}</strong>
        <p>{facts.filter(Boolean).join(' · ')}</p>
        <code title={absolutePath}>{path}</code>
        {missing && <p>{whyMissing(recording)}</p>}
      </div>
    </div>
  )
}

/**
 * The first match wins, so the order matters: a ready sentence in leadsOut beats the flags, and a
 * file in LFS is told as such even when elsewhere is set too.
 */
function whyMissing({ lfs, elsewhere, mode, owner, leadsOut }: RecordingState): string {
  if (leadsOut) return leadsOut
  if (lfs) return 'The file is in git LFS, not downloaded to this Mac yet.'
  if (elsewhere && mode === 'copy') {
    const place = owner ? `${owner}'s Mac` : 'another Mac'
    return `The file is on ${place}: recordings stay out of git unless Settings › Recordings in git (LFS) is on.`
  }
  // Copies were answered above, so this is about a recording that is only linked.
  if (elsewhere)
    return "The file is on another Mac, or a drive that isn't connected. Whoever has it can copy it into the Workspace."
  return 'The file is missing. Put it back at this path, or import the recording again.'
}
