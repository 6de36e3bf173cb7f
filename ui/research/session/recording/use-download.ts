import { useEffect, useRef } from 'react'
import type { RecordingState, SessionRecord } from '../../../../core/sessions/model/session'
import { quillmoor } from '../../../bridge/quillmoor'
import type { WorkspaceData } from '../../../kit/use-workspace-data'
import type { Playback } from '../../playback/playback'
import { usePlayed } from '../../playback/use-playback'

const POLL_MS = 5000

/** Brings a recording from the cloud once, and follows it on its way. */
export function useDownload(target: string, { data, reload }: WorkspaceData<SessionRecord>): void {
  const asked = useRef<string | null>(null)
  const recording = data?.recording
  const place = recording && !recording.missing ? recording.place : 'here'
  useEffect(() => {
    if (place === 'cloud' && asked.current !== target) {
      // Whoever frees up the space from this page doesn't want it back at once.
      asked.current = target
      quillmoor.run('research', 'downloadRecording', target).then(reload, () => {})
    }
    if (place !== 'downloading') return
    const timer = setInterval(reload, POLL_MS)
    return () => clearInterval(timer)
  }, [place, target, reload])
}

/**
 * A linked recording that can't be played may still be copied, or its drive be plugged in again, and
 * nobody tells of changes out there.
 */
export function useLinkedFile(
  recording: RecordingState | null,
  playback: Playback,
  reload: () => unknown,
): void {
  const failed = usePlayed(playback, ({ failed }) => failed)
  const looks = recording?.mode === 'reference' && (failed || recording.missing)
  useEffect(() => {
    if (!looks) return
    const timer = setInterval(reload, POLL_MS)
    return () => clearInterval(timer)
  }, [looks, reload])
}
