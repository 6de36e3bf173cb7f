import { memo, type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { clock } from '../../../core/base/time'
import type { Code, Note } from '../../../core/research/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { Icon } from '../../shell/icons/Icon'
import { Button } from '../../shell/kit/Button'
import { keepEqual } from '../../shell/kit/keep-equal'
import { SelectionBar } from '../../shell/kit/SelectionBar'
import { Empty } from '../../shell/kit/states'
import { useLatest } from '../../shell/kit/use-latest'
import type { AgentBridge } from '../../shell/view'
import { AskAgentButton } from '../kit/AskAgentButton'
import { hasSelectedWords, pressedNote } from '../notes/NoteMark'
import { type CodesById, codesById } from '../notes/tags'
import { MarkedText } from './MarkedText'
import type { Playback } from './playback/playback'
import './transcript-lines.css'
import { type LineMark, lineMarks } from './transcript-marks'
import { readSelection, type TranscriptSelection } from './transcript-selection'

interface TranscriptLinesProps {
  segments: readonly TranscriptSegment[]
  /** Index of the line heard, or stood on. */
  current: number | null
  playback: Playback
  seekable: boolean
  /** There is a recording on this machine. */
  media: boolean
  timed: boolean
  notes: readonly Note[]
  codes: readonly Code[]
  /** Id of the open Note. */
  selected: string | null
  onSeek(line: TranscriptSegment): void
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
  const byId = useMemo(() => codesById(props.codes), [props.codes])
  const marks = useLineMarks(segments, notes)
  const selection = useSelection(box, segments, props.onSelection)
  const [following, setFollowing] = useFollowing(box, current, playback, segments)
  if (segments.length === 0) {
    return (
      <Empty title="Nothing was said">
        <p>The transcription found no speech in this recording.</p>
      </Empty>
    )
  }

  const clickable = seekable || !media
  const goTo = (target: EventTarget) => {
    const row = target instanceof Element && target.closest<HTMLElement>('[data-line]')
    const line = row && segments[Number(row.dataset.line)]
    if (!line || !clickable) return false
    setFollowing(true)
    props.onSeek(line)
    return true
  }
  const letGo = () => {
    if (playback.playing) setFollowing(false)
  }
  return (
    <div className="qm-lines-frame">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its lines take the focus and answer Enter */}
      <div
        ref={box}
        className={`qm-lines${timed ? '' : ' qm-lines-untimed'}${clickable ? ' qm-lines-clickable' : ''}`}
        onClick={({ target }) => {
          if (hasSelectedWords()) return
          const pressed = pressedNote({ target })
          const note = pressed && notes.find(({ id }) => id === pressed)
          if (note) props.onOpenNote(note)
          else goTo(target)
        }}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && goTo(event.target)) event.preventDefault()
        }}
        onWheel={letGo}
        onTouchMove={letGo}
        onPointerDown={({ target, currentTarget }) => {
          if (target === currentTarget) letGo()
        }}
      >
        <Lines {...{ segments, marks, codes: byId, selected, timed, seekable, clickable }} />
        {selection && (
          <SelectionBar top={selection.top} left={selection.left}>
            <Button
              kind="quiet"
              small
              icon="comment"
              shortcut="H"
              title="Quote the selected words in a new note (H)"
              onClick={props.onQuote}
            >
              Note
            </Button>
            {media && (
              <Button
                kind="quiet"
                small
                disabled={!seekable}
                title={`Play from ${clock(selection.anchor.start)}`}
                onClick={() => {
                  playback.seek(selection.anchor.start)
                  playback.play()
                }}
              >
                <Icon name="play" size={10} /> Play
              </Button>
            )}
            <AskAgentButton agent={props.agent} shortcut="a" onAsk={props.onAsk} />
          </SelectionBar>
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

interface LinesProps {
  segments: readonly TranscriptSegment[]
  marks: Readonly<Record<number, readonly LineMark[]>>
  codes: CodesById
  selected: string | null
  timed: boolean
  seekable: boolean
  clickable: boolean
}

const NO_MARKS: readonly LineMark[] = []

/** Drawn apart from the current line: that one is only marked, however many lines there are. */
const Lines = memo(function Lines({ segments, marks, selected, ...rest }: LinesProps) {
  return segments.map((segment, index) => {
    const own = marks[index] ?? NO_MARKS
    return (
      <Line
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
        key={index}
        index={index}
        segment={segment}
        marks={own}
        selected={own.some(({ note }) => note.id === selected) ? selected : null}
        {...rest}
      />
    )
  })
})

interface LineProps extends Omit<LinesProps, 'segments' | 'marks'> {
  index: number
  segment: TranscriptSegment
  marks: readonly LineMark[]
}

const Line = memo(function Line(props: LineProps) {
  const { index, segment, marks, codes, selected, timed, seekable, clickable } = props
  const { start, speaker, text } = segment
  return (
    <div
      className="qm-line"
      data-line={index}
      tabIndex={clickable ? -1 : undefined}
      title={seekable ? `Play from ${clock(start)}` : undefined}
    >
      {timed && <span className="qm-line-time">{clock(start)}</span>}
      <span className="qm-line-speaker">{speaker}</span>
      <p data-text>
        <MarkedText text={text} marks={marks} codes={codes} selected={selected} />
      </p>
    </div>
  )
})

/** The marks of every line; those of lines that didn't change stay the same. */
function useLineMarks(segments: readonly TranscriptSegment[], notes: readonly Note[]) {
  const last = useRef<Record<number, LineMark[]>>({})
  return useMemo(() => {
    last.current = keepEqual(last.current, lineMarks(segments, notes))
    return last.current
  }, [segments, notes])
}

/** Follows the words selected on the page. */
function useSelection(
  box: RefObject<HTMLElement | null>,
  segments: readonly TranscriptSegment[],
  onSelection: (selection: TranscriptSelection | null) => void,
): TranscriptSelection | null {
  const [selection, setSelection] = useState<TranscriptSelection | null>(null)
  const latest = useLatest({ segments, onSelection })
  useEffect(() => {
    const read = () => {
      const now = box.current && readSelection(box.current, latest.current.segments)
      setSelection(now)
      latest.current.onSelection(now)
    }
    document.addEventListener('selectionchange', read)
    return () => {
      document.removeEventListener('selectionchange', read)
      latest.current.onSelection(null)
    }
  }, [box, latest])
  return selection
}

/** A smaller way isn't worth moving the text for. */
const NEAR_PX = 4

/** Marks the current line and keeps it in the upper third, until the researcher scrolls away. */
function useFollowing(
  box: RefObject<HTMLElement | null>,
  current: number | null,
  playback: Playback,
  segments: readonly TranscriptSegment[],
): [following: boolean, set: (on: boolean) => void] {
  const [following, setFollowing] = useState(true)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines are other elements
  useLayoutEffect(() => {
    const rows = box.current?.children
    const row = rows?.[current ?? 0]
    if (!(row instanceof HTMLElement)) return
    // The keyboard reaches the lines through this one.
    if (row.tabIndex === -1 && row.hasAttribute('tabindex')) row.tabIndex = 0
    if (current !== null) row.setAttribute('aria-current', 'true')
    return () => {
      if (row.tabIndex === 0) row.tabIndex = -1
      row.removeAttribute('aria-current')
    }
  }, [box, current, segments])

  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines have other places
  useEffect(() => {
    const rows = box.current
    const row = current === null ? null : rows?.children[current]
    if (!following || !rows || !(row instanceof HTMLElement)) return
    const top = Math.max(0, row.offsetTop - rows.clientHeight / 3)
    if (Math.abs(rows.scrollTop - top) > NEAR_PX)
      rows.scrollTo({ top, behavior: playback.playing ? 'smooth' : 'auto' })
  }, [box, current, following, playback, segments])
  return [following, setFollowing]
}
