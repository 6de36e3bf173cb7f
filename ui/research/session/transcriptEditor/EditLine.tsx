/*
 * Draws one transcript line as fields for its times, speaker and words, with a row of actions
 * below. Each change becomes an edit that names no position and is sent under the line's key.
 * Actions read the playhead when they are used, not when they are drawn. The place of a split
 * comes from the caret and is measured on the text as typed, which may be ahead of the saved
 * segment.
 */
import { type ButtonHTMLAttributes, memo, useState } from 'react'
import { formatTime, type TranscriptSegment } from '../../../../core/sessions/model/transcript'
import { Icon } from '../../../shell/icons/Icon'
import { Button } from '../../../shell/kit/Button'
import '../../../shell/kit/field.css'
import type { Playback } from '../playback/playback'
import type { EditedLine } from './lines'
import { SplitSpeaker } from './SplitSpeaker'
import { round, TimeField } from './TimeField'
import type { Edits, LineEdit } from './use-edits'
import { useTypedText } from './use-typed-text'

/** The same for every line. */
export interface LineContext {
  edits: Edits
  playback: Playback
  /** The recording is here, and the player works. */
  seekable: boolean
  timed: boolean
  media: boolean
  /** Id of the list of names that speaker fields suggest. */
  names: string
  /** Speakers in the order in which they first speak. */
  speakers: readonly (string | null)[]
  /** What a new speaker is called. */
  newSpeaker: string
  /** How many lines the line's speaker goes on for after it. */
  runRest(line: EditedLine): number
  onSeek(segment: TranscriptSegment): void
}

/**
 * EditLine is memoised, so these decide whether a row is drawn again: a line object that stays the
 * same, with the same context, skips it.
 */
interface EditLineProps {
  line: EditedLine
  isLast: boolean
  context: LineContext
}

/** One line of the transcript, with everything in it to be corrected in place. */
export const EditLine = memo(function EditLine({ line, isLast, context }: EditLineProps) {
  const { edits, timed, names } = context
  const { start, end, speaker, text } = line.segment
  // Goes by key, because the line's index changes when lines before it are split, joined or
  // deleted.
  const edit = (change: LineEdit) => edits.line(line.key, change)
  /** Where a split would cut the text. */
  const [caret, setCaret] = useState<number | null>(null)
  // A null speaker shows as an empty field, and an emptied field is sent back as null.
  const speakerField = useTypedText(speaker ?? '', (typed) =>
    edit({ kind: 'segment', speaker: typed || null }),
  )
  // With words, the edit's own answer counts. For an emptied field a refusal gives false || true,
  // so the field is told true.
  const textField = useTypedText(
    text,
    // A line without words is refused, and nothing is lost with it.
    async (typed) => (await edit({ kind: 'segment', text: typed })) || !typed,
  )
  // A refusal replaces the usual tip until the field is no longer refused.
  const tip = (field: { refused: boolean }, usual?: string) =>
    field.refused ? 'Not saved yet: press Enter here to try again' : usual

  return (
    <>
      <div className="qm-edit-line-head">
        {timed && (
          <>
            <TimeField
              label="Start"
              value={start}
              onCommit={(start) => edit({ kind: 'segment', start })}
            />
            <span aria-hidden="true">–</span>
            <TimeField label="End" value={end} onCommit={(end) => edit({ kind: 'segment', end })} />
          </>
        )}
        <input
          {...propsOf(speakerField)}
          className="qm-inline-field"
          list={names}
          placeholder="Speaker"
          aria-label="Speaker of this line"
          title={tip(
            speakerField,
            'The speaker of this line only; rename a speaker everywhere above',
          )}
        />
      </div>
      <textarea
        {...propsOf(textField)}
        rows={1}
        spellCheck
        className="qm-inline-field qm-edit-line-text"
        aria-label="Text of this line"
        title={tip(textField)}
        onSelect={({ currentTarget: { selectionStart, selectionEnd } }) =>
          setCaret(selectionStart === selectionEnd ? selectionStart : null)
        }
      />
      <Actions
        line={line}
        isLast={isLast}
        context={context}
        edit={edit}
        cut={caret !== null && caret > 0 && caret < textField.value.length ? caret : null}
        length={textField.value.length}
      />
    </>
  )
})

