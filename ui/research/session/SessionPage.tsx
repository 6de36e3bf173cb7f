import { useEffect, useMemo, useRef, useState } from 'react'
import type { Code, Dimension, Note } from '../../../core/research/model/records'
import type { SessionRecord } from '../../../core/sessions/model/session'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../shell/ActionBar'
import { CtaButton } from '../../shell/journey/NextStep'
import { Button } from '../../shell/kit/Button'
import { readFlag, writeFlag } from '../../shell/kit/preferences'
import { useStable } from '../../shell/kit/use-stable'
import { isTypedIn, useViewKeys } from '../../shell/kit/use-view-keys'
import type { ViewProps } from '../../shell/view'
import { isTranscript } from '../notes/moments'
import { type ComposerHandle, NoteComposer, type NoteDraft } from '../notes/NoteComposer'
import { NoteFeed } from '../notes/NoteFeed'
import { Timeline } from '../notes/Timeline'
import { useNoteChanges } from '../notes/use-note-changes'
import { segmentAt } from './current-line'
import { usePlayback, usePlayed } from './playback/use-playback'
import { TextOnlyBanner } from './recording/TextOnlyBanner'
import { SessionHeader } from './SessionHeader'
import { SessionStage } from './SessionStage'
import { SessionTranscript } from './SessionTranscript'
import { FoldButton, SideTabs, SplitBody } from './SplitBody'
import { askAboutNote, askAboutSelection } from './session-references'
import './session.css'
import { lineDraft, rangeDraft } from './session-drafts'
import { pressSessionKey } from './session-keys'
import type { TranscriptMode } from './TranscriptPane'
import type { TranscriptSelection } from './transcript-selection'
import { useFocusMode } from './use-focus-mode'
import { usePlace } from './use-place'
import type { SessionData } from './use-session'

const FOLDED_KEY = 'layout.session.side.collapsed'
const NO_NOTES: readonly Note[] = []
const NO_CODES: readonly Code[] = []
const NO_DIMENSIONS: readonly Dimension[] = []
const NO_LINES: readonly TranscriptSegment[] = []

type Tab = 'notes' | 'transcript'

interface SessionPageProps extends ViewProps {
  data: SessionData
  session: SessionRecord
}

