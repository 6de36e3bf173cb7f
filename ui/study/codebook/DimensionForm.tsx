import { useState } from 'react'
import { capitalise } from '../../../core/base/text'
import { ITEM_LABELS, ITEM_TYPES } from '../../../core/records/model/constants'
import type { Dimension } from '../../../core/records/model/records'
import { ActionPanel } from '../../kit/ActionPanel'
import { Segments } from '../../kit/Button'
import { Checkbox, Labelled } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'

export type DimensionDraft = Pick<Dimension, 'name' | 'definition' | 'select' | 'appliesTo'>

const EMPTY: DimensionDraft = {
  name: '',
  definition: '',
  select: 'one',
  appliesTo: [...ITEM_TYPES],
}

export function DimensionForm({
  title,
  confirm,
  initial = EMPTY,
  onSave,
  onCancel,
}: {
  title: string
  confirm: string
  initial?: DimensionDraft
  onSave(draft: DimensionDraft): unknown
  onCancel(): void
}) {
  const [draft, setDraft] = useState<DimensionDraft>({
    name: initial.name,
    definition: initial.definition,
    select: initial.select,
    appliesTo: initial.appliesTo,
  })
  const change = (patch: Partial<DimensionDraft>) => setDraft((last) => ({ ...last, ...patch }))
  const { name, definition, select, appliesTo } = draft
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
          placeholder="e.g. Journey step"
          value={name}
          onChange={({ target }) => change({ name: target.value })}
        />
      </Labelled>
      <div className="qm-labelled">
        <span>Values per item</span>
        <Segments
          label="Values per item"
          options={[
            { id: 'one', label: 'One' },
            { id: 'many', label: 'Several' },
          ]}
          value={select}
          onChange={(next) => change({ select: next })}
        />
      </div>
      <fieldset className="qm-applies">
        <legend>Applies to</legend>
        {ITEM_TYPES.map((type) => (
          <Checkbox
            key={type}
            checked={appliesTo.includes(type)}
            onChange={({ target }) =>
              change({
                appliesTo: target.checked
                  ? [...appliesTo, type]
                  : appliesTo.filter((each) => each !== type),
              })
            }
          >
            {capitalise(ITEM_LABELS[type])}
          </Checkbox>
        ))}
      </fieldset>
      <Labelled label="Definition">
        <textarea
          className="qm-field"
          rows={2}
          placeholder="What this dimension is for"
          value={definition}
          onChange={({ target }) => change({ definition: target.value })}
        />
      </Labelled>
    </ActionPanel>
  )
}
