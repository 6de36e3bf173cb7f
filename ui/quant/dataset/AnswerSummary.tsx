/*
 * Draws the answers to one variable from whichever summary it carries: counts as a table with
 * bars, numbers and dates as a few statistics, text as a count of different answers. The first
 * summary present decides, in that order, and the type only adds details. With none of them, a
 * line says that no answers could be read as that type.
 */
import { plural } from '../../../core/base/text'
import type { AnswerCount, VariableSummary } from '../../../core/quant/model/dataset-page'
import { num, shareText } from './num'

/** A small picture of what people answered. */
export function AnswerSummary({
  variable,
  label,
}: {
  /**
   * Shares divide by its `answered`, which VariableCard has found not to be 0 before it draws
   * this.
   */
  variable: VariableSummary
  /** What its type is called. */
  label: string
}) {
  const { type, answered, counts, numbers, dates, text } = variable
  if (counts)
    return (
      <>
        <Counts counts={counts} answered={answered} />
        {type === 'multiple' && (
          <p className="qm-quiet-text">
            {`Respondents could choose several: shares are of the ${num(answered)} who answered.`}
          </p>
        )}
      </>
    )
  if (numbers)
    return (
      <Statistics
        values={[
          ['Lowest', num(numbers.min)],
          ['Median', num(numbers.median)],
          ['Mean', num(numbers.mean)],
          ['Highest', num(numbers.max)],
        ]}
        other={numbers.other}
        what="a number"
      />
    )
  if (dates)
    return (
      <Statistics
        values={[
          ['Earliest', dates.first],
          ['Latest', dates.last],
        ]}
        other={dates.other}
        what="a date"
      />
    )
  // Examples are quoted for open text only; another type with a text summary shows just how many
  // answers differ.
  if (text)
    return (
      <>
        <p className="qm-quiet-text">
          {text.distinct === answered
            ? 'Every answer is different'
            : plural(text.distinct, 'different answer')}
        </p>
        {type === 'text' && text.examples.map((example) => <q key={example}>{example}</q>)}
      </>
    )
  return <p className="qm-quiet-text">{`No answers read as a ${label.toLowerCase()}.`}</p>
}

/**
 * Bars are measured against the largest count but shares against those who answered. With counts
 * of 30 and 10 among 50, the bars are 100% and about 33% wide while the shares read 60% and 20%. A
 * count of 0 gets no bar, and a tiny one keeps at least a pixel.
 */
const Counts = ({ counts, answered }: { counts: readonly AnswerCount[]; answered: number }) => {
  // The 1 keeps the division below sound when every count is 0.
  const most = Math.max(1, ...counts.map(({ n }) => n))
  return (
    <table className="qm-answer-counts">
      <tbody>
        {counts.map(({ value, label, n, unlisted }) => (
          <tr
            key={value}
            title={
              unlisted ? 'Given in the data but not one of the answers in schema.yaml' : undefined
            }
          >
            <th scope="row">
              {value}
              {label && <span className="qm-quiet-text"> · {label}</span>}
              {unlisted && <span className="qm-quiet-text"> · not in the dictionary</span>}
            </th>
            <td>
              <i
                className={unlisted ? 'qm-answer-bar qm-unlisted' : 'qm-answer-bar'}
                style={{ width: n && `max(1px, ${(n / most) * 100}%)` }}
              />
            </td>
            <td>{num(n)}</td>
            <td>{shareText(n, answered)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

const Statistics = ({
  values,
  other,
  what,
}: {
  /**
   * Labels serve as keys too, so they must differ within one list.
   */
  values: readonly [label: string, value: string][]
  /** Answers left out. */
  other: number
  /**
   * Completes the line on answers left out, as in “3 answers not a number”.
   */
  what: string
}) => (
  <>
    <dl className="qm-statistics">
      {values.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
    {other > 0 && <p className="qm-quiet-text">{`${plural(other, 'answer')} not ${what}`}</p>}
  </>
)