/**
 * `refused` is no attribute of an input, so it is taken out and passed on as aria-invalid.
 */
const propsOf = ({ refused, ...field }: ReturnType<typeof useTypedText>) => ({
  ...field,
  'aria-invalid': refused,
})

/**
 * `cut` lies strictly between 0 and `length`, from 1 to 9 in a text of 10 characters. Both halves
 * get at least one character, and a division by `length` under a non-null `cut` can't be by zero.
 */
interface ActionsProps extends EditLineProps {
  edit(change: LineEdit): Promise<boolean>
  /** The caret's place between the words; null when there is nothing to split there. */
  cut: number | null
  /** Of the text. */
  length: number
}

function Actions({ line, isLast, context, edit, cut, length }: ActionsProps) {
  const { playback, seekable, media, onSeek } = context
  const { start, end } = line.segment
  /** The line whose run is being divided; an edit of it closes the question. */
  const [dividing, setDividing] = useState<EditedLine | null>(null)
  // A function, so that each tip reads the time when it is shown rather than the time of the last
  // render.
  const playhead = () => formatTime(playback.time)
  // The ends don't count: in a line from 10 to 20, a split at 10 or at 20 would leave one half
  // without duration.
  const isInside = () => media && playback.time > start && playback.time < end

  return (
    <div className="qm-edit-line-actions">
      {media && (
        <>
          <Action
            disabled={!seekable}
            tip={() => `Play from ${formatTime(start)}`}
            onClick={() => onSeek(line.segment)}
          >
            <Icon name="play" size={10} /> Play
          </Action>
          <Action
            disabled={!seekable}
            tip={() => `Start this line at the playhead (${playhead()})`}
            onClick={() => edit({ kind: 'segment', start: round(playback.time) })}
          >
            Start at playhead
          </Action>
          <Action
            disabled={!seekable}
            tip={() => `End this line at the playhead (${playhead()})`}
            onClick={() => edit({ kind: 'segment', end: round(playback.time) })}
          >
            End at playhead
          </Action>
        </>
      )}
      <Action
        disabled={cut === null}
        tip={() => {
          if (cut === null) return 'Put the cursor in the text where the line should split'
          // Makes the same test as the click below, so the tip tells which time the split will use
          // unless the playhead crosses an end in between.
          return isInside()
            ? `Split at the cursor; the second line starts at the playhead (${playhead()})`
            : 'Split at the cursor'
        }}
        onClick={() => {
          // Narrows `cut` to a number for the sum below; the button is disabled when it is null.
          if (cut === null) return
          // A playhead inside the line wins. Otherwise the time is shared out evenly over the
          // characters: from 10 to 20, a cut at 5 of 20 characters gives 12.5.
          const time = isInside() ? playback.time : start + ((end - start) * cut) / length
          // The offset counts in the typed text, so the edit that saves that text has to go out
          // before this one.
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

const speakerWords = ({ segment }: EditedLine): string => segment.speaker ?? 'this speaker'

/**
 * `rest` leaves out the line itself: 0 is this line alone, and 3 gives "this line and the next 3",
 * four lines in all.
 */
const runWords = (rest: number): string =>
  rest === 0
    ? 'this line'
    : rest === 1
      ? 'this line and the next one'
      : `this line and the next ${rest}`

/** Its tip tells the playhead's place at the time somebody looks. */
function Action({ tip, ...button }: ButtonHTMLAttributes<HTMLButtonElement> & { tip(): string }) {
  // Writes the title straight to the element, without a render. Action passes no title of its own,
  // so a later render leaves this one in place. A tip already showing isn't brought up to date
  // until the next pointer entry or focus.
  const tell = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    currentTarget.title = tip()
  }
  // Order matters here: the caller's props can override `kind` and `small`, but not the two
  // handlers that set the tip.
  return <Button kind="quiet" small {...button} onPointerEnter={tell} onFocus={tell} />
}
