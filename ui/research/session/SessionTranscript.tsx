/*
 * Connects the transcript pane to a Session's data and to the commands that change it. It finds
 * the current line from the playback time or the cursor, then fills the pane with lines to read or
 * with the editor, depending on the mode. An edit goes out as a command, and the transcript that
 * comes back replaces the one in the data. Reading and editing share one ref for the place in the
 * text, so on a switch the old lines have to be gone before the new ones mount.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { Note } from '../../../core/records/model/records'
import type { SessionRecord } from '../../../core/sessions/model/session'
import {
  TRANSCRIPT_FILE,
  type TranscriptEdit,
  type TranscriptSegment,
} from '../../../core/sessions/model/transcript'
import { quillmoor } from '../../bridge/quillmoor'
import { succeeds } from '../../kit/succeeds'
import type { ViewProps } from '../../kit/view'
import type { Playback } from '../playback/playback'
import { usePlayed } from '../playback/use-playback'
import { segmentAt } from './current-line'
import { TranscriptLines } from './TranscriptLines'
import { type TranscriptMode, TranscriptPane } from './TranscriptPane'
import { TranscriptEditor } from './transcript-editor/TranscriptEditor'
import type { TranscriptSelection } from './transcript-selection'
import type { LinesPlace } from './use-lines-place'
import type { SessionData } from './use-session'

interface SessionTranscriptProps
  extends Pick<ViewProps, 'target' | 'agent' | 'onOpenFile' | 'onError'> {
  data: SessionData
  session: SessionRecord
  segments: readonly TranscriptSegment[]
  playback: Playback
  playable: boolean
  /**
   * While this is false, entering a line in the editor also goes to it; while it is true, the
   * editor leaves the playback where it is.
   */
  seekable: boolean
  /** Where the researcher reads while there is no player. */
  cursor: number
  notes: readonly Note[]
  /** Id of the open Note. */
  selected: string | null
  mode: TranscriptMode
  onMode(mode: TranscriptMode): void
  onGoTo(line: TranscriptSegment): void
  onSelection(selection: TranscriptSelection | null): void
  onOpenNote(note: Note): void
  onQuote(): void
  onAsk(): void
}

/** The transcript of a Session's page, wherever it stands there. */
export function SessionTranscript(props: SessionTranscriptProps) {
  const { data, session, target, segments, playback, playable, mode, onError } = props
  // Without a playable recording the time says nothing, so the cursor takes its place. The result
  // can be null: after a line that ends at 10 seconds, with no later one begun, it stays current
  // up to 12 and then no line is.
  const current = usePlayed(playback, ({ time }) =>
    segmentAt(segments, playable ? time : props.cursor),
  )
  // A ref, since it has to outlive the lines that go and be there for those that come, and writing
  // to it needs no render.
  const place = useRef<LinesPlace>(null)
  const send = (work: Promise<unknown>) => succeeds(work, onError)
  // The data is set only once the command has succeeded, so after a failed edit the transcript
  // stays as it was.
  const edit = (change: TranscriptEdit) =>
    send(editTranscript(target, change).then(data.setTranscript))
  // What reading and editing have in common, gathered once so that both begin from the same
  // segments, current line and place.
  const reading = {
    segments,
    current,
    place,
    playback,
    seekable: props.seekable,
    timed: session.timed,
    media: playable,
  }
  return (
    <TranscriptPane
      session={session}
      transcript={data.transcript}
      error={data.transcriptError}
      engine={data.engine}
      playable={playable}
      transcribable={session.recording?.missing === false}
      mode={mode}
      onMode={props.onMode}
      onOpenFile={() => props.onOpenFile(`${session.folder}/${TRANSCRIPT_FILE}`)}
      onTranscribe={() => send(quillmoor.run('research', 'transcribeSession', target))}
      onAddSpeakers={() => send(quillmoor.run('research', 'addSpeakers', target))}
      onCancel={(job) => send(quillmoor.jobs.cancel(job))}
    >
      <OnceOthersAreGone key={mode}>
        {() =>
          mode === 'edit' ? (
            <TranscriptEditor
              {...reading}
              // A recording that plays goes on: who corrects listens.
              onLine={(line) => !props.seekable && props.onGoTo(line)}
              onEdit={edit}
            />
          ) : (
            <TranscriptLines
              {...reading}
              notes={props.notes}
              codes={data.notes.data?.codes ?? []}
              selected={props.selected}
              onGoTo={props.onGoTo}
              onSelection={props.onSelection}
              onOpenNote={props.onOpenNote}
              onQuote={props.onQuote}
              agent={props.agent}
              onAsk={props.onAsk}
            />
          )
        }
      </OnceOthersAreGone>
    </TranscriptPane>
  )
}

/** The lines that were there tell as they go where somebody read: only then can others begin there. */
function OnceOthersAreGone({ children }: { children(): ReactNode }) {
  // False on the first render, so nothing of the new lines is mounted in the commit that removes
  // the old ones. The key on the mode makes a new instance at each switch, which starts from false
  // again.
  const [gone, setGone] = useState(false)
  // A layout effect runs after the old lines are removed and before the browser paints, so the
  // second render brings the new lines without an empty frame. Children is a function for the same
  // reason: its elements are made only then.
  useLayoutEffect(() => setGone(true), [])
  return gone && children()
}

/** Gives the whole transcript as it is after the edit. */
function editTranscript(target: string, edit: TranscriptEdit) {
  // Merging and splitting speakers have commands of their own, with their values passed one by
  // one. What remains goes to the general command with the edit as a whole.
  if (edit.kind === 'mergeSpeakers')
    return quillmoor.run('research', 'mergeSpeakers', target, edit.from, edit.into)
  if (edit.kind === 'splitSpeaker') {
    const { index, was, speaker } = edit
    return quillmoor.run('research', 'splitFromHere', target, { index, was }, speaker)
  }
  return quillmoor.run('research', 'editTranscript', target, edit)
}
