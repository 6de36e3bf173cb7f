/*
 * Draws the panel's card for one survey question and turns each change in it into an `onEdit` call
 * holding only the fields concerned. The type decides which extra fields appear: answer options
 * for the choice types, ends and labels for a scale, none for open questions. Typed fields also
 * pass on what stood there before, and the boolean that comes back tells them whether the change
 * was taken. A scale is sent whole, so its four fields share one pending value that keeps quick
 * changes from undoing each other.
 */
import { useLayoutEffect, useRef } from 'react'
import type { QuestionServed } from '../../../core/documents/model/plan'
import {
  DEFAULT_SCALE,
  isScale,
  type QuestionType,
  SCALE_PROBLEM,
  type Scale,
  type SurveyFields,
  type SurveyQuestion,
} from '../../../core/documents/model/survey'
import { SameWords } from '../../kit/draft/SameWords'
import { Select } from '../../kit/fields'
import { useTypedText } from '../../kit/use-typed-text'
import { QuestionChoice } from './ResearchQuestions'

/**
 * The order here is the order in the menu.
 */
const TYPE_LABELS: Record<QuestionType, string> = {
  single: 'Single choice',
  multiple: 'Multiple choice',
  scale: 'Scale',
  open: 'Open',
}

interface QuestionCardProps {
  /** Of the survey's Study. */
  study: string
  /** From 1. */
  number: number
  question: SurveyQuestion
  researchQuestions: readonly QuestionServed[]
  onShow(): void
  /**
   * `from` is what stood there when somebody began to change it. False: refused, which the window has
   * said.
   */
  onEdit(edit: SurveyFields, from?: SurveyFields): Promise<boolean>
  onError(problem: unknown): void
}

