/*
 * Collects what becomes of each column of a survey export, and runs the import. Its state lies in
 * layers by column index: the guesses of the preview, the researcher's `changes` over them, and
 * the scales in `told`; the rows report into the last two through `change` and `tell`. On submit,
 * missing places are asked for first, then missing scales, and only when neither is left does the
 * import start. A new preview keeps the changes but drops the told scales.
 */
import { type FormEvent, type UIEvent, useLayoutEffect, useRef, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { plural } from '../../../core/base/text'
import type {
  AsideKind,
  ColumnGuess,
  DatasetPreview,
} from '../../../core/quant/model/dataset-import'
import type { DatasetRecord } from '../../../core/quant/model/dataset-records'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { DialogButtons } from '../../kit/Dialog'
import { Checkbox, ErrorLine, Labelled } from '../../kit/fields'
import { useStable } from '../../kit/use-stable'
import { whenShown } from '../../kit/when-shown'
import { ColumnRow } from './ColumnRow'
import { asksForPoints, type ToldScale, type ToldScales, withScale } from './scale-questions'
import { choiceOf, type OpenChoice, placeSummary } from './survey-words'

export interface SurveyChoicesProps {
  preview: DatasetPreview
  /** Another preview of the file is on its way. */
  isReading: boolean
  request: { study: string; path: string; move: boolean; asAnswers: readonly AsideKind[] }
  busy: boolean
  onBusy(busy: boolean): void
  onClose(): void
  onDone(dataset: DatasetRecord): void
}

/** An export may have thousands of columns: the others come as the list is scrolled. */
const ROWS_AT_ONCE = 50

/** Where each column goes, decided before anything is written. */
export function SurveyChoices({
  preview,
  isReading,
  request,
  busy,
  onBusy,
  onClose,
  onDone,
}: SurveyChoicesProps) {
  const { columns, respondents } = preview
  // Only the start value: a later preview doesn't overwrite a name that was typed.
  const [name, setName] = useState(preview.name)
  const [keepRaw, setKeepRaw] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** What the researcher said holds for the column, also once the file is read with other rows. */
  const [changes, setChanges] = useState<readonly Partial<OpenChoice>[]>(() =>
    columns.map(() => ({})),
  )
  // `changes` gets one entry for each column on mounting, so the number of columns has to stay the
  // same from then on. The dialog ensures it by using that number as the `key`.
  const choices = columns.map((guess, column) => choiceOf(guess, changes[column]!))
  // The rows are memoised, so a function that was new on each render would draw all of them again.
  const change = useStable((column: number, changed: Partial<OpenChoice>) => {
    setError(null) // it may be what was asked for
    // Replaces one entry and leaves the others the same objects, so only the row that was edited
    // gets a new `changed`.
    setChanges((last) => last.with(column, { ...last[column], ...changed }))
  })
  const mayName = (column: number) => !choices[column]!.keep && columns[column]!.mayHold === 'names'
  // Settles all open columns that may hold names at once. Those that may hold phone numbers stay
  // open and are asked about one by one.
  const nobodyNamed = () =>
    setChanges((last) =>
      last.map((each, column) => (mayName(column) ? { ...each, keep: 'data' } : each)),
    )
  const [told, setTold] = useState<ToldScales>(() => new Map())
  const [toldOf, setToldOf] = useState(preview)
  // Done while rendering instead of in an effect, so React renders again before scales of the old
  // preview reach the screen. Setting `toldOf` makes the condition false in that next pass;
  // without it, this would loop.
  if (toldOf !== preview) {
    // Other rows may have other points.
    setToldOf(preview)
    setTold(new Map())
  }
  const tell = useStable((column: number, scale: ToldScale | undefined) => {
    setError(null)
    // Also fills in other columns with the same scale, and removes what was derived from this
    // column before.
    setTold((last) => withScale(last, columns, column, scale))
  })
  // What only the researcher knows comes first: nobody answers for a column that is out of sight. So do
  // comments that one of them keeps out of the data.
  const [order] = useState(() => {
    const placeOf = ({ mayHold, telling }: ColumnGuess) => (mayHold ? 0 : telling ? 1 : 2)
    // The sort is stable, so columns of equal rank stay in file order: ranks 2, 0, 1, 0 give the
    // order 1, 3, 2, 0. It is worked out once, so that a row doesn't jump away when it is
    // answered.
    return [...columns.keys()].sort((a, b) => placeOf(columns[a]!) - placeOf(columns[b]!))
  })
  const [shown, setShown] = useState(ROWS_AT_ONCE)
  const showMore = ({ currentTarget: list }: UIEvent) => {
    // True when less than one list height is left below the visible part: in a list 400 high with
    // 2000 of content, from a `scrollTop` above 1200.
    const isNearEnd = list.scrollTop + 2 * list.clientHeight > list.scrollHeight
    // `shown` may end up above the number of columns; `slice` stops at the end by itself.
    if (isNearEnd && shown < columns.length) setShown(shown + ROWS_AT_ONCE)
  }
  const nameField = useRef<HTMLInputElement>(null)
  useLayoutEffect(() => nameField.current?.select(), []) // typing replaces the file's name
  // A column without a place counts too, so that the button works and `submit` can lead to the
  // open question. With all columns private or skipped, there is nothing to import.
  const isReady = name.trim() !== '' && choices.some(({ keep }) => !keep || keep === 'data')
  /** Shows the row in which something has yet to be said. */
  const askIn = (column: number, problem: string, control: string) => {
    setError(problem)
    // One-based, as `:nth-child` counts.
    const place = order.indexOf(column) + 1
    // The row has to be in the list before it can be found: for place 120, 50 rows become 170. The
    // maximum keeps rows that were already loaded. They appear only with the next render, hence
    // the wait before scrolling.
    setShown((last) => Math.max(last, place + ROWS_AT_ONCE))
    whenShown(`.qm-survey-columns > :nth-child(${place})`, (row) => {
      row.scrollIntoView({ block: 'center' })
      row.querySelector<HTMLElement>(control)?.focus()
    })
  }

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // While another preview is on its way, the guesses on screen belong to the earlier reading,
    // but `asAnswers` may already be the new one.
    if (busy || isReading || !isReady) return
    // Searches in the order shown, so the topmost open row is asked about first.
    const placeless = order.find((column) => !choices[column]!.keep)
    if (placeless !== undefined) {
      const { header, mayHold } = columns[placeless]!
      const what =
        mayHold === 'phones' ? 'there may be a phone number' : 'its answers may be people’s names'
      const question = `Say where “${header}” goes: ${what}.`
      return askIn(placeless, question, '.qm-survey-place button')
    }
    // Has to come after the places: `asksForPoints` is true only for columns in the data, so one
    // without a place would slip through.
    const open = columns.findIndex(
      (guess, column) => asksForPoints(guess, choices[column]!) && !told.has(column),
    )
    if (open >= 0) {
      const question = `Say which points the scale of “${columns[open]!.header}” has.`
      return askIn(open, question, '.qm-survey-scale :is(select, button)')
    }
    onBusy(true)
    setError(null)
    const { study, path: source, move, asAnswers } = request
    try {
      // Called inside the `try`, so an error that `onDone` throws is shown in the form as well.
      onDone(
        await quillmoor.run('research', 'importDataset', {
          study,
          source,
          name,
          columns: choices.map((choice, column) => ({
            ...choice,
            points: told.get(column)?.points,
            noPoints: told.get(column)?.noPoints,
          })),
          asAnswers,
          keepRaw,
          move,
        }),
      )
    } catch (problem) {
      setError(errorText(problem))
      // Only a failure unlocks the form here. After success `busy` stays true, so the same import
      // can't be submitted twice.
      onBusy(false)
    }
  }

  return (
    <form onSubmit={submit}>
      <fieldset disabled={busy}>
        <Labelled label="Name">
          <input
            ref={nameField}
            className="qm-field"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </Labelled>
        <p className="qm-survey-summary">
          <strong>Columns</strong> {placeSummary(choices, columns)}
          {columns.some((_, column) => mayName(column)) && (
            <Button kind="quiet" onClick={nobodyNamed}>
              These name nobody
            </Button>
          )}
        </p>
        <ul onScroll={showMore} aria-label="Columns" className="qm-survey-columns">
          {order.slice(0, shown).map((column) => (
            <ColumnRow
              key={column}
              column={column}
              guess={columns[column]!}
              changed={changes[column]!}
              told={told.get(column)}
              onChange={change}
              onTell={tell}
            />
          ))}
        </ul>
        <Checkbox checked={keepRaw} onChange={({ target }) => setKeepRaw(target.checked)}>
          Keep the original export too, privately on this computer (it holds the personal data)
        </Checkbox>
        <DialogButtons>
          <ErrorLine>{error}</ErrorLine>
          <Button kind="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={isReading || !isReady}>
            {busy ? 'Importing…' : `Import ${plural(respondents, 'respondent')}`}
          </Button>
        </DialogButtons>
      </fieldset>
    </form>
  )
}
