/*
 * Holds the pieces with which the plan pages link their items to research questions: the choice
 * itself, the notice for a plan that has no questions, and the list of questions nothing serves.
 * They keep no state; the pages pass in what was read and act on the choice.
 */
import type { QuestionServed } from '../../../core/documents/model/plan'
import { Button } from '../../kit/Button'
import { Select } from '../../kit/fields'
import { Notice } from '../../kit/states'
import type { ViewProps } from '../../kit/view'

/** Which of the plan's research questions something serves. */
export const QuestionChoice = ({
  label,
  value,
  questions,
  none = 'No research question',
  onChange,
}: {
  label: string
  /**
   * Null means none is chosen, which the select holds as an empty string. An id that matches no
   * question gets an option of its own, such as "RQ9 (not in the plan)", so it stays visible, and
   * the select stays enabled so that it can be cleared even when the plan has no questions.
   */
  value: string | null
  questions: readonly QuestionServed[]
  none?: string
  /** The choice shows at once: what is saved waits for the end of the promise. */
  onChange(question: string | null): unknown
}) => (
  <Select
    aria-label={label}
    value={value ?? ''}
    disabled={questions.length === 0 && value === null}
    onChange={({ target }) => onChange(target.value || null)}
  >
    <option value="">{none}</option>
    {questions.map(({ id, label, text }) => (
      <option key={id} value={id}>
        {`${label} · ${text}`}
      </option>
    ))}
    {value !== null && !questions.some(({ id }) => id === value) && (
      <option value={value}>{`${value} (not in the plan)`}</option>
    )}
  </Select>
)

/** Without research questions nothing can serve one. */
export const NoQuestions = ({
  what,
  study,
  view: { target, onOpenView },
}: {
  /** What would name them. */
  what: string
  /** The Study's name. */
  study: string
  view: ViewProps
}) => (
  <Notice tone="warning">
    <span>{`The plan has no research questions yet, so ${what} can't name one.`}</span>
    <Button
      small
      onClick={() => onOpenView({ id: 'research.plan', ref: target, title: `${study} · Plan` })}
    >
      Open the plan
    </Button>
  </Notice>
)

/**
 * Renders nothing for an empty list, so a caller needn't check first. The heading has to fit the
 * number of questions already.
 */
export const Uncovered = ({
  label,
  heading,
  questions,
}: {
  label: string
  heading: string
  questions: readonly QuestionServed[]
}) =>
  questions.length > 0 && (
    <section className="qm-plan-warning" aria-label={label}>
      <p>{heading}</p>
      <ul>
        {questions.map((question) => (
          <li key={question.id}>
            <code>{question.label}</code> {question.text}
          </li>
        ))}
      </ul>
    </section>
  )
