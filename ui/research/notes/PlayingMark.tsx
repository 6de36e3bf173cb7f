import type { Note } from '../../../core/records/model/records'
import type { Playback } from '../playback/playback'
import { usePlayed } from '../playback/use-playback'
import { playingNote } from './moments'

/** Lights up the card it begins while the Note's moment plays, without drawing the card again. */
export function PlayingMark({ note, playback }: { note: Note; playback: Playback }) {
  const playing = usePlayed(playback, ({ time }) => playingNote(note, time))
  return playing && <i className="qm-note-playing" />
}
