/*
 * Draws transcript segments as editable rows that keep their identity from one answer to the next.
 * Segments pass through useLines, which gives them lasting keys; edits leave through one useEdits
 * queue, and the segments that come back are matched to the rows again. Rows near the window are
 * drawn in full, the rest as blank stretches that are filled in as they approach.
 */
import { type RefObject, useEffect, useId, useMemo, useRef, useState } from 'react'
import {
  nextSpeaker,
  type TranscriptEdit,
  type TranscriptSegment,
} from '../../../../core/sessions/model/transcript'
import { GoneNote } from '../../../kit/draft/GoneNote'
import { useHeldBy } from '../../../kit/use-held'
import { useStable } from '../../../kit/use-stable'
import { whenNear } from '../../kit/use-near'
import type { Playback } from '../../playback/playback'
import { type LinesPlace, useLinesPlace } from '../use-lines-place'
import { EditLine } from './EditLine'
import type { LineContext } from './line-context'
import { type EditedLine, followLines, runRest, speakerCounts } from './lines'
import { guessHeight, rowsOf } from './rows'
import { SpeakerBar, SpeakerNames } from './SpeakerBar'
import './transcript-editor.css'
import { useEdits } from './use-edits'
import { useOpenLine } from './use-open-line'

interface TranscriptEditorProps {
  /**
   * A new array counts as a new answer: the rows are matched again when its identity changes, not
   * when its contents do.
   */
  segments: readonly TranscriptSegment[]
  /** Index of the current line. */
  current: number | null
  place: RefObject<LinesPlace | null>
  playback: Playback
  /** The recording is here, and the player works. */
  seekable: boolean
  /** False for a transcript that only has line positions. */
  timed?: boolean
  /** The recording is on this machine. */
  media?: boolean
  /** Somebody works on this line now. */
  onLine(line: TranscriptSegment): void
  /** False: refused, which the window has said. */
  onEdit(edit: TranscriptEdit): Promise<boolean>
}

/**
 * The transcript with its words, names and times to be corrected in place.
 * There is no save button: a field saves when it is left.
 */
export function TranscriptEditor({
  segments,
  current,
  place,
  playback,
  seekable,
  timed = true,
  media = true,
  onLine,
  onEdit,
}: TranscriptEditorProps) {
  const names = useId()
  const lines = useLines(segments)
  const edits = useEdits(lines, onEdit)
  const counts = useMemo(() => speakerCounts(segments), [segments])
  // One object shared by all rows. EditLine is memoised, so a new context redraws each drawn row,
  // while a change of `current` alone leaves it as it is.
  const context = useMemo<LineContext>(() => {
    const speakers = counts.map(([speaker]) => speaker)
    return {
      edits,
      playback,
      seekable,
      timed,
      media,
      names,
      speakers,
      newSpeaker: nextSpeaker(speakers.map((speaker) => ({ speaker }))),
      // Lines and segments stand in the same order, so an index in one fits the other. A held line
      // that has gone gives -1, for which runRest returns 0.
      runRest: (line) => runRest(segments, lines.indexOf(line)),
    }
  }, [edits, playback, seekable, timed, media, names, counts, segments, lines])

  const currentLine = current === null ? undefined : lines[current]
  const list = useRef<HTMLOListElement>(null)
  const [near, setNear] = useState<ReadonlySet<number>>(() => {
    const start = place.current?.line ?? 0
    return new Set(keysOf(lines.slice(Math.max(0, start - 10), start + 10)))
  })
  // The set only grows: a row once drawn doesn't turn back into blank room.
  const onNear = useStable((far: readonly EditedLine[]) =>
    setNear((last) => new Set([...last, ...keysOf(far)])),
  )
  const { open, onFocus, ...seen } = useOpenLine(list)
  useLinesPlace(list, place)
  // Looked up by object. A held row that is no longer among the lines has no index, so it gets no
  // data-line and shows the note instead.
  const indices = useMemo(() => new Map(lines.map((line, index) => [line, index])), [lines])
  // Key of the row that has had input since it was last left; null again on blur.
  const [written, setWritten] = useState<number | null>(null)
  const held = useHeldBy(({ key }) => key, lines, written)

  return (
    <div className="qm-transcript-editor">
      {lines.length > 0 && <SpeakerBar counts={counts} names={names} onEdit={edits.all} />}
      <SpeakerNames id={names} speakers={context.speakers} />
      <ol ref={list} {...seen}>
        {rowsOf(held, near).map((row) =>
          'far' in row ? (
            <FarRows key={`far ${row.far[0]?.key}`} far={row.far} onNear={onNear} />
          ) : (
            <li
              key={row.key}
              className={row.key === open ? 'qm-edit-line-open' : undefined}
              data-line={indices.get(row)}
              aria-current={row === currentLine || undefined}
              onFocus={(event) => {
                onFocus(row.key, event)
                // Focus events bubble in React, so moving between two fields of one row reports
                // its line again.
                onLine(row.segment)
              }}
              onInput={() => setWritten(row.key)}
              onBlur={() => setWritten(null)}
            >
              <EditLine line={row} isLast={row === lines.at(-1)} context={context} />
              {!indices.has(row) && <GoneNote what="line" canKeep={false} />}
            </li>
          ),
        )}
      </ol>
    </div>
  )
}

const keysOf = (lines: readonly EditedLine[]) => lines.map(({ key }) => key)

function FarRows({
  far,
  onNear,
}: {
  far: readonly EditedLine[]
  onNear(far: readonly EditedLine[]): void
}) {
  const room = useRef<HTMLLIElement>(null)
  useEffect(() => {
    // What whenNear returns becomes the effect's cleanup. `far` is a new array whenever the editor
    // renders, so the watch starts again with the current lines.
    if (room.current) return whenNear(room.current, () => onNear(far))
  }, [far, onNear])
  return <li ref={room} style={{ height: guessHeight(far) }} />
}

/** The lines in rows that stay theirs, whatever the next answer brings. */
function useLines(segments: readonly TranscriptSegment[]) {
  // State set during rendering makes React render again at once, with the same segments; the
  // identity check then returns early and ends the loop.
  const [shown, setShown] = useState(() => ({ segments, lines: followLines([], segments) }))
  if (shown.segments === segments) return shown.lines
  const lines = followLines(shown.lines, segments)
  setShown({ segments, lines })
  return lines
}
