import { memo, type ReactNode, type RefObject, useEffect, useMemo, useRef } from 'react'
import type { Code, Dimension, Note } from '../../../core/records/model/records'
import { Button } from '../../kit/Button'
import { Empty, Key } from '../../kit/states'
import { useHeld } from '../../kit/use-held'
import type { AgentBridge } from '../../kit/view'
import type { Playback } from '../playback/playback'
import { NoteEditor } from './NoteEditor'
import { NoteSummary } from './NoteSummary'
import { PlayingMark } from './PlayingMark'
import { type CodesById, codesById } from './tags'
import type { NoteChanges } from './use-note-changes'

interface NoteFeedProps {
  notes: readonly Note[]
  codes: readonly Code[]
  dimensions: readonly Dimension[]
  /** Id of the open Note. */
  selected: string | null
  playback: Playback
  /** The player is there and works. */
  seekable: boolean
  timed?: boolean
  /** There is a recording on this machine. */
  media?: boolean
  /** The open Note's tag field, for the page's T key. */
  tagField: RefObject<HTMLInputElement | null>
  /** Ids of Notes whose passage isn't in the text any more. */
  unplaced?: readonly string[]
  /** What to do first, in place of the Session's own hint. */
  empty?: ReactNode
  /** Stands under that hint. */
  next?: ReactNode
  onSelect(note: Note | null): void
  changes: NoteChanges
  agent: AgentBridge
  /** Puts a reference to the Note into the agent's input. */
  onAsk?: ((note: Note) => void) | undefined
}

interface NotesPaneProps extends NoteFeedProps {
  /** Where the Notes are written. */
  file: string
  onOpenFile(path: string): void
}

/** A page's Notes beside what they are about. */
export const NotesPane = ({ file, onOpenFile, ...feed }: NotesPaneProps) => (
  <div className="qm-notes-pane">
    <NoteFeed {...feed} />
    {feed.notes.length > 0 && (
      <Button kind="quiet" small onClick={() => onOpenFile(file)}>
        Open notes.yaml
      </Button>
    )}
  </div>
)

const ALL_PLACED: readonly string[] = []

/** The Notes as cards; the open one can be edited. */
function NoteFeed(props: NoteFeedProps) {
  const { notes, codes, dimensions, selected, playback, onSelect, changes, onAsk } = props
  const { timed = true, media = true, unplaced = ALL_PLACED } = props
  const byId = useMemo(() => codesById(codes), [codes])
  const list = useRef<HTMLDivElement>(null)
  const shown = useRef<string | null>(null)
  useEffect(() => {
    // The Notes were only out of sight: they stay where they were.
    if (shown.current === selected) return
    shown.current = selected
    const open = list.current?.querySelector<HTMLElement>('.qm-note-open')
    open?.scrollIntoView({ block: 'nearest' })
    // The card that was pressed gave way to it.
    if (document.activeElement === document.body) open?.focus({ preventScroll: true })
  }, [selected])

  const held = useHeld(notes, selected)
  if (held.length === 0) {
    return (
      <Empty title="No notes yet">
        <p>{props.empty ?? <FirstNote media={media} />}</p>
        {props.next}
      </Empty>
    )
  }
  return (
    <div ref={list} className="qm-notes">
      {held.map((note) =>
        note.id === selected ? (
          <NoteEditor
            key={note.id}
            note={note}
            isGone={!notes.includes(note)}
            codes={codes}
            byId={byId}
            dimensions={dimensions}
            playback={playback}
            seekable={props.seekable}
            timed={timed}
            media={media}
            unplaced={unplaced.includes(note.id)}
            tagField={props.tagField}
            onClose={() => onSelect(null)}
            changes={changes}
            agent={props.agent}
            onAsk={onAsk && (() => onAsk(note))}
          />
        ) : (
          <NoteCard
            key={note.id}
            note={note}
            codes={byId}
            dimensions={dimensions}
            playback={media ? playback : null}
            timed={timed}
            unplaced={unplaced.includes(note.id)}
            onSelect={onSelect}
          />
        ),
      )}
    </div>
  )
}

interface NoteCardProps {
  note: Note
  codes: CodesById
  dimensions: readonly Dimension[]
  playback: Playback | null
  timed: boolean
  unplaced: boolean
  onSelect(note: Note): void
}

const NoteCard = memo(function NoteCard({ playback, onSelect, ...summary }: NoteCardProps) {
  return (
    <button type="button" className="qm-note" onClick={() => onSelect(summary.note)}>
      {playback && <PlayingMark note={summary.note} playback={playback} />}
      <NoteSummary {...summary} />
    </button>
  )
})

const FirstNote = ({ media }: { media: boolean }) =>
  media ? (
    <>
      Type in the box below while you watch (<Key>N</Key>): the note gets the time you started
      typing. Select words in the transcript and press <Key>H</Key> to quote them, or drag a range
      on the timeline. Notes the agent adds show here too.
    </>
  ) : (
    <>
      Select words in the transcript and press <Key>H</Key> to quote them, or click a line and type
      in the box below (<Key>N</Key>): the note goes on that line. Notes the agent adds show here
      too.
    </>
  )
