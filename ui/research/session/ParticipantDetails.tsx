/*
 * Lists a Session's attributes and adds or removes them through a parent that may refuse the
 * change. Every change is sent as the whole next record together with the record it started from,
 * which lets the receiver notice what somebody else did meanwhile. The draft stays in this
 * component, so it outlasts both a closed popover and a refused change. Suggestions are gathered
 * from the Study's other Sessions by `useUsedValues` and offered through datalists.
 */
import { useEffect, useId, useRef, useState } from 'react'
import type { SessionRecord } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { Button, IconButton } from '../../kit/Button'
import { Popover } from '../../kit/Popover'

type Attributes = SessionRecord['attributes']

/** Always suggested, in this order. */
const SUGGESTED = ['age', 'role', 'segment', 'market']

interface ParticipantDetailsProps {
  attributes: Attributes
  /** The Study's reference. */
  study: string
  /** `from` is what was there when somebody began. False: refused, which the window has said. */
  onChange(next: Attributes, from: Attributes): Promise<boolean>
}

/** Details of who took part, by which Findings can be split. */
export function ParticipantDetails({ attributes, study, onChange }: ParticipantDetailsProps) {
  const [adding, setAdding] = useState(false)
  const [name, setName] = useState('')
  // Name and value are cleared only in `add`, once the change was accepted or there was nothing to
  // send.
  const [value, setValue] = useState('')
  /** As it was when the form opened; as it is now, once that was told. */
  const began = useRef(attributes)
  const entries = Object.entries(attributes)

  // Waits for the answer before it closes the form. Suppose it opened on no details and somebody
  // else adds `role: PM` before `role: Ops lead` is sent: the change still goes out with the empty
  // record as its start. If that is refused, the form stays open with its text.
  const add = async () => {
    const [label, text] = [name.trim(), value.trim()]
    if (label && text && !(await onChange({ ...attributes, [label]: text }, began.current))) {
      // After a refusal the next try starts from the attributes this form was last drawn with.
      // Pressing Add again then counts as a change made in knowledge of them; with the old start
      // it would be compared with the same outdated record again.
      began.current = attributes
      return
    }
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
                onChange(
                  Object.fromEntries(entries.filter(([other]) => other !== label)),
                  attributes,
                )
              }
            />
          </dd>
        </div>
      ))}
      <div className={entries.length > 0 ? 'qm-details-more' : undefined}>
        <dd>
          <Popover
            open={adding}
            // What is typed stays there for the next time.
            onClose={() => setAdding(false)}
            label="New detail"
            trigger={
              <button
                type="button"
                className="qm-details-press"
                aria-expanded={adding}
                title="About who took part, e.g. role: Ops lead or segment: SMB. Findings can be split by it; never a name."
                onClick={() => {
                  // Taken at the press, not at each drawing: attributes that arrive while somebody
                  // types must not pass for what they saw when they began.
                  began.current = attributes
                  setAdding(!adding)
                }}
              >
                {entries.length > 0 ? 'Add…' : 'Add detail… (age, role, segment)'}
              </button>
            }
          >
            <form
              className="qm-details-new"
              onSubmit={(event) => {
                // Without this the browser would submit the form itself and load the page anew.
                // Going through the form's submit lets Enter in a field do the same as the Add
                // button.
                event.preventDefault()
                add()
              }}
            >
              <Inputs
                {...{ name, setName, value, setValue, study }}
                taken={Object.keys(attributes)}
              />
              <Button small type="submit" disabled={!name.trim() || !value.trim()}>
                Add
              </Button>
              <Button kind="quiet" small onClick={() => setAdding(false)}>
                Cancel
              </Button>
            </form>
          </Popover>
        </dd>
      </div>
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
  // What is typed is looked up in this plain object, so the lookup below asks `Object.hasOwn`
  // first. A name such as `constructor` would otherwise find an inherited function, which has no
  // `map` for `Options` to call.
  const used = useUsedValues(study)
  const suggested = new Set([...SUGGESTED, ...Object.keys(used)])
  // A detail that the Session has is not suggested again, though it can still be typed, which
  // replaces its value.
  for (const label of taken) suggested.delete(label)
  return (
    <>
      <input
        data-autofocus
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
      <Options
        id={values}
        options={Object.hasOwn(used, name.trim()) ? (used[name.trim()] ?? []) : []}
      />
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
    // Tells an answer that comes after the Study changed, or after the inputs are gone, that it is
    // no longer wanted.
    let gone = false
    const read = async () => {
      const { sessions } = await quillmoor.run('research', 'sessionList', study)
      const all = sessions.flatMap(({ attributes }) => Object.entries(attributes))
      // Goes through all entries for one name; entries of other names give an empty array, which
      // `flatMap` leaves out.
      const values = (name: string) =>
        all.flatMap(([other, value]) => (other === name ? value : []))
      // Repeated names give the same pair again, and `Object.fromEntries` keeps one of them.
      // `segment: SMB` in two Sessions and `segment: Enterprise` in a third give `segment:
      // ['Enterprise', 'SMB']`.
      const sorted = all.map(([name]) => [name, [...new Set(values(name))].sort()])
      if (!gone) setUsed(Object.fromEntries(sorted))
    }
    // Without them there are only fewer suggestions.
    read().catch(() => {})
    // Until the new Study's answer is there, the earlier suggestions stay.
    return () => {
      gone = true
    }
  }, [study])
  return used
}