/** One question of the survey; what is set here is written into its Markdown. */
export function QuestionCard(props: QuestionCardProps) {
  const { number, question, researchQuestions, onShow, onEdit } = props
  const { text, group, type, typeText, profile } = question
  // Shown only while the question has no type. A `typeText` of "Rating" reads “Rating”: pick a
  // type. Its option has an empty value, which the change handler ignores, so it can't be sent as
  // a type.
  const unknown = typeText ? `“${typeText}”: pick a type` : 'No type yet'
  return (
    <div className="qm-plan-item">
      <button type="button" title="Show in the editor" onClick={onShow}>
        <code>{`Q${number}`}</code> {text || 'Untitled question'}
      </button>
      {group && <p className="qm-quiet-text">{group}</p>}
      <Select
        aria-label={`Type of ${text}`}
        value={type ?? ''}
        onChange={({ target }) => target.value && onEdit({ type: target.value as QuestionType })}
      >
        {!type && <option value="">{unknown}</option>}
        {Object.entries(TYPE_LABELS).map(([value, label]) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </Select>
      {type === 'scale' && <ScaleFields {...props} />}
      {(type === 'single' || type === 'multiple') && <Options {...props} />}
      <QuestionChoice
        label={`Research question for ${text}`}
        value={question.question}
        questions={researchQuestions}
        none={profile ? 'No research question needed' : 'No research question'}
        onChange={(served) => onEdit({ question: served })}
      />
    </div>
  )
}

/**
 * Blank lines are dropped and order and repeats are kept: " Yes ", "" and "No" become `['Yes',
 * 'No']`.
 */
const optionsIn = (text: string): string[] =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)

function Options({ study, question: { text, options }, onEdit }: QuestionCardProps) {
  // `refused` and `draft` are taken out because the rest is spread onto the textarea, where they
  // don't belong.
  const { refused, draft, ...field } = useTypedText({
    id: `options ${study} ${text}`,
    saved: options.join('\n'),
    words: 'list',
    onCommit(typed, from) {
      // Both texts are split the same way, so spaces and blank lines don't make the old options
      // look different from the new ones.
      const [mine, before] = [optionsIn(typed), optionsIn(from)]
      return onEdit({ options: mine }, { options: before })
    },
  })
  return (
    <textarea
      {...field}
      // Enter begins the next option.
      onKeyDown={(event) => event.key !== 'Enter' && field.onKeyDown(event)}
      className="qm-field"
      aria-label={`Answer options of ${text}`}
      placeholder="Answer options, one per line"
      rows={Math.max(2, options.length)}
    />
  )
}

function ScaleFields({ question, onEdit, onError }: QuestionCardProps) {
  // A question without a scale yet shows the default one, and the first change writes that out in
  // full.
  const scale = question.scale ?? DEFAULT_SCALE
  // Whoever fills in both labels leaves the second before the first is read again.
  const sent = useRef<Scale | null>(null)
  // Merges one field's change into the newest scale known here. Suppose both labels are empty and
  // "Bad" then "Good" are filled in quickly: the second call starts from `sent`, which already has
  // "Bad", and sends both. Starting from `scale` it would send an empty first label and wipe out
  // "Bad".
  const change = async (patch: Partial<Scale>, began: Partial<Scale> = {}): Promise<boolean> => {
    const last = sent.current ?? scale
    const next = { ...last, ...patch }
    // Checked before anything is sent or remembered, so a scale that fails leaves `sent` as it
    // was. The false makes `Bound` put its old number back.
    if (!isScale(next)) {
      onError(SCALE_PROBLEM)
      return false
    }
    sent.current = next
    // The old scale is built on `last` too, so it includes a change still on its way; `began` then
    // puts back what the edited label held when typing started.
    const isSaved = await onEdit({ type: 'scale', scale: next }, { scale: { ...last, ...began } })
    // A later change may have replaced `sent` in the meantime, and that one must stay until its
    // own save ends. Once cleared, after a refusal too, the next change starts from the question
    // as read.
    if (sent.current === next) sent.current = null
    return isSaved
  }
  const { text } = question
  return (
    <div className="qm-scale">
      <Bound
        label={`Scale start of ${text}`}
        value={scale.min}
        onChange={(min) => change({ min })}
      />
      <EndLabel
        label={`Label of the scale start of ${text}`}
        value={scale.minLabel}
        onChange={(minLabel, from) => change({ minLabel }, { minLabel: from })}
      />
      <Bound label={`Scale end of ${text}`} value={scale.max} onChange={(max) => change({ max })} />
      <EndLabel
        label={`Label of the scale end of ${text}`}
        value={scale.maxLabel}
        onChange={(maxLabel, from) => change({ maxLabel }, { maxLabel: from })}
      />
    </div>
  )
}

interface FieldProps<Value> {
  label: string
  value: Value
  onChange(value: Value, from: Value): Promise<boolean>
}

/** Whatever can't be a scale's end is taken back. */
function Bound({ label, value, onChange }: FieldProps<number>) {
  // The input is uncontrolled: `defaultValue` counts only when it is first mounted, so later
  // values have to be set through this ref.
  const field = useRef<HTMLInputElement>(null)
  // A new value from the file takes the place of what stands here; Tab goes on from the same field.
  useLayoutEffect(() => {
    if (field.current) field.current.value = String(value)
  }, [value])
  return (
    <input
      ref={field}
      type="number"
      className="qm-field"
      aria-label={label}
      defaultValue={value}
      onBlur={async ({ target }) => {
        // An emptied field counts as unchanged; its `valueAsNumber` would be NaN.
        const typed = target.value === '' ? value : target.valueAsNumber
        // Writing the old value back also tidies an equal number: with 1 saved, "01" sends nothing
        // and shows as 1 again.
        if (typed === value || !(await onChange(typed, value))) target.value = String(value)
      }}
      onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.blur()}
    />
  )
}

function EndLabel({ label, value, onChange }: FieldProps<string>) {
  const { refused, draft, ...field } = useTypedText({
    saved: value,
    words: 'line',
    onCommit: onChange,
  })
  return (
    <>
      <input {...field} className="qm-field" aria-label={label} placeholder="Label" />
      <SameWords draft={draft} />
    </>
  )
}
