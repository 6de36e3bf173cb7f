/*
 * Renders a choice for each question of a draft and hands the pick back to it, where the join is
 * settled again. It holds no state: the checked side comes from question.pick, undefined until
 * somebody chooses.
 */
import { ClashSides } from '../ClashSides'
import { Radio } from '../fields'
import type { Draft } from './use-draft'

/**
 * Both is missing here: its own radio below offers it, except for single-line fields.
 */
const LABELS = { ours: 'Yours', theirs: 'Theirs' }

/** Asks what stays where the researcher and somebody else changed the same words. */
export const SameWords = <T extends object>({
  draft: { questions, pick },
}: {
  draft: Pick<Draft<T>, 'questions' | 'pick'>
}) =>
  questions.map((question) => (
    <ClashSides
      key={question.key}
      label="Somebody else changed these words too. What stays?"
      name={question.key}
      sides={question}
      prose
      labels={LABELS}
      pick={question.pick}
      onPick={(side) => pick(question, side)}
    >
      {!question.isLine && (
        <p className="qm-clash-more">
          <Radio
            name={question.key}
            checked={question.pick === 'both'}
            onChange={() => pick(question, 'both')}
          >
            Keep both
          </Radio>
        </p>
      )}
    </ClashSides>
  ))
