/*
 * Shows one variable as a list item: its question and a line of facts, then its answers. A private
 * variable shows its question and name but neither type nor counts, and a note in place of the
 * answers. AnswerSummary is drawn only for a variable that isn't private and has answers.
 */
import type { VariableSummary } from '../../../core/quant/model/dataset-page'
import type { VariableType } from '../../../core/quant/model/dataset-records'
import { Icon } from '../../kit/icons/Icon'
import { AnswerSummary } from './AnswerSummary'
import { num } from './num'

const TYPE_LABEL: Record<VariableType, string> = {
  single: 'Single choice',
  multiple: 'Multiple choice',
  ordinal: 'Scale',
  numeric: 'Number',
  date: 'Date',
  text: 'Open text',
  id: 'ID',
  metadata: 'About the response',
}

/** One question of the survey: what was asked left, its answers right. */
export function VariableCard({
  variable,
  number,
  respondents,
}: {
  variable: VariableSummary
  /** Its place in the data dictionary, from 1. */
  number: number
  /**
   * Only words the empty case: whether nobody answered or there was nobody to answer.
   */
  respondents: number
}) {
  const { id, name, question, type, answered } = variable
  // Tested before `answered` below, so that a private variable never reads as one that nobody
  // answered.
  const isPrivate = variable.private
  return (
    <li id={id} className={isPrivate ? 'qm-private' : undefined}>
      <span className="qm-variable-number">{number}</span>
      <div>
        <h2>{question || name || id}</h2>
        <p className="qm-quiet-text">
          {name && (
            <>
              <code>{name}</code>
              {' · '}
            </>
          )}
          {isPrivate
            ? 'Personal data'
            : [TYPE_LABEL[type], `${num(answered)} answered`, missingText(variable)]
                .filter(Boolean)
                .join(' · ')}
        </p>
      </div>
      <div>
        {isPrivate ? (
          <p className="qm-quiet-text qm-private-note">
            <Icon name="lock" size={14} />
            Kept private on this computer: its answers aren’t in the Workspace, so none are shown.
          </p>
        ) : answered === 0 ? (
          <p className="qm-quiet-text">{respondents > 0 ? 'No one answered.' : 'No answers.'}</p>
        ) : (
          <AnswerSummary variable={variable} label={TYPE_LABEL[type]} />
        )}
      </div>
    </li>
  )
}

/**
 * With 5 missing, 3 of them coded 99 and 2 coded 98, this gives “5 missing (99 × 3, 98 × 2)”.
 * Without codes the brackets go, and with none missing the empty text is filtered out of the line.
 */
function missingText({ missing, missingCodes = [] }: VariableSummary): string {
  if (missing === 0) return ''
  const codes = missingCodes.map(({ value, n }) => `${value} × ${num(n)}`).join(', ')
  return `${num(missing)} missing${codes && ` (${codes})`}`
}
