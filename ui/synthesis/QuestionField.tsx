/*
 * Shows chosen research questions as removable chips, with a combobox to add more. The parent owns
 * the chosen ids and gets a whole new list on each change; what is typed, whether the list is open
 * and which option is active live here. The keyboard stays in the input throughout: the active
 * option is only pointed to by aria-activedescendant. Once all questions are chosen, the input
 * goes away.
 */
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import type { QuestionServed } from '../../core/documents/model/plan'
import { Chip } from '../kit/Chip'
import { useAsOpened } from '../kit/use-as-opened'
import './question-field.css'
import { inPlanOrder, questionOptions } from './question-options'

const GONE = 'not in the plan any more'

/** A research question by its number. */
export const QuestionLabel = ({
  questions,
  id,
}: {
  questions: readonly QuestionServed[]
  id: string
}) => {
  // An id can outlive its question. It is then shown as it is, with a title that says so, and not
  // dropped.
  const question = questions.find((each) => each.id === id)
  return question ? (
    <span className="qm-question" title={`${question.label}: ${question.text}`}>
      {question.label}
    </span>
  ) : (
    <span className="qm-question qm-question-gone" title={`${id}: ${GONE}`}>
      {id}
    </span>
  )
}

interface QuestionFieldProps {
  questions: readonly QuestionServed[]
  /**
   * May hold ids that are no longer in questions; they stay until somebody removes them.
   */
  chosen: readonly string[]
  onChange(chosen: string[]): void
  /** Opens its list above it. */
  above?: boolean
  /** Called where it would give up the keyboard. */
  onDone?(): void
}

/** Which of the plan's research questions something answers. */
export function QuestionField({ questions, chosen, onChange, above, onDone }: QuestionFieldProps) {
  const [typed, setTyped] = useState('')
  const [open, setOpen] = useState(false)
  // An index into options, not an id, so it goes back to 0 whenever the typed text changes or a
  // question is chosen.
  const [active, setActive] = useState(0)
  const field = useRef<HTMLInputElement>(null)
  const listId = useId()
  // Gets the typed text while the list is open and null while it is closed.
  const options = questionOptions(useAsOpened(questions, open ? typed : null), chosen, typed)

  const choose = (question: QuestionServed | undefined) => {
    // Enter passes options[active], which is undefined when nothing matches; the typed text then
    // stays as it is.
    if (!question) return
    onChange([...chosen, question.id])
    setTyped('')
    setActive(0)
    setOpen(false)
  }
  const end = () => (onDone ? onDone() : field.current?.blur())
  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method composes a character, Enter and the arrows belong to it and mustn't
    // choose or move here.
    if (event.nativeEvent.isComposing) return
    if (event.key === 'ArrowDown') {
      // The first press on a closed list only opens it, with the active option unchanged; the next
      // one moves down.
      if (open) setActive(Math.min(active + 1, options.length - 1))
      else setOpen(true)
    } else if (event.key === 'ArrowUp') setActive(Math.max(active - 1, 0))
    else if (event.key === 'Enter') {
      // Enter gives up the keyboard only when nothing is typed and the list is closed. With the
      // list open and nothing typed, it chooses the active option.
      if (!typed.trim() && !open) end()
      else choose(options[active])
    } else if (event.key === 'Escape') {
      // Escape takes two steps when something is typed: the first empties the field, the second
      // leaves it.
      if (typed) setTyped('')
      else end()
    } else return
    // Reached only by the four keys handled above. Stopping them keeps an editor around this field
    // from also taking Enter or Escape as its own; other keys returned earlier and go on as usual.
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    <div className="qm-question-field">
      {inPlanOrder(questions, chosen).map((id) => {
        // Undefined for a question that has left the plan. Its chip falls back to the bare id and
        // can still be removed.
        const question = questions.find((each) => each.id === id)
        const label = question?.label ?? id
        return (
          <Chip
            key={id}
            look={question ? 'tag' : 'missing'}
            className={question ? '' : 'qm-question-gone'}
            removeLabel={`Remove ${label}`}
            removeTitle="Remove this research question"
            onRemove={() => onChange(chosen.filter((each) => each !== id))}
          >
            {`${label} · ${question?.text ?? 'Not in the plan any more'}`}
          </Chip>
        )
      })}
      {questions.some(({ id }) => !chosen.includes(id)) && (
        <span className="qm-question-input">
          <input
            ref={field}
            className="qm-field"
            role="combobox"
            aria-label="Add a research question"
            aria-expanded={open}
            aria-controls={listId}
            aria-activedescendant={open ? `${listId}-${active}` : undefined}
            placeholder="Add research question · ↓ to list"
            value={typed}
            onChange={({ target }) => {
              setTyped(target.value)
              setActive(0)
              setOpen(true)
            }}
            onKeyDown={onKeyDown}
            onBlur={() => setOpen(false)}
          />
          {open && (
            <span
              id={listId}
              role="listbox"
              aria-label="Research questions"
              className={above ? 'qm-question-list qm-above' : 'qm-question-list'}
            >
              {options.map((question, index) => (
                // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the keyboard
                <span
                  key={question.id}
                  id={`${listId}-${index}`}
                  role="option"
                  aria-selected={index === active}
                  onPointerEnter={() => setActive(index)}
                  onMouseDown={(event) => {
                    // Pressing the mouse would move focus off the input, and its onBlur would
                    // close the list.
                    event.preventDefault()
                    choose(question)
                  }}
                >
                  <code>{question.label}</code> {question.text}
                </span>
              ))}
            </span>
          )}
        </span>
      )}
    </div>
  )
}
