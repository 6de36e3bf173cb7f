import type { Playback } from '../../playback/playback'
import type { EditedLine } from './lines'
import type { Edits } from './use-edits'

/** The same for every line. */
export interface LineContext {
  edits: Edits
  playback: Playback
  /** The recording is here, and the player works. */
  seekable: boolean
  timed: boolean
  media: boolean
  /** Id of the list of names that speaker fields suggest. */
  names: string
  /** Speakers in the order in which they first speak. */
  speakers: readonly (string | null)[]
  /** What a new speaker is called. */
  newSpeaker: string
  /** How many lines the line's speaker goes on for after it. */
  runRest(line: EditedLine): number
}
