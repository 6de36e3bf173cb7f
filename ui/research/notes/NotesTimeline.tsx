/*
 * Lays the transcript Notes of a recording along a lane that stands for its whole duration, with a
 * playhead over them. `timeAt` turns a pointer's position into seconds and `place` turns seconds
 * into a share of the lane. A press on the bare lane starts a drag kept in state, moves stretch
 * it, and the release either seeks or hands a range to the parent. A press on a segment starts no
 * drag and selects its Note by click.
 */
import { memo, type PointerEvent, useMemo, useState } from 'react'
import { clock } from '../../../core/base/time'
import type { Code, Note, TranscriptAnchor } from '../../../core/records/model/records'
import { codeColours } from '../../kit/Chip'
import type { Playback } from '../playback/playback'
import { usePlayed } from '../playback/use-playback'
import { isTranscript, noteTime } from './moments'
import { type CodesById, codesById, colourOf } from './tags'
import './timeline.css'

/**
 * Seconds into the recording. From a drag here, `start` is never after `end` and both are rounded
 * to tenths.
 */
export interface TimeRange {
  start: number
  end: number
}

interface TimelineProps {
  notes: readonly Note[]
  codes: readonly Code[]
  /** Seconds. */
  duration: number
  playback: Playback
  /** Id of the open Note. */
  selected: string | null
  onSelect(note: Note): void
  /**
   * Not called for a drag under LEAST_DRAG_PX, which seeks instead.
   */
  onRange(range: TimeRange): void
}

/** A shorter drag was meant as a click. */
const LEAST_DRAG_PX = 4

/**
 * Held within the lane: for a duration of 200, a time of 50 gives 25%, 230 gives 100% and -5 gives
 * 0%. The duration must be above zero, which NotesTimeline checks first.
 */
const place = (time: number, duration: number) =>
  `${(Math.min(Math.max(0, time), duration) / duration) * 100}%`

/** A Session's Notes over its recording; a click goes there, a drag makes a range to note. */
export function NotesTimeline(props: TimelineProps) {
  const { notes, codes, duration, playback, selected, onSelect, onRange } = props
  const [drag, setDrag] = useState<{ from: number; to: number } | null>(null)
  const byId = useMemo(() => codesById(codes), [codes])
  // Written so that NaN fails as well as zero, since the code below divides by the duration. It
  // has to stay after the hooks, which React needs in the same order at each render.
  if (!(duration > 0)) return null

  // On a lane that starts at 100 px and is 400 px wide, a pointer at 300 px is halfway, so 100 s
  // of 200. A captured pointer can leave the lane, hence the limits of 0 and 1.
  const timeAt = ({ clientX, currentTarget }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    return Math.min(Math.max(0, (clientX - left) / width), 1) * duration
  }
  const release = (event: PointerEvent) => {
    // A release without a drag belongs to a press that began on a segment or with another button.
    if (!drag) return
    setDrag(null)
    // A quick hand is further than where it was last seen.
    const to = timeAt(event)
    // A drag to the left ends before it began, so the two times are put in order.
    const range = { start: Math.min(drag.from, to), end: Math.max(drag.from, to) }
    const { width } = event.currentTarget.getBoundingClientRect()
    // Measured in pixels, since the same time is wider on a short recording. With 3600 s over 900
    // px, a drag of 12 s covers 3 px and counts as a click.
    if (((range.end - range.start) / duration) * width < LEAST_DRAG_PX) return playback.seek(to)
    onRange({ start: Math.round(range.start * 10) / 10, end: Math.round(range.end * 10) / 10 })
  }

  return (
    <div className="qm-timeline">
      <span className="qm-quiet-text">Notes</span>
      <fieldset
        className="qm-lane"
        aria-label="Timeline"
        title="Drag to note a range; click to jump there"
        onPointerDown={(event) => {
          // Presses on a segment are left to its own click handler.
          if (event.button !== 0 || (event.target as Element).closest('button')) return
          // With the pointer captured, moves and the release still reach the lane when the hand
          // slides off it.
          event.currentTarget.setPointerCapture(event.pointerId)
          const time = timeAt(event)
          setDrag({ from: time, to: time })
        }}
        onPointerMove={(event) => drag && setDrag({ ...drag, to: timeAt(event) })}
        onPointerUp={release}
        onPointerCancel={() => setDrag(null)}
      >
        <Segments
          notes={notes}
          codes={byId}
          duration={duration}
          selected={selected}
          onSelect={onSelect}
        />
        {drag && (
          <i
            className="qm-lane-drag"
            style={{
              left: place(Math.min(drag.from, drag.to), duration),
              width: place(Math.abs(drag.to - drag.from), duration),
            }}
          />
        )}
        <PlayheadLine playback={playback} duration={duration} />
      </fieldset>
    </div>
  )
}

interface SegmentsProps
  extends Pick<TimelineProps, 'notes' | 'duration' | 'selected' | 'onSelect'> {
  codes: CodesById
}

/**
 * Memoised because each move of a drag draws the timeline again, while the segments' own props can
 * stay the same.
 */
const Segments = memo(function Segments({
  notes,
  codes,
  duration,
  selected,
  onSelect,
}: SegmentsProps) {
  return notes.filter(isTranscript).map((note) => {
    // An end past the recording is cut off: 190 to 230 in a duration of 200 starts at 95% and is
    // 5% wide.
    const { start, end } = note.anchor
    return (
      <button
        key={note.id}
        type="button"
        tabIndex={-1}
        className={note.id === selected ? 'qm-chosen' : undefined}
        style={{
          ...codeColours(colourOf(note, codes)),
          left: place(start, duration),
          width: place(Math.min(end, duration) - start, duration),
        }}
        title={segmentTip(note, codes)}
        aria-label={`Note at ${clock(start)}`}
        onClick={() => onSelect(note)}
      />
    )
  })
})

function segmentTip(note: Note & { anchor: TranscriptAnchor }, codes: CodesById): string {
  const line = `${noteTime(note.anchor)} · ${note.text || note.quote}`
  // A tag whose code is missing is listed by its id.
  const names = note.tags.map((tag) => codes.get(tag)?.name ?? tag)
  return names.length > 0 ? `${line}\nTags: ${names.join(', ')}` : line
}

/**
 * A percentage in `translateX` counts from the element's own width, so the line agrees with the
 * segments' `left` only while this element is as wide as the lane.
 */
function PlayheadLine({ playback, duration }: Pick<TimelineProps, 'playback' | 'duration'>) {
  const at = usePlayed(playback, ({ time }) => place(time, duration))
  // Moved as a picture: a new `left` would make the browser measure the page at each frame.
  return <i className="qm-playhead" style={{ transform: `translateX(min(${at}, 100% - 2px))` }} />
}
