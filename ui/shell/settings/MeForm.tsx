import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { Me } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine, Labelled } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import './me-form.css'

interface MeFormProps {
  /** The button's label. */
  submit?: string
  /** What comes after saving. Without it the form stays, and says "Saved." */
  onSaved?(): void
  /** A button elsewhere that names this id saves the form: then it has none of its own. */
  id?: string
  /** Where the form is all there is to do. */
  focused?: boolean
  children?: ReactNode
}

/** Who the researcher is, for the author of what they make. */
export function MeForm({ submit = 'Save', onSaved, id, focused = false, children }: MeFormProps) {
  const [stored, setStored] = useState<Me | null>(null)
  const [me, setMe] = useState({ name: '', email: '' })

  const show = (record: Me) => {
    setStored(record)
    setMe({ name: record.name, email: record.email })
  }
  useEffect(() => {
    const begin = (record: Me) => {
      setStored(record)
      setMe((typed) => (typed.name || typed.email ? typed : record))
    }
    // Without an answer the name can still be typed.
    quillmoor.app.me().then(begin, () => {})
  }, [])

  const field = useRef<HTMLInputElement>(null)
  useLayoutEffect(() => {
    if (focused) field.current?.focus()
  }, [focused])
  // The system's name for somebody is a guess, which typing replaces.
  useLayoutEffect(() => {
    const { current } = field
    if (current?.value && stored && !stored.set && current === document.activeElement)
      current.select()
  }, [stored])

  const unchanged =
    stored?.set === true && me.name.trim() === stored.name && me.email.trim() === stored.email
  const save = useSubmit(async () => {
    show(await quillmoor.app.setMe(me))
    if (onSaved) return onSaved()
    // The button stays shut until something changes.
    requestAnimationFrame(() => {
      if (!document.activeElement?.matches(':enabled')) field.current?.focus()
    })
  })

  return (
    <form
      className="qm-me-form"
      id={id}
      onSubmit={(event) => {
        event.preventDefault()
        save.submit()
      }}
    >
      <Labelled label="Your name">
        <input
          className="qm-field"
          required
          ref={field}
          data-autofocus={focused || undefined}
          placeholder="Maya Okafor"
          value={me.name}
          onChange={(event) => setMe({ ...me, name: event.target.value })}
        />
      </Labelled>
      <Labelled label="E-mail address">
        <input
          className="qm-field"
          type="email"
          placeholder="maya@example.org"
          value={me.email}
          onChange={(event) => setMe({ ...me, email: event.target.value })}
        />
      </Labelled>
      <ErrorLine>{save.error}</ErrorLine>
      {children}
      {id === undefined && (
        <div className="qm-settings-row">
          <Button
            kind="primary"
            small
            type="submit"
            disabled={save.busy || !me.name.trim() || (!onSaved && unchanged)}
          >
            {save.busy ? 'Saving…' : submit}
          </Button>
          {!onSaved && unchanged && <span className="qm-quiet-text">Saved.</span>}
        </div>
      )}
    </form>
  )
}
