/*
 * Draws one column of the survey as a list row: its header and samples, whatever is still to be
 * asked about it, and the controls for its place and type. The row keeps no state: it lays
 * `changed` over `guess` to get the present choice, and sends edits up with its column number.
 * `memo` skips a row whose props are the same, so the parent has to pass callbacks that stay the
 * same, and a new `changed` or `told` only for columns that did change.
 */
import { memo } from 'react'
import { withoutBreaks } from '../../../core/base/text'
import type { ColumnGuess } from '../../../core/quant/model/dataset-import'
import {
  DECIMAL_SIGNS,
  type DecimalSign,
  type VariableType,
} from '../../../core/quant/model/dataset-records'
import { Segments } from '../../kit/Button'
import { Select } from '../../kit/fields'
import { Icon } from '../../kit/icons/Icon'
import { ScalePoints } from './ScalePoints'
import { showsScale, type ToldScale } from './scale-questions'
import {
  choiceOf,
  noPointsText,
  type OpenChoice,
  openQuestion,
  PLACES,
  readingOf,
  TYPES,
} from './survey-words'

interface ColumnRowProps {
  /** Its position. */
  column: number
  guess: ColumnGuess
  /**
   * Only the fields that the researcher set; the others fall back to the guess.
   */
  changed: Partial<OpenChoice>
  /** Its scale, once the researcher told it. */
  told: ToldScale | undefined
  /**
   * Takes the column number so that one function can serve all rows. A closure made for each row
   * would be new on each render and defeat `memo`.
   */
  onChange(column: number, change: Partial<OpenChoice>): void
  /**
   * Undefined takes back what was told of the scale.
   */
  onTell(column: number, scale: ToldScale | undefined): void
}

/** A column of the survey export, and where it goes. An export can have hundreds. */
export const ColumnRow = memo((row: ColumnRowProps) => {
  const { column, guess, changed, told, onChange, onTell } = row
  const choice = choiceOf(guess, changed)
  const { header, samples, pii, piiReason, decimals, scales, answers, noPoints = [] } = guess
  // Until somebody picks a sign, the select shows the guessed one. That fallback is for display
  // here: the choice itself carries no `decimal` before a pick.
  const { keep, type, question, decimal = decimals?.sign } = choice
  // A column without a place yet is treated as kept, so its question and type can be edited
  // already. Picking a type also settles the place, as the select sends `keep: 'data'` along with
  // it.
  const isKept = !keep || keep === 'data'
  /** It has too many different answers, without an order of their own. */
  const isNoScale = scales?.length === 0 && !answers?.length
  // Holds the ambiguous answer itself instead of a flag, because the text quotes it: `9.150` is
  // offered as 9,150 and as 9.15.
  const unsure = isKept && type === 'numeric' && decimals?.unsure
  // Needs `keep` to be 'data', unlike `isKept`: the points of a scale aren't asked for while the
  // place is open.
  const isScale = showsScale(guess, choice)
  const hasOrder = type === 'ordinal' || type === 'numeric' || type === 'date'
  // Where `ScalePoints` is shown, it names these answers itself; without `!isScale` they would be
  // listed twice.
  const countsAsMissing = isKept && hasOrder && !isScale && noPoints.length > 0
  return (
    <li>
      <div className="qm-survey-column">
        <strong className={keep === 'skip' ? 'qm-survey-skipped' : undefined}>{header}</strong>
        <p className="qm-survey-samples">{samples.join(' · ') || 'Empty'}</p>
        {pii && (
          <p className="qm-survey-personal">
            <Icon name="lock" size={12} />
            {guess.telling ? `${piiReason}: “${guess.telling}”` : piiReason}
          </p>
        )}
        {keep === undefined && (
          <p className="qm-survey-personal">
            <Icon name="lock" size={12} />
            {openQuestion(guess)}
          </p>
        )}
        {unsure && (
          <p className="qm-survey-unsure">
            {`“${unsure}” could be ${DECIMAL_SIGNS.map((sign) => readingOf(unsure, sign)).join(' or ')}. Read it as`}
            <Select
              aria-label={`What “${unsure}” means in “${header}”`}
              value={decimal}
              onChange={({ target }) => onChange(column, { decimal: target.value as DecimalSign })}
            >
              {DECIMAL_SIGNS.map((sign) => (
                <option key={sign} value={sign}>
                  {readingOf(unsure, sign)}
                </option>
              ))}
            </Select>
          </p>
        )}
        {isScale && (
          <ScalePoints guess={guess} told={told} onChange={(scale) => onTell(column, scale)} />
        )}
        {countsAsMissing && <p className="qm-survey-unsure">{noPointsText(noPoints, false)}</p>}
        {isKept && (
          <input
            className="qm-field"
            placeholder="Question text"
            aria-label={`Question text of “${header}”`}
            // A field would leave out the breaks and join the words beside them.
            value={withoutBreaks(question)}
            onChange={({ target }) => onChange(column, { question: target.value })}
          />
        )}
      </div>
      <div className="qm-survey-place">
        <Segments
          label={`Where “${header}” goes`}
          options={PLACES}
          value={keep}
          onChange={(place) => onChange(column, { keep: place })}
        />
        {isKept && (
          <Select
            aria-label={`Type of “${header}”`}
            value={type}
            onChange={({ target }) =>
              onChange(column, { type: target.value as VariableType, keep: 'data' })
            }
          >
            {TYPES.map(({ id, label }) => (
              <option key={id} value={id} disabled={id === 'ordinal' && isNoScale}>
                {label}
              </option>
            ))}
          </Select>
        )}
      </div>
    </li>
  )
})
