import { useState, useSyncExternalStore } from 'react'
import { createPlayback, type Playback } from './playback'

/** The page's own playhead, as long as the page lives. */
export const usePlayback = (): Playback => useState(createPlayback)[0]

/**
 * What a component shows of the playhead. It is drawn again only when `read`
 * gives something else, so `read` gives plain values: the current line's index
 * rather than the time.
 */
export function usePlayed<T extends string | number | boolean | null>(
  playback: Playback,
  read: (playback: Playback) => T,
): T {
  return useSyncExternalStore(playback.subscribe, () => read(playback))
}
