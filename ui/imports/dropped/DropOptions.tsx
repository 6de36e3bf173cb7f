/*
 * Draws the choices that hold for the whole drop and keeps no state of its own: each control sends
 * a patch with one field, which the dialog merges into its options. A hidden group still counts,
 * with the values it last had.
 */
import { Checkbox, Labelled, Select } from '../../kit/fields'
import type { SurveyMode } from './drop-kinds'

/** What holds for all dropped files. */
export interface Options {
  /**
   * For recordings only: false imports a reference to the file where it lies. It has no effect
   * when files are moved.
   */
  copy: boolean
  transcribe: boolean
  /**
   * Holds for the first questionnaire that goes in; later ones are appended to it.
   */
  survey: SurveyMode
}

/** Until somebody chooses. */
export const USUAL_OPTIONS: Options = { copy: true, transcribe: true, survey: 'append' }

interface DropOptionsProps {
  options: Options
  /** Survey questions come in where somebody wrote some already. */
  hasSurvey: boolean
  /**
   * Also false when files are moved, so `transcribe` then keeps the value it had without being
   * asked about.
   */
  hasRecordings: boolean
  /** "in <drive>" or "via git": teammates need a copy. */
  shared: string | null
  disabled: boolean
  onChange(patch: Partial<Options>): void
}

/**
 * `shared` ticks and locks the copy box without sending a patch, so the caller must force the copy
 * itself.
 */
export const DropOptions = ({
  options: { copy, transcribe, survey },
  hasSurvey,
  hasRecordings,
  shared,
  disabled,
  onChange,
}: DropOptionsProps) => (
  <>
    {hasSurvey && (
      <Labelled label="This Study has survey questions already">
        <Select
          value={survey}
          disabled={disabled}
          onChange={({ target }) => onChange({ survey: target.value as SurveyMode })}
        >
          <option value="append">Add the dropped questions to their end</option>
          <option value="replace">Replace them with the dropped questions</option>
        </Select>
      </Labelled>
    )}
    {hasRecordings && (
      <fieldset className="qm-import-choices">
        <Checkbox
          checked={copy || shared !== null}
          disabled={disabled || shared !== null}
          onChange={({ target }) => onChange({ copy: target.checked })}
        >
          Copy recordings into the Workspace
          {shared && <small>{` · always, as it is shared ${shared}`}</small>}
        </Checkbox>
        <Checkbox
          checked={transcribe}
          disabled={disabled}
          onChange={({ target }) => onChange({ transcribe: target.checked })}
        >
          Transcribe after import
        </Checkbox>
      </fieldset>
    )}
  </>
)
