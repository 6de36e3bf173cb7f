/*
 * Lets the researcher say which points a scale has, and in what order. `ScalePoints` offers the
 * scales that fit the answers; where none fits or another is wanted, `PointOrder` has the answers
 * pressed from low to high. The result goes up through `onChange` and comes back as `told`, while
 * an order that is still incomplete lives in the draft of `PointOrder`.
 */
import { type KeyboardEvent, useState } from 'react'
import type { ColumnGuess } from '../../../core/quant/model/dataset-import'
import { Button } from '../../kit/Button'
import { Select } from '../../kit/fields'
import type { ToldScale } from './scale-questions'
import { noPointsText } from './survey-words'

interface ScalePointsProps {
  guess: ColumnGuess
  told: ToldScale | undefined
  onChange(scale: ToldScale | undefined): void
}

const ANOTHER = 'another'

/** Asks which points a scale has: its answers alone don't tell, and a wrong one spoils every mean. */
export function ScalePoints({ guess, told, onChange }: ScalePointsProps) {
  const { header, scales = [], noPoints = [] } = guess
  // Compares the texts, since an order made by pressing is an array of its own. It is -1 both when
  // nothing is told and when the told order is none of those offered; `isOrdered` tells these
  // apart.
  const chosen = scales.findIndex((scale) => scale.join('\n') === told?.points.join('\n'))
  const [ordering, setOrdering] = useState(scales.length === 0)
  // An order told at another column can arrive here through `told`, so it opens the ordering even
  // if nobody asked for that in this row.
  const isOrdered = ordering || (chosen < 0 && told !== undefined)
  return (
    <div className="qm-survey-scale">
      {scales.length > 1 && (
        <>
          <p>These answers fit several scales. From low to high, people could choose</p>
          <Select
            aria-label={`Scale of “${header}”`}
            value={isOrdered ? ANOTHER : chosen < 0 ? '' : chosen}
            onChange={({ target: { value } }) => {
              // For "another", `Number` gives NaN and the lookup undefined, so choosing Others…
              // also takes back the scale told before.
              const points = scales[Number(value)]
              setOrdering(value === ANOTHER)
              onChange(points && { points, noPoints })
            }}
          >
            <option value="" disabled>
              Choose…
            </option>
            {scales.map((scale, at) => (
              <option key={scale.join('\n')} value={at}>
                {`${scale.length} points: ${scale.join(' · ')}`}
              </option>
            ))}
            <option value={ANOTHER}>Others…</option>
          </Select>
        </>
      )}
      {isOrdered ? (
        <PointOrder guess={guess} told={told} onChange={onChange} />
      ) : (
        noPoints.length > 0 && (
          <p>
            {noPointsText(noPoints, true)}
            {scales.length === 1 && (
              <Button
                kind="quiet"
                small
                aria-label={`Change the scale of “${header}”`}
                onClick={() => setOrdering(true)}
              >
                Change…
              </Button>
            )}
          </p>
        )
      )}
    </div>
  )
}

/** The answers are pressed one after another; each gets its number. */
function PointOrder({ guess, told, onChange }: ScalePointsProps) {
  const { header, scales = [], answers = [], noPoints: asides = [] } = guess
  // The only scale that fits is the start, to be corrected instead of built anew. With none or
  // several, the order starts empty.
  const [draft, setDraft] = useState<ToldScale>({
    points: scales.length === 1 ? scales[0]! : [],
    noPoints: asides,
  })
  const [added, setAdded] = useState('')
  // What the parent holds wins; the draft counts only while nothing is told.
  const { points, noPoints } = told ?? draft
  const openWith = (scale: ToldScale) =>
    answers.filter((answer) => ![...scale.points, ...scale.noPoints].includes(answer))
  const tell = (next: ToldScale) => {
    // Kept even when undefined goes up: `told` is empty then, and the presses so far would be lost
    // without the draft.
    setDraft(next)
    // An order is whole with two points or more and no answer left open. With the answers A, B and
    // C, pressing A and B still passes undefined; pressing C passes all three.
    const isWhole = next.points.length > 1 && openWith(next).length === 0
    // Instead of a scale that was known, half a one isn't taken either: the import says so.
    onChange(isWhole || scales.length === 1 ? next : undefined)
  }
  const without = (list: readonly string[], answer: string) =>
    list.filter((each) => each !== answer)
  // A press toggles. A new point goes to the end, so the order of pressing is the order of the
  // scale. Taken out again, an answer that the guess had as no point returns to `noPoints`;
  // another one becomes open.
  const press = (answer: string) =>
    points.includes(answer)
      ? tell({
          points: without(points, answer),
          noPoints: asides.includes(answer) ? [...noPoints, answer] : noPoints,
        })
      : tell({ points: [...points, answer], noPoints: without(noPoints, answer) })
  const add = (event: KeyboardEvent) => {
    const point = added.trim()
    if (event.key !== 'Enter') return
    // Enter would otherwise submit the form around this field, so it is stopped even when there is
    // nothing to add.
    event.preventDefault()
    // A point that is there already has to be left alone, because `press` would take it out.
    if (!point || points.includes(point)) return
    press(point)
    setAdded('')
  }
  // The buttons stay in this order whatever is pressed. Added points follow them, and vanish once
  // unpressed, as only `points` holds them.
  const given = [...answers, ...asides]
  const open = openWith({ points, noPoints })
  return (
    <>
      <p>Press the answers from low to high:</p>
      <fieldset className="qm-survey-points" aria-label={`Order of “${header}”`}>
        {[...given, ...points.filter((point) => !given.includes(point))].map((answer) => {
          const place = points.indexOf(answer)
          return (
            <button
              key={answer}
              type="button"
              aria-pressed={place >= 0}
              onClick={() => press(answer)}
            >
              <span>{place >= 0 ? place + 1 : noPoints.includes(answer) ? '–' : ''}</span>
              {answer}
            </button>
          )
        })}
        <input
          className="qm-field"
          aria-label={`Add a point of “${header}” that nobody chose`}
          placeholder="Next, but nobody chose it"
          value={added}
          onChange={({ target }) => setAdded(target.value)}
          onKeyDown={add}
        />
      </fieldset>
      {points.length > 1 && open.length > 0 && (
        <Button
          small
          className="qm-survey-rest"
          onClick={() => tell({ points, noPoints: [...noPoints, ...open] })}
        >
          {open.length === 1 ? `“${open[0]}” is` : 'The others are'} no point of the scale
        </Button>
      )}
      {noPoints.length > 0 && <p>{noPointsText(noPoints, true)}</p>}
    </>
  )
}
