/*
 * Holds the state of one Session's page and returns it with the actions that the mouse and the
 * keys share. A moment in time ties it together: goTo sends it to the playback and, without a
 * playable recording, to `cursor` too; timeNow reads it back from whichever applies, and the
 * current line and a new Note's anchor follow from that. Quotes of lines, selected words and
 * timeline ranges all pass through attach, which stores the draft before it leads to the composer.
 * usePlace carries out requests from outside with the same state.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import type { Code, Dimension, Note, TranscriptAnchor } from '../../../core/records/model/records'
import type { SessionRecord } from '../../../core/sessions/model/session'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { quillmoor } from '../../bridge/quillmoor'
import { readFlag, writeFlag } from '../../kit/preferences'
import { useKept } from '../../kit/use-kept'
import { useStable } from '../../kit/use-stable'
import { useViewKeys } from '../../kit/use-view-keys'
import type { ViewProps } from '../../kit/view'
import { isTranscript, momentAt } from '../notes/moments'
import type { ComposerHandle, NoteDraft } from '../notes/NoteComposer'
import type { TimeRange } from '../notes/NotesTimeline'
import { useAgentNotes } from '../notes/use-agent-notes'
import { useNoteChanges } from '../notes/use-note-changes'
import { usePlayback, usePlayed } from '../playback/use-playback'
import { segmentAt } from './current-line'
import { lineDraft, rangeDraft } from './session-drafts'
import { pressSessionKey } from './session-keys'
import { askAboutSelection, askAboutSessionNote } from './session-references'
import type { TranscriptMode } from './TranscriptPane'
import type { TranscriptSelection } from './transcript-selection'
import { useFocusMode } from './use-focus-mode'
import { usePlace } from './use-place'
import type { SessionData } from './use-session'

const FOLDED_KEY = 'layout.session.side.collapsed'
/**
 * Each empty case has one array for good: a fresh `[]` on every render would look like new data to
 * whatever compares by identity, such as an effect that depends on `segments`.
 */
const NO_NOTES: readonly Note[] = []
const NO_CODES: readonly Code[] = []
const NO_DIMENSIONS: readonly Dimension[] = []
const NO_LINES: readonly TranscriptSegment[] = []

export type SideTab = 'notes' | 'transcript'

export interface SessionPageProps extends ViewProps {
  data: SessionData
  session: SessionRecord
}

