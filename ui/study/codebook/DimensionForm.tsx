/*
 * Edits the name, definition, number of values per item and item types of a dimension, new or
 * existing. The input lives in a draft from `useDraft`: fields report partial changes to it, and
 * `DraftPanel` gets the draft together with the callbacks for saving and closing. The form runs no
 * command itself; that is left to the caller's `onSave` and `onKeepAsNew`.
 */
import { capitalise } from '../../../core/base/text'
import { ITEM_LABELS, ITEM_TYPES } from '../../../core/records/model/general-tag-rules'
import type { Dimension } from '../../../core/records/model/records'
import { Segments } from '../../kit/Button'
import { DraftPanel } from '../../kit/draft/DraftPanel'
import { useDraft } from '../../kit/draft/use-draft'
import { Checkbox, Labelled } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'

/**
 * The values of a dimension are not part of this; they are edited one by one elsewhere.
 */
export type DimensionDraft = Pick<Dimension, 'name' | 'definition' | 'select' | 'appliesTo'>

/**
 * A new dimension starts with one value per item and every item type ticked. The list is copied,
 * so the draft doesn't share the constant's array.
 */
const EMPTY: DimensionDraft = {
  name: '',
  definition: '',
  select: 'one',
  appliesTo: [...ITEM_TYPES],
}

/**
 * Callers may pass a whole dimension, which the type allows. Picking the four fields keeps its id
 * and values out of the draft, and so out of what is compared and saved.
 */
const draftOf = ({ name, definition, select, appliesTo }: DimensionDraft): DimensionDraft => ({
  name,
  definition,
  select,
  appliesTo,
})

export function DimensionForm({
  id,
  title,
  confirm,
  saved = EMPTY,
  onSave,
  onKeepAsNew,
  onClose,
}: {
  /** The dimension's; another for a new one. */
  id: string
  title: string
  confirm: string
  /** The dimension as it is now; null once somebody deleted it. */
  saved?: DimensionDraft | null
  /** Gets what was changed, and what that was before; a new one is changed from nothing. */
  onSave(changes: Partial<DimensionDraft>, from: Partial<DimensionDraft>): Promise<unknown>
  onKeepAsNew?(draft: DimensionDraft): Promise<unknown>
  onClose(): void
}) {
  // The default for `saved` applies only when it is left out. Null passes through as null, which
  // tells the draft that the dimension is gone rather than new.
  const draft = useDraft<DimensionDraft>({
    id,
    saved: saved && draftOf(saved),
    texts: { name: 'line', definition: 'text' },
  })
  const { change } = draft
  // `appliesTo` is replaced, never changed in place: ticking a type appends it, so the order
  // follows the ticking, and unticking filters it out. Only a blank name disables saving; an empty
  // list of types does not.
  const { name, definition, select, appliesTo } = draft.value
  return (
    <DraftPanel
      draft={draft}
      what="dimension"
      title={title}
      confirm={confirm}
      disabled={!name.trim()}
      onSave={onSave}
      onKeepAsNew={onKeepAsNew}
      onClose={onClose}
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
    </DraftPanel>
  )
}
