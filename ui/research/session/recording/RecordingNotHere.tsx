/*
 * Shows an Empty state for a recording that can't play: whyNotHere picks a title and a line from
 * the recording's flags, and the caller's children follow beneath them.
 */
import type { ReactNode } from 'react'
import type { RecordingState } from '../../../../core/sessions/model/session'
import { Empty } from '../../../kit/states'

/** In the recording's place: why it doesn't play here, and what to do about it. */
export const RecordingNotHere = ({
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

/**
 * The first match returns: no recording at all, then a file that isn't missing, then the reasons
 * for a missing one. For a copy that is elsewhere without a known owner, the line begins with
 * Whoever made this Session.
 */
function whyNotHere(recording: RecordingState | null): [title: string, line: string] {
  if (!recording) return ['No recording', 'Drag one onto the window to import it.']
  const { missing, place, lfs, elsewhere, mode, owner, path } = recording
  if (!missing && place === 'cloud')
    return [
      'The recording is in the cloud',
      'The drive keeps it online only. Download it to play it here.',
    ]
  // Any place other than cloud lands here, so for a present recording this component fits only
  // while the file is still on its way.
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