/** What the page of a Session remembers, and what can be done on it with the mouse and with keys. */
export function useSessionPage(props: SessionPageProps) {
  const { data, session, target, visible, agent, onError } = props
  const { recording, transcription } = session

  const playback = usePlayback()
  const failed = usePlayed(playback, ({ failed }) => failed)
  const playing = usePlayed(playback, ({ playing }) => playing)
  // The player's own duration comes first, then the one in the record, then 0. As `??` passes over
  // null and undefined only, a 0 from the player is kept.
  const duration = usePlayed(playback, ({ duration }) => duration) ?? recording?.duration ?? 0
  // Says where the recording is, not whether it plays: when the player fails this stays true, and
  // only `seekable` turns false.
  const playable = recording !== null && !recording.missing && recording.place === 'here'
  /** Else the lines are read like those of a Session without a recording. */
  const seekable = playable && !failed

  const [tab, setTab] = useState<SideTab>('notes')
  const [mode, setMode] = useState<TranscriptMode>('read')
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [draft, setDraft] = useKept<NoteDraft | null>(`draft ${target}`, null)
  // Read from the preferences on the first render only; after that `fold` changes the state and
  // the stored flag together.
  const [folded, setFolded] = useState(() => readFlag(FOLDED_KEY))
  const [focus, setFocus] = useFocusMode(visible && playable)
  /** Where the researcher reads while there is no player. */
  const [cursor, setCursor] = useState<number | null>(null)
  // A ref, so a changing selection doesn't draw the page again. Quoting and asking read it at the
  // moment they are called.
  const selection = useRef<TranscriptSelection | null>(null)
  const composer = useRef<ComposerHandle>(null)
  const tagField = useRef<HTMLInputElement>(null)

  const loaded = data.notes.data
  const notes = useMemo(() => loaded?.notes.filter(isTranscript) ?? NO_NOTES, [loaded])
  const codes = loaded?.codes ?? NO_CODES
  const dimensions = loaded?.dimensions ?? NO_DIMENSIONS
  // Looked up anew on each render: if the Note is no longer among `notes`, this is null even
  // though `selectedId` still has its id.
  const selected = notes.find(({ id }) => id === selectedId) ?? null
  // Lines count only once the transcription is done; in any other state the page has none, even if
  // a transcript was read.
  const segments =
    transcription.state === 'done' ? (data.transcript?.segments ?? NO_LINES) : NO_LINES
  const changes = useNoteChanges({ owner: target, loaded, reload: data.notes.reload, onError })
  useAgentNotes(visible, loaded?.notes)

  usePlace({
    at: props.at,
    position: props.position,
    playback,
    playable,
    cursor,
    onCursor: setCursor,
    // Only opens the Note. The time to go to is in the same request, and usePlace sees to it.
    onNote(id) {
      setSelectedId(id)
      setTab('notes')
    },
  })
  useEffect(() => {
    if (!visible) playback.pause()
  }, [visible, playback])
  // A cursor that is already set wins: with the playback at 90, null becomes 90 but 30 stays 30.
  // The effects of usePlace run before this one, so a place requested in the same render is
  // already in `now`.
  useEffect(() => {
    // Where it was heard last is where to read.
    if (playable) setCursor(null)
    else if (playback.time > 0) setCursor((now) => now ?? playback.time)
  }, [playable, playback])
  usePlayingMark(target, playing)

  const goTo = (time: number) => {
    playback.seek(time)
    if (!playable) setCursor(time)
  }
  /** Also on a recording that can't be played: its timeline and the lines lead there. */
  const timeNow = () => (playable ? playback.time : (cursor ?? 0))
  const currentLine = () => {
    const at = segmentAt(segments, timeNow())
    return at === null ? undefined : segments[at]
  }
  /** The one that the arrows have led to. A paused recording stays where it is all the same. */
  const lineWithKeyboard = () => {
    // `data-line` is an index into `segments`, so the rows must be numbered by that same array.
    // With the focus outside a row there is no line.
    const row = document.activeElement?.closest<HTMLElement>('[data-line]')
    return row ? segments[Number(row.dataset.line)] : undefined
  }
  const fold = (next: boolean) => {
    setFolded(next)
    writeFlag(FOLDED_KEY, next)
  }
  const focusComposer = () => {
    // Must come before the composer takes the focus, as the line is found through the focused
    // element. Where the recording can't be sought, its start becomes the moment for the new Note.
    const line = lineWithKeyboard()
    if (line && !seekable) goTo(line.start)
    // In focus mode a folded side doesn't count as hidden, and the stored flag is left alone.
    const hidden = folded && !focus
    if (hidden) fold(false)
    // A box that is only now unfolding is there on the next frame.
    if (hidden) requestAnimationFrame(() => composer.current?.focus())
    else composer.current?.focus()
  }
  // Null clears the selection but still shows the Notes tab. The time moves only for a Note
  // anchored in the transcript.
  const openNote = useStable((note: Note | null) => {
    setSelectedId(note?.id ?? null)
    setTab('notes')
    if (note?.anchor.kind === 'transcript') goTo(note.anchor.start)
  })
  const goToLine = useStable((line: TranscriptSegment) => goTo(line.start))
  // Callers build the draft first, since the browser's selection is dropped here.
  const attach = (draft: NoteDraft) => {
    getSelection()?.removeAllRanges()
    setDraft(() => draft)
    focusComposer()
  }
  // Selected words go before the line with the keyboard focus, and that goes before the line at
  // the current time. With none of them nothing happens.
  const quoteNow = () => {
    const line = lineWithKeyboard() ?? currentLine()
    if (selection.current) {
      const { anchor, quote, speaker } = selection.current
      attach({ anchor, quote, speaker })
    } else if (line) attach(lineDraft(line))
  }
  const askNote = (note: Note) => agent.ask(askAboutSessionNote(session, note, loaded?.file))
  // Selected words go before the open Note; with neither, nothing is asked.
  const askNow = () => {
    if (!agent.ready) return
    if (selection.current) agent.ask(askAboutSelection(session, notes, selection.current))
    else if (selected) askNote(selected)
  }

  useViewKeys(visible, (event) => {
    const known = pressSessionKey(event, {
      playback,
      playable,
      focus,
      setFocus,
      tab,
      showTab: setTab,
      open: selected !== null,
      codes,
      dimensions,
      toggleTag: (tag) => selected && changes.toggleTag(selected, tag),
      focusComposer,
      quote: quoteNow,
      askAgent: askNow,
      focusTags: () => tagField.current?.focus({ preventScroll: true }),
      close: () => setSelectedId(null),
    })
    if (known) event.preventDefault()
  })

  return {
    playback,
    playing,
    duration,
    playable,
    seekable,
    segments,
    notes,
    codes,
    dimensions,
    changes,
    tab,
    setTab,
    mode,
    setMode,
    selectedId,
    draft,
    clearDraft: () => setDraft(() => null),
    folded,
    fold,
    focus,
    setFocus,
    cursor: cursor ?? 0,
    composer,
    tagField,
    openNote,
    goToLine,
    setSelection: (now: TranscriptSelection | null) => {
      selection.current = now
    },
    quoteNow,
    noteRange: (range: TimeRange) => attach(rangeDraft(segments, range)),
    /** Where a Note typed now belongs while nothing plays. */
    lineAnchor: (): TranscriptAnchor => {
      // The Note gets the whole line: at 12, in a line from 10 to 14, the anchor is 10 to 14.
      // Without a line it is the moment alone.
      const line = currentLine()
      return line ? { kind: 'transcript', start: line.start, end: line.end } : momentAt(timeNow())
    },
    askNote,
    askNow,
  }
}

/** While it plays, nobody may free up the recording's space. */
function usePlayingMark(target: string, playing: boolean): void {
  // The cleanup takes the mark away on a pause, on leaving the page and on a change of target,
  // where the old one is cleared before the new one is set. A mark that fails is ignored, so
  // playing goes on.
  useEffect(() => {
    if (!playing) return
    const mark = (on: boolean) =>
      quillmoor.run('research', 'recordingPlaying', target, on).catch(() => {})
    mark(true)
    return () => void mark(false)
  }, [target, playing])
}
