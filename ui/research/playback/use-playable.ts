import { useEffect, useState } from 'react'
import { isGuessedFormat, type Playable } from '../../../core/sessions/model/playable'
import type { RecordingState } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'

interface Found {
  /** The file that it was said of. */
  file: string
  /** Null when nobody could tell. */
  playable: Playable | null
}

/**
 * What plays of a Session's recording, as a version for its address. It is null until a copy is there
 * for a file in which the player would only guess each moment; any other plays at once.
 */
export function usePlayable(
  session: string,
  { path, size, writtenAt }: RecordingState,
): { version: string | null; playable: Playable | null } {
  const file = `${size}-${writtenAt}`
  const [found, setFound] = useState<Found | null>(null)
  useEffect(() => {
    let isLeft = false
    const ask = async (last: boolean) => {
      const playable = await quillmoor.media.playable(session, last).catch(() => null)
      if (isLeft) return
      setFound({ file, playable })
      if (playable?.more) await ask(true)
    }
    void ask(false)
    return () => {
      isLeft = true
    }
  }, [session, file])
  const known = found?.file === file ? found : null
  if (!known && isGuessedFormat(path)) return { version: null, playable: null }
  const copy = known?.playable?.copy
  return { version: copy ? `${file}&copy=${copy}` : file, playable: known?.playable ?? null }
}
