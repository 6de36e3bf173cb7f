import { isGuessedFormat } from '../model/playable'
import type { RecordingState } from '../model/session'
import { probeMedia } from './probe'

/**
 * How long a recording is, for who has a moment in it. Earlier versions took a guess for the length of an
 * MP3: where the moment lies after that, the recording itself is asked.
 */
export async function lengthForMoment(
  recording: RecordingState | null | undefined,
  moment: number,
): Promise<number | null> {
  if (!recording) return null
  const { absolutePath, duration, missing, place } = recording
  const isSure = duration === null || moment <= duration || !isGuessedFormat(absolutePath)
  if (isSure || missing || place !== 'here') return duration
  return probeMedia(absolutePath).then(
    (info) => info.duration,
    () => duration,
  )
}
