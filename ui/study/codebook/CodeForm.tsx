import { useState } from 'react'
import { type Colour, PALETTE } from '../../../core/records/model/constants'
import type { Code, Study } from '../../../core/records/model/records'
import { studyRef } from '../../../core/records/model/records'
import { ActionPanel } from '../../kit/ActionPanel'
import { Chip } from '../../kit/Chip'
import { Labelled, Select } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'
import './code-form.css'

export interface CodeDraft {
  name: string
  definition: string
  /** Null until one is chosen: then the command picks. */
  colour: Colour | null
  parent: string | null
  /** The Study whose Codebook it goes into; null for shared codes. */
  study: string | null
}

interface CodeFormProps {
  title: string
  confirm: string
  initial?: Partial<CodeDraft>
  /** Without them there is no choice of a parent. */
  parents?: readonly Pick<Code, 'id' | 'name'>[]
  /** Without them there is no choice of a Codebook. */
  studies?: readonly Study[]
  onSave(draft: CodeDraft): unknown
  onCancel(): void
}

/** A code, or a value of a general tag. */
export function CodeForm({
  title,
  confirm,
  initial,
  parents,
  studies = [],
  onSave,
  onCancel,
}: CodeFormProps) {
  const [draft, setDraft] = useState<CodeDraft>({
    name: '',
    definition: '',
    colour: null,
    parent: null,
    study: null,
    ...initial,
  })
  const change = (patch: Partial<CodeDraft>) => setDraft((last) => ({ ...last, ...patch }))
  const { name, definition, colour, parent, study } = draft
  return (
    <ActionPanel
      title={title}
      confirm={confirm}
      disabled={!name.trim()}
      onConfirm={() => onSave(draft)}
      onCancel={onCancel}
    >
      <Labelled label="Name">
        <input
          ref={takeFocus}
          className="qm-field"
          required
          value={name}
          onChange={({ target }) => change({ name: target.value })}
        />
      </Labelled>
      {studies.length > 0 && (
        <Labelled label="Codebook">
          <Select
            value={study ?? ''}
            onChange={({ target }) => change({ study: target.value || null })}
          >
            <option value="">Shared</option>
            {studies.map((each) => (
              <option key={each.path} value={studyRef(each)}>
                {`${each.name} only`}
              </option>
            ))}
          </Select>
        </Labelled>
      )}
      {parents && (
        <Labelled label="Parent">
          <Select
            value={parent ?? ''}
            onChange={({ target }) => change({ parent: target.value || null })}
          >
            <option value="">None (top level)</option>
            {parents.map((each) => (
              <option key={each.id} value={each.id}>
                {each.name}
              </option>
            ))}
          </Select>
        </Labelled>
      )}
      <Labelled label="Definition">
        <textarea
          className="qm-field"
          rows={2}
          placeholder="When to apply this code"
          value={definition}
          onChange={({ target }) => change({ definition: target.value })}
        />
      </Labelled>
      <Colours name={name.trim()} value={colour} onChange={(next) => change({ colour: next })} />
    </ActionPanel>
  )
}

const Colours = ({
  name,
  value,
  onChange,
}: {
  name: string
  value: Colour | null
  onChange(colour: Colour): void
}) => (
  <fieldset className="qm-colours">
    <legend>Colour</legend>
    {PALETTE.map((colour, index) => (
      <label key={colour}>
        <input
          type="radio"
          name="colour"
          checked={colour === value}
          aria-label={`Colour ${index + 1}`}
          onChange={() => onChange(colour)}
        />
        <Chip
          look="tag"
          colour={colour}
          icon={colour === value ? 'check' : undefined}
          className={colour === value ? 'qm-chosen' : ''}
        >
          {name || `Colour ${index + 1}`}
        </Chip>
      </label>
    ))}
    {!value && <p className="qm-quiet-text">Picked for you if you leave it.</p>}
  </fieldset>
)
