import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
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

/**
 * The address that the player takes the recording from. A file may still be copied when its page
 * opens: what was taken of it then can't be played, or ends early, and the player keeps it by its
 * address. So that is another one once the file has changed and nothing plays. Without a version there
 * is nothing to play yet.
 */
export function useWholeFile(
  playback: Playback,
  src: string,
  version: string | null,
): string | undefined {
  const playing = usePlayed(playback, ({ playing }) => playing)
  const [taken, take] = useState(version)
  // Who presses Play while there is nothing yet hears it as soon as there is.
  if ((!playing || taken === null) && taken !== version) take(version)
  const address = taken === null ? undefined : `${src}?${taken}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address begins at its start
  useLayoutEffect(() => {
    const { media, time } = playback
    if (media.current && time > 0) media.current.currentTime = time
  }, [address, playback])
  return address
}
