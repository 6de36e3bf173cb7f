/*
 * Lists a Session's attributes, each with a button to remove it, and adds one through a small form
 * that opens in place. The attributes themselves belong to the parent: adding and removing both
 * build a whole new record and hand it to `onChange`, and the list changes once the parent passes
 * new props. Only the draft and whether the form is open are kept here. Suggestions for both
 * fields come from the other Sessions of the same Study, read when the form's inputs mount.
 */
import { useEffect, useId, useState } from 'react'
import type { SessionRecord } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { IconButton } from '../../kit/Button'
import { ATTRIBUTE_NAMES } from '../kit/names'

type Attributes = SessionRecord['attributes']

interface AttributesFieldProps {
  attributes: Attributes
  /** The Study's reference. */
  study: string
  /**
   * Gets the complete next record, not just the detail that changed.
   */
  onChange(next: Attributes): void
}

/** Details of who took part, by which Findings can be split. */
export function AttributesField({ attributes, study, onChange }: AttributesFieldProps) {
  const [adding, setAdding] = useState(false)
  // The draft lives here rather than in `Inputs`, so it outlasts the form: Escape and Cancel only
  // hide it, and opening it again shows what was typed.
  const [name, setName] = useState('')
  const [value, setValue] = useState('')
  const entries = Object.entries(attributes)

  // Closes the form whatever was typed, but calls `onChange` only if name and value are both more
  // than spaces. A name that is there already gets the new value: `role: PM` with `role` and `Ops
  // lead` typed becomes `role: Ops lead`.
  const add = () => {
    const [label, text] = [name.trim(), value.trim()]
    if (label && text) onChange({ ...attributes, [label]: text })
    setName('')
    setValue('')
    setAdding(false)
  }
  return (
    <>
      {entries.map(([label, text]) => (
        <div key={label} title={`${label}: ${text}`}>
          <dt>{label}</dt>
          <dd>
            {text}
            <IconButton
              icon="close"
              size={10}
              className="qm-details-remove"
              label={`Remove ${label}`}
              onClick={() =>
                onChange(Object.fromEntries(entries.filter(([other]) => other !== label)))
              }
            />
          </dd>
        </div>
      ))}
      {adding ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys of its fields
        <div
          className="qm-details-new"
          onKeyDown={(event) => {
            // Enter on Add or Cancel must stay the button's own press, and Enter while an input
            // method is composing only accepts the composed text. Neither may add the detail.
            if (event.target instanceof HTMLButtonElement || event.nativeEvent.isComposing) return
            if (event.key === 'Enter') add()
            else if (event.key === 'Escape') setAdding(false)
            else return
            // Reached only for Enter and Escape, which are used up here so that handlers further
            // up don't act on them too. Other keys have returned above and type as usual.
            event.preventDefault()
            event.stopPropagation()
          }}
        >
          <Inputs {...{ name, setName, value, setValue, study }} taken={Object.keys(attributes)} />
          <button
            type="button"
            className="qm-details-press"
            disabled={!name.trim() || !value.trim()}
            onClick={add}
          >
            Add
          </button>
          <button type="button" className="qm-details-press" onClick={() => setAdding(false)}>
            Cancel
          </button>
        </div>
      ) : (
        <div className={entries.length > 0 ? 'qm-details-more' : undefined}>
          <button
            type="button"
            className="qm-details-press"
            title="About who took part, e.g. role: Ops lead or segment: SMB. Findings can be split by it; never a name."
            onClick={() => setAdding(true)}
          >
            {entries.length > 0 ? 'Add…' : 'Add detail… (age, role, segment)'}
          </button>
        </div>
      )}
    </>
  )
}

interface InputsProps {
  name: string
  setName(name: string): void
  value: string
  setValue(value: string): void
  study: string
  /** Names that the Session has already. */
  taken: readonly string[]
}

function Inputs({ name, setName, value, setValue, study, taken }: InputsProps) {
  const names = useId()
  const values = useId()
  const used = useUsedValues(study)
  // The fixed names come first and then those in use. The Set keeps the first of each, so a name
  // in both lists is offered once.
  const suggested = new Set([...ATTRIBUTE_NAMES, ...Object.keys(used)])
  for (const label of taken) suggested.delete(label)
  return (
    <>
      <input
        // biome-ignore lint/a11y/noAutofocus: it was just asked for
        autoFocus
        className="qm-field"
        list={names}
        placeholder="role"
        aria-label="Detail, e.g. role or segment"
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <input
        className="qm-field"
        list={values}
        placeholder="Ops lead"
        aria-label="Its value, e.g. Ops lead"
        value={value}
        onChange={(event) => setValue(event.target.value)}
      />
      <Options id={names} options={[...suggested]} />
      <Options id={values} options={used[name.trim()] ?? []} />
    </>
  )
}

const Options = ({ id, options }: { id: string; options: readonly string[] }) => (
  <datalist id={id}>
    {options.map((option) => (
      <option key={option} value={option} />
    ))}
  </datalist>
)

/** What the Study's Sessions say already, by the detail's name. */
function useUsedValues(study: string): Readonly<Record<string, readonly string[]>> {
  const [used, setUsed] = useState({})
  useEffect(() => {
    // Set by the cleanup when the Study changes or the form goes, so that a late answer can't
    // replace the suggestions of a newer Study.
    let gone = false
    const read = async () => {
      const { sessions } = await quillmoor.run('research', 'sessionList', study)
      const all = sessions.flatMap(({ attributes }) => Object.entries(attributes))
      // Gives a name's values across all Sessions, repeats included; the empty array makes
      // `flatMap` drop the entries of other names.
      const values = (name: string) =>
        all.flatMap(([other, value]) => (other === name ? value : []))
      // A name used in three Sessions comes up three times here, each time with the same list, and
      // `Object.fromEntries` folds them into one key. So `role: PM`, `role: Ops lead` and `role:
      // PM` end as `role: ['Ops lead', 'PM']`.
      const sorted = all.map(([name]) => [name, [...new Set(values(name))].sort()])
      if (!gone) setUsed(Object.fromEntries(sorted))
    }
    // Without them there are only fewer suggestions.
    read().catch(() => {})
    return () => {
      gone = true
    }
  }, [study])
  return used
}
