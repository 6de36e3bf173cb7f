import { keyName } from '../../desktop/keys'
import { type NoteKeys, pressNoteKey } from '../notes/note-keys'
import { type Playback, SKIP_SECONDS } from '../playback/playback'

export interface SessionKeys extends NoteKeys {
  playback: Playback
  /** The Session fills the screen. */
  focus: boolean
  /** The recording is on this machine. */
  playable: boolean
  setFocus(on: boolean): void
  tab: 'notes' | 'transcript'
  showTab(tab: 'notes' | 'transcript'): void
}

/** Acts on a free key press; false when the key means nothing here. */
export function pressSessionKey(event: KeyboardEvent, page: SessionKeys): boolean {
  const { key } = event
  const letter = keyName(event)
  if (page.focus && key === 'Escape') page.setFocus(false)
  else if (page.focus && letter === 'T') page.showTab('transcript')
  // Whoever sees the Notes presses it to write one, as outside of this mode.
  else if (page.focus && letter === 'N' && page.tab !== 'notes') page.showTab('notes')
  else if (page.focus && key === 'Enter') page.focusComposer()
  else if (!page.focus && letter === 'F' && page.playable) page.setFocus(true)
  else if (pressNoteKey(event, page)) return true
  else if (!page.playback.media.current) return false
  else if (key === ' ') page.playback.toggle()
  else if (key === 'ArrowLeft') page.playback.skip(-SKIP_SECONDS)
  else if (key === 'ArrowRight') page.playback.skip(SKIP_SECONDS)
  else return false
  return true
}
