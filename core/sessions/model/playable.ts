/**
 * What plays in a recording's place: `times` is the recording itself, packed anew so that each moment
 * is found; `sound` has its sound made anew, too.
 */
export const COPY_KINDS = ['times', 'sound'] as const
export type CopyKind = (typeof COPY_KINDS)[number]

/** What the player of a Session's page needs to know of a recording. */
export interface Playable {
  /** Null where the recording plays itself. */
  copy: CopyKind | null
  /** A better copy may come: ask again for the last answer. */
  more: boolean
  /** What there is to see and to hear, whether or not it can be played. */
  video: boolean
  audio: boolean
}

/** In these a player can't find each moment, so it waits until it has a copy. */
export const isGuessedFormat = (path: string): boolean =>
  /\.(?:mp3|aac|webm|mkv|og[ga]|opus)$/i.test(path)
