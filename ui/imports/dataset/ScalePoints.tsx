import { type KeyboardEvent, useState } from 'react'
import type { ColumnGuess } from '../../../core/quant/model/dataset-import'
import { Select } from '../../kit/fields'

interface ScalePointsProps {
  guess: ColumnGuess
  points: readonly string[] | undefined
  onChange(points: string[] | undefined): void
}

const ANOTHER = 'another'

/** Asks which points a scale has: its answers alone don't tell, and a wrong one spoils every mean. */
export function ScalePoints({ guess, points, onChange }: ScalePointsProps) {
  const { header, scales = [], answers = [] } = guess
  const chosen = points ? scales.findIndex((scale) => scale.join('\n') === points.join('\n')) : -1
  const [ordering, setOrdering] = useState(scales.length === 0)
  const isOrdered = chosen < 0 && (ordering || points !== undefined)
  return (
    <div className="qm-survey-scale">
      {scales.length > 0 && (
        <>
          <p>These answers fit several scales. From low to high, people could choose</p>
          <Select
            aria-label={`Scale of “${header}”`}
            value={isOrdered ? ANOTHER : chosen < 0 ? '' : chosen}
            onChange={({ target: { value } }) => {
              setOrdering(value === ANOTHER)
              onChange(scales[Number(value)])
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
      {isOrdered && (
        <PointOrder header={header} answers={answers} points={points} onChange={onChange} />
      )}
    </div>
  )
}

/** The answers are pressed one after another; each gets its number. */
function PointOrder({
  header,
  answers,
  points,
  onChange,
}: Omit<ScalePointsProps, 'guess'> & { header: string; answers: readonly string[] }) {
  const [picked, setPicked] = useState<readonly string[]>(points ?? [])
  const [added, setAdded] = useState('')
  const now = points ?? picked
  const pick = (next: readonly string[]) => {
    setPicked(next)
    onChange(answers.every((answer) => next.includes(answer)) ? [...next] : undefined)
  }
  const add = (event: KeyboardEvent) => {
    const point = added.trim()
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (!point || now.includes(point)) return
    pick([...now, point])
    setAdded('')
  }
  const others = now.filter((point) => !answers.includes(point))
  return (
    <>
      <p>Press the answers from low to high:</p>
      <fieldset className="qm-survey-points" aria-label={`Order of “${header}”`}>
        {[...answers, ...others].map((answer) => {
          const place = now.indexOf(answer)
          return (
            <button
              key={answer}
              type="button"
              aria-pressed={place >= 0}
              onClick={() =>
                pick(place < 0 ? [...now, answer] : now.filter((point) => point !== answer))
              }
            >
              <span>{place < 0 ? '' : place + 1}</span>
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
    </>
  )
}
