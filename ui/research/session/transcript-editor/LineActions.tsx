/*
 * Draws the buttons of a line and turns clicks into playback calls or a LineEdit for edit. Those
 * tied to the playhead appear only with media and are disabled until it is seekable. Playback time
 * is read when a tip or click asks for it, not while rendering, so the row needn't be drawn again
 * as the recording plays. Split from here opens SplitSpeaker, which asks who gets the rest of the
 * run.
 */
import { type ButtonHTMLAttributes, useState } from 'react'
import { hundredths } from '../../../../core/base/time'
import { formatTime } from '../../../../core/sessions/model/transcript'
import { Button } from '../../../kit/Button'
import { Icon } from '../../../kit/icons/Icon'
import type { LineContext } from './line-context'
import type { EditedLine } from './lines'
import { SplitSpeaker } from './SplitSpeaker'
import type { LineEdit } from './use-edits'

interface LineActionsProps {
  line: EditedLine
  isLast: boolean
  context: LineContext
  edit(change: LineEdit): Promise<boolean>
  /** The caret's place between the words; null when there is nothing to split there. */
  cut: number | null
  /** Of the text. */
  length: number
}

/** What can be done with a line besides typing in it. */
export function LineActions({ line, isLast, context, edit, cut, length }: LineActionsProps) {
  const { playback, seekable, media } = context
  const { start, end } = line.segment
  /** The line whose run is being divided; an edit of it closes the question. */
  const [dividing, setDividing] = useState<EditedLine | null>(null)
  const playhead = () => formatTime(playback.time)
  // Strictly inside, so a split at the playhead leaves neither part without duration. At exactly
  // start or end, the time comes from the caret instead.
  const isInside = () => media && playback.time > start && playback.time < end

  return (
    <div className="qm-edit-line-actions">
      {media && (
        <>
          <Action
            disabled={!seekable}
            tip={() => `Play from ${formatTime(start)}`}
            onClick={() => {
              // Seeking comes first, so that playback begins at the line and not where the
              // playhead was.
              playback.seek(start)
              playback.play()
            }}
          >
            <Icon name="play" size={10} /> Play
          </Action>
          <Action
            disabled={!seekable}
            tip={() => `Start this line at the playhead (${playhead()})`}
            onClick={() => edit({ kind: 'segment', start: hundredths(playback.time) })}
          >
            Start at playhead
          </Action>
          <Action
            disabled={!seekable}
            tip={() => `End this line at the playhead (${playhead()})`}
            onClick={() => edit({ kind: 'segment', end: hundredths(playback.time) })}
          >
            End at playhead
          </Action>
        </>
      )}
      <Action
        disabled={cut === null}
        tip={() => {
          if (cut === null) return 'Put the cursor in the text where the line should split'
          return isInside()
            ? `Split at the cursor; the second line starts at the playhead (${playhead()})`
            : 'Split at the cursor'
        }}
        onClick={() => {
          if (cut === null) return
          // Away from the playhead, time is shared out by characters: a line from 10 to 14 s cut
          // at 9 of 18 splits at 12 s. The length can't be 0 here, as EditLine passes only a cut
          // that is below it.
          const time = isInside() ? playback.time : start + ((end - start) * cut) / length
          edit({ kind: 'split', offset: cut, time })
        }}
      >
        Split
      </Action>
      <Action
        disabled={isLast}
        tip={() => 'Join this line with the next one'}
        onClick={() => edit({ kind: 'merge' })}
      >
        Join with next
      </Action>
      <Action
        aria-expanded={dividing === line}
        tip={() =>
          `Speaker separation heard two voices as one? Give ${runWords(context.runRest(line))} of ${speakerWords(line)}'s run to another speaker`
        }
        onClick={() => setDividing(dividing === line ? null : line)}
      >
        Split from here
      </Action>
      <Action
        className="qm-edit-line-delete"
        tip={() => 'Delete this line'}
        onClick={() => edit({ kind: 'delete' })}
      >
        Delete
      </Action>
      {dividing === line && (
        <SplitSpeaker
          caption={`Give ${runWords(context.runRest(line))} of ${speakerWords(line)}'s run to`}
          newSpeaker={context.newSpeaker}
          others={context.speakers.flatMap((name) =>
            name === null || name === line.segment.speaker ? [] : name,
          )}
          onSplit={(speaker) => edit({ kind: 'splitSpeaker', speaker })}
          onClose={() => setDividing(null)}
        />
      )}
    </div>
  )
}

/**
 * A line without a speaker has null, which would otherwise be printed as a word in the tip and
 * caption.
 */
const speakerWords = ({ segment }: EditedLine): string => segment.speaker ?? 'this speaker'

/**
 * The count is of lines after this one: 0 gives this line, 1 gives this line and the next one, 3
 * gives this line and the next 3.
 */
const runWords = (rest: number): string =>
  rest === 0
    ? 'this line'
    : rest === 1
      ? 'this line and the next one'
      : `this line and the next ${rest}`

/** Its tip tells the playhead's place at the time somebody looks. */
function Action({ tip, ...button }: ButtonHTMLAttributes<HTMLButtonElement> & { tip(): string }) {
  // Writes the title straight to the element, so a new tip needs no render. It is refreshed on
  // pointer entry and on focus, and stays as it was in between.
  const tell = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    currentTarget.title = tip()
  }
  // Both handlers come after the spread, so they replace any that a caller passes under the same
  // names.
  return <Button kind="quiet" small {...button} onPointerEnter={tell} onFocus={tell} />
}