export function SessionPage(props: SessionPageProps) {
  const { data, session, target, visible, agent, onError } = props
  const { recording, transcription, timed } = session

  const playback = usePlayback()
  const failed = usePlayed(playback, ({ failed }) => failed)
  const playing = usePlayed(playback, ({ playing }) => playing)
  const duration = usePlayed(playback, ({ duration }) => duration) ?? recording?.duration ?? 0
  const playable = recording !== null && !recording.missing && recording.place === 'here'
  const seekable = playable && !failed
  const textOnly = !recording && session.hasTranscript

  const [tab, setTab] = useState<Tab>('notes')
  const [mode, setMode] = useState<TranscriptMode>('read')
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [draft, setDraft] = useState<NoteDraft | null>(null)
  const [folded, setFolded] = useState(() => readFlag(FOLDED_KEY))
  const [focus, setFocus] = useFocusMode(visible && playable)
  /** Where the researcher reads while there is no player. */
  const [cursor, setCursor] = useState<number | null>(null)
  const selection = useRef<TranscriptSelection | null>(null)
  const composer = useRef<ComposerHandle>(null)
  const tagField = useRef<HTMLInputElement>(null)

  const loaded = data.notes.data
  const notes = useMemo(() => loaded?.notes.filter(isTranscript) ?? NO_NOTES, [loaded])
  const codes = loaded?.codes ?? NO_CODES
  const dimensions = loaded?.dimensions ?? NO_DIMENSIONS
  const selected = notes.find(({ id }) => id === selectedId) ?? null
  const segments =
    transcription.state === 'done' ? (data.transcript?.segments ?? NO_LINES) : NO_LINES
  const changes = useNoteChanges({ owner: target, loaded, reload: data.notes.reload, onError })

  usePlace({
    at: props.at,
    position: props.position,
    playback,
    playable,
    cursor,
    onCursor: setCursor,
    onNote(id) {
      setSelectedId(id)
      setTab('notes')
    },
  })
  const page = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!visible) playback.pause()
    // The list or tab that was pressed to come here would keep Space and the arrows.
    else if (!isTypedIn(document.activeElement)) page.current?.focus({ preventScroll: true })
  }, [visible, playback])
  usePlayingMark(target, playing)

  const goTo = (time: number) => (playable ? playback.seek(time) : setCursor(time))
  const currentLine = () => {
    const at = segmentAt(segments, playable ? playback.time : (cursor ?? 0))
    return at === null ? undefined : segments[at]
  }
  const fold = (next: boolean) => {
    setFolded(next)
    writeFlag(FOLDED_KEY, next)
  }
  const focusComposer = () => {
    const hidden = folded && !focus
    if (hidden) fold(false)
    // A box that is only now unfolding is there on the next frame.
    if (hidden) requestAnimationFrame(() => composer.current?.focus())
    else composer.current?.focus()
  }
  const openNote = useStable((note: Note | null) => {
    setSelectedId(note?.id ?? null)
    setTab('notes')
    if (note?.anchor.kind === 'transcript') goTo(note.anchor.start)
  })
  const seekTo = useStable((line: TranscriptSegment) => {
    goTo(line.start)
    playback.play()
  })
  const attach = (draft: NoteDraft) => {
    getSelection()?.removeAllRanges()
    setDraft(draft)
    focusComposer()
  }
  const quoteNow = () => {
    const line = currentLine()
    if (selection.current) {
      const { anchor, quote, speaker } = selection.current
      attach({ anchor, quote, speaker })
    } else if (line) attach(lineDraft(line))
  }
  const askNote = (note: Note) => agent.ask(askAboutNote(session, note, loaded?.file))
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

  const transcript = (
    <SessionTranscript
      {...props}
      segments={segments}
      playback={playback}
      playable={playable}
      seekable={seekable}
      cursor={cursor ?? 0}
      notes={notes}
      selected={selectedId}
      mode={mode}
      onMode={setMode}
      onSeek={seekTo}
      onSelection={(now) => {
        selection.current = now
      }}
      onOpenNote={openNote}
      onQuote={quoteNow}
      onAsk={askNow}
    />
  )
  const feed = loaded && (
    <div className="qm-session-notes">
      <NoteFeed
        notes={notes}
        codes={codes}
        dimensions={dimensions}
        selected={selectedId}
        playback={playback}
        seekable={seekable}
        timed={timed}
        media={playable}
        tagField={tagField}
        onSelect={openNote}
        changes={changes}
        agent={agent}
        onAsk={askNote}
        next={<CtaButton cta={agent.next} />}
      />
      {notes.length > 0 && (
        <Button kind="quiet" small onClick={() => props.onOpenFile(loaded.file)}>
          Open notes.yaml
        </Button>
      )}
    </div>
  )
  const box = loaded && (duration > 0 || !playable) && (
    <NoteComposer
      ref={composer}
      codes={codes}
      playback={playback}
      draft={draft}
      onClearDraft={() => setDraft(null)}
      onSave={changes.create}
      onCreateCode={changes.createCode}
      anchorNow={
        playable
          ? undefined
          : () => {
              const { start = 0, end = 0 } = currentLine() ?? {}
              return { kind: 'transcript', start, end }
            }
      }
      timed={timed}
      placeholder={focus ? 'Type a note… (Enter) · # to tag' : undefined}
    />
  )
  const count = notes.length || null
  const foldButton = !focus && <FoldButton onFold={() => fold(true)} />

  return (
    <section
      ref={page}
      tabIndex={-1}
      className={`qm-view qm-session${focus ? ' qm-session-focus' : ''}`}
      hidden={!visible}
    >
      {!focus && (
        <>
          <ActionBar file={`${session.folder}/session.yaml`} {...props}>
            {playable && (
              <Button
                small
                shortcut="F"
                title="Focus mode: full screen with only the recording, its timeline and the Notes and Transcript (F)"
                onClick={() => setFocus(true)}
              >
                Focus
              </Button>
            )}
          </ActionBar>
          <SessionHeader {...props} playing={playing} />
        </>
      )}
      {textOnly ? (
        <SplitBody
          sideLabel="Notes"
          folded={folded}
          onFold={fold}
          stage={
            <>
              <TextOnlyBanner session={session} onError={onError} />
              {transcript}
            </>
          }
          side={
            <>
              <SideTabs tabs={[{ id: 'notes', label: 'Notes', detail: count }]} value="notes">
                {foldButton}
              </SideTabs>
              {feed}
              {box}
            </>
          }
        />
      ) : (
        <SplitBody
          folded={folded && !focus}
          onFold={fold}
          stage={
            <SessionStage
              data={data}
              target={target}
              playback={playback}
              playable={playable}
              focus={focus}
              onLeaveFocus={() => setFocus(false)}
              onError={onError}
            >
              {loaded && (
                <Timeline
                  notes={notes}
                  codes={codes}
                  duration={duration}
                  playback={playback}
                  selected={selectedId}
                  onSelect={openNote}
                  onRange={(range) => attach(rangeDraft(segments, range))}
                />
              )}
            </SessionStage>
          }
          side={
            <>
              <SideTabs<Tab>
                tabs={[
                  { id: 'notes', label: 'Notes', detail: count },
                  { id: 'transcript', label: 'Transcript', detail: progressOf(session) },
                ]}
                value={tab}
                onChange={setTab}
              >
                {foldButton}
              </SideTabs>
              {tab === 'notes' ? feed : transcript}
              {box}
            </>
          }
        />
      )}
    </section>
  )
}

function progressOf({ transcription: { state, progress } }: SessionRecord): string | null {
  if (state !== 'queued' && state !== 'running') return null
  return progress === null ? '…' : `${Math.round(progress * 100)}%`
}

/** While it plays, nobody may free up the recording's space. */
function usePlayingMark(target: string, playing: boolean): void {
  useEffect(() => {
    if (!playing) return
    const mark = (on: boolean) =>
      quillmoor.run('research', 'recordingPlaying', target, on).catch(() => {})
    mark(true)
    return () => void mark(false)
  }, [target, playing])
}
