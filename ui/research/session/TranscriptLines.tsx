/*
 * Shows the lines of a transcript with the marks of the Notes on them, and turns presses, keys and
 * selected words into actions. One box handles the events for all lines: it finds a line by its
 * data-line attribute, an index into the segments, and then plays from it, opens a Note or moves
 * the focus. The view follows the current line until the reader scrolls or walks away during
 * playback; going to a line or pressing the button at the end takes it up again. Selected words
 * bring up a bar to quote, ask about or play them.
 */
import { type KeyboardEvent, type RefObject, useMemo, useRef, useState } from 'react'
import { clock } from '../../../core/base/time'
import type { Code, Note } from '../../../core/records/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { keepEqual } from '../../kit/keep-equal'
import { Empty } from '../../kit/states'
import type { AgentBridge } from '../../kit/view'
import { QuoteBar } from '../kit/QuoteBar'
import { useSelectedWords } from '../kit/use-selected-words'
import { hasSelectedWords, pressedNote } from '../notes/NoteMark'
import { codesById } from '../notes/tags'
import type { Playback } from '../playback/playback'
import { Lines } from './Lines'
import './transcript-lines.css'
import { type LineMark, lineMarks } from './transcript-marks'
import { readSelection, type TranscriptSelection } from './transcript-selection'
import { useFollowing } from './use-following'
import { type LinesPlace, useLinesPlace } from './use-lines-place'

interface TranscriptLinesProps {
  segments: readonly TranscriptSegment[]
  /** Index of the line heard, or stood on. */
  current: number | null
  place: RefObject<LinesPlace | null>
  playback: Playback
  /**
   * The Play button for selected words is there whenever there is media, but can be pressed only
   * while this is true.
   */
  seekable: boolean
  /** There is a recording on this machine. */
  media: boolean
  timed: boolean
  notes: readonly Note[]
  codes: readonly Code[]
  /** Id of the open Note. */
  selected: string | null
  onGoTo(line: TranscriptSegment): void
  onSelection(selection: TranscriptSelection | null): void
  onOpenNote(note: Note): void
  onQuote(): void
  agent: AgentBridge
  onAsk(): void
}

/** The transcript to read along, to play from and to quote. */
export function TranscriptLines(props: TranscriptLinesProps) {
  const { segments, current, playback, seekable, media, timed, notes, selected } = props
  const box = useRef<HTMLDivElement>(null)
  // Depends on the codes alone, so a render for each new current line doesn't build the map again.
  const byId = useMemo(() => codesById(props.codes), [props.codes])
  const marks = useLineMarks(segments, notes)
  const selection = useSelectedWords(
    box,
    (lines) => readSelection(lines, segments),
    props.onSelection,
  )
  // The place the lines before left behind, read once at mount. State keeps that first value even
  // when the ref is written later, and both the lines needed at first and the following below rest
  // on it.
  const [start] = useState(props.place.current)
  useLinesPlace(box, props.place)
  // The last argument is true when a place was left behind and nothing plays: there is somewhere
  // to come back to, and no playback to keep up with.
  const [following, setFollowing] = useFollowing(
    box,
    segments,
    current,
    playback,
    start !== null && !playback.playing,
  )
  // Stands after the hooks, because React needs them in the same order on each render, with or
  // without lines.
  if (segments.length === 0) {
    return (
      <Empty title="Nothing was said">
        <p>The transcription found no speech in this recording.</p>
      </Empty>
    )
  }

  // Plays from the line around the target and tells whether there was one. A target outside the
  // lines, or an index that no longer has a segment, gives false and changes nothing.
  const goTo = (target: EventTarget) => {
    const row = target instanceof Element && target.closest<HTMLElement>('[data-line]')
    const line = row && segments[Number(row.dataset.line)]
    if (!line) return false
    setFollowing(true)
    // Goes to the line before it starts playback, so that the line is already chosen when playing
    // begins.
    props.onGoTo(line)
    playback.play()
    return true
  }
  // Does nothing while playback stands still: the current line doesn't run on then, so scrolling
  // needn't end the following.
  const letGo = () => {
    if (playback.playing) setFollowing(false)
  }
  /** From line to line with the arrows. */
  const walk = ({ key, shiftKey, target }: KeyboardEvent) => {
    // With Shift held the way is 0, so the key isn't handled here and keeps what the browser does
    // with it.
    const way = shiftKey ? 0 : key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : 0
    const at = way !== 0 && target instanceof HTMLElement && Number(target.dataset.line)
    const next =
      typeof at === 'number' && box.current?.querySelector<HTMLElement>(`[data-line="${at + way}"]`)
    if (!next) return false
    letGo()
    next.focus()
    return true
  }
  return (
    <div className="qm-lines-frame">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its lines take the focus and answer Enter */}
      <div
        ref={box}
        className={timed ? 'qm-lines' : 'qm-lines qm-lines-untimed'}
        onClick={({ target }) => {
          // A press on the bar has just begun a Note, and let go of the words.
          if (hasSelectedWords() || (target as Element).closest('.qm-selection-bar')) return
          // The next key is the page's, and no ring should show where the mouse was.
          if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
          // The Note is asked for before the line, since a press on a mark could mean both. An id
          // that is no longer among the Notes falls through to the line.
          const pressed = pressedNote({ target })
          const note = pressed && notes.find(({ id }) => id === pressed)
          if (note) props.onOpenNote(note)
          else goTo(target)
        }}
        onKeyDown={(event) => {
          // The default is prevented only when the key did something here. Enter on a button of
          // the quote bar finds no line around it and therefore still presses the button.
          if (event.key === 'Enter' ? goTo(event.target) : walk(event)) event.preventDefault()
        }}
        onWheel={letGo}
        onTouchMove={letGo}
        onPointerDown={({ target, currentTarget }) => {
          // The box itself is the target when the press lands on its scrollbar or on bare space.
          // Dragging the scrollbar sends no wheel event, so the following is let go here.
          if (target === currentTarget) letGo()
          // What still moves would be selected in passing.
          currentTarget.scrollTo({ top: currentTarget.scrollTop, behavior: 'instant' })
        }}
      >
        <Lines
          {...{ segments, marks, selected, timed, seekable }}
          codes={byId}
          needed={[current ?? 0, start?.line ?? 0]}
        />
        {selection && (
          <QuoteBar
            place={selection}
            onQuote={props.onQuote}
            agent={props.agent}
            onAsk={props.onAsk}
          >
            {media && (
              <Button
                kind="quiet"
                small
                disabled={!seekable}
                title={`Play from ${clock(selection.anchor.start)}`}
                onClick={() => {
                  // The seek comes first, so playback begins at the selected words and not where
                  // it last stood.
                  playback.seek(selection.anchor.start)
                  playback.play()
                }}
              >
                <Icon name="play" size={10} /> Play
              </Button>
            )}
          </QuoteBar>
        )}
      </div>
      {!following && current !== null && (
        <Button small className="qm-lines-back" onClick={() => setFollowing(true)}>
          Back to the current line
        </Button>
      )}
    </div>
  )
}

/** The marks of every line; those of lines that didn't change stay the same. */
function useLineMarks(segments: readonly TranscriptSegment[], notes: readonly Note[]) {
  // The marks from the last computation, for keepEqual to compare the new ones with. It is empty
  // at first, so the first result has nothing to reuse.
  const last = useRef<Record<number, LineMark[]>>({})
  return useMemo(() => {
    last.current = keepEqual(last.current, lineMarks(segments, notes))
    return last.current
  }, [segments, notes])
}
