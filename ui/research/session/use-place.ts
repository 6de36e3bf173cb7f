import { useEffect, useLayoutEffect, useRef } from 'react'
import type { ViewProps } from '../../kit/view'
import type { Playback } from '../playback/playback'

interface Reading extends Pick<ViewProps, 'at' | 'position'> {
  playback: Playback
  /** There is a player, or will be once the page is drawn. */
  playable: boolean
  /** Where the researcher reads while there is none. */
  cursor: number | null
  onCursor(time: number): void
  onNote(id: string): void
}

/** Goes where the page was asked to go, once; and tells where it stands. */
export function usePlace(reading: Reading): void {
  const { at, position, playback, playable, cursor, onCursor, onNote } = reading
  const pending = useRef(at)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request to go somewhere is a new object
  useLayoutEffect(() => {
    pending.current = at
    if (at?.note) onNote(at.note)
  }, [at])

  useEffect(() => {
    const place = pending.current
    if (!place || (playable && !playback.media.current)) return
    pending.current = undefined
    if (!playable) return onCursor(place.time)
    playback.seek(place.time)
    if (place.play) playback.play()
  })

  useEffect(() => {
    position.current = () => {
      const time = playable ? playback.media.current && playback.time : cursor
      return time === null ? undefined : { time }
    }
    return () => {
      position.current = null
    }
  }, [position, playback, playable, cursor])
}
