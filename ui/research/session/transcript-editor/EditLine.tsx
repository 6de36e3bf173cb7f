/*
 * Puts a line's times, speaker and text in fields that each commit on their own through
 * context.edits, under the line's key. The speaker and text fields run on useTypedText, and a
 * refused one is marked invalid with a tip to try again. The caret in the text area is kept as
 * state and passed to LineActions as the place for a split.
 */
import { memo, useState } from 'react'
import { SameWords } from '../../../kit/draft/SameWords'
import '../../../kit/field.css'
import { TimeField } from '../../../kit/TimeField'
import { useTypedText } from '../../../kit/use-typed-text'
import { LineActions } from './LineActions'
import type { LineContext } from './line-context'
import type { EditedLine } from './lines'
import type { LineEdit } from './use-edits'

/**
 * The component is wrapped in memo, which compares these by identity: a line is drawn again by its
 * parent when its object, isLast or the shared context is replaced, so an unchanged line should
 * keep its object.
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
  const edit = (change: LineEdit) => edits.line(line.key, change)
  /** Where a split would cut the text. */
  const [caret, setCaret] = useState<number | null>(null)
  const speakerField = useTypedText({
    saved: speaker ?? '',
    // An emptied field means no speaker: it is sent as null, and null is shown as an empty field.
    onCommit: (typed) => edit({ kind: 'segment', speaker: typed || null }),
  })
  const textField = useTypedText({
    saved: text,
    words: 'text',
    // A line without words is refused, and nothing is lost with it.
    onCommit: async (typed, from) => (await edit({ kind: 'segment', text: typed, from })) || !typed,
  })
  const tip = (field: { refused: boolean }, usual?: string) =>
    field.refused ? 'Not saved yet: press Enter here to try again' : usual

  // A split needs a bare caret strictly inside the text, so that neither half is empty: in Hello,
  // 1 to 4 count, while 0, 5 and a selected stretch give null.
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
      <SameWords draft={textField.draft} />
      <LineActions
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
 * The result is spread on a native input or textarea, so refused is turned into aria-invalid and
 * draft is held back; neither is a DOM attribute.
 */
const propsOf = ({ refused, draft, ...field }: ReturnType<typeof useTypedText>) => ({
  ...field,
  'aria-invalid': refused,
})
