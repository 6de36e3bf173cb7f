import { type FormEvent, type ReactNode, useEffect, useState } from 'react'
import type { Me } from '../../../app/bridge/channels'
import { errorText } from '../../../core/base/errors'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Labelled } from '../../kit/fields'

interface MeFormProps {
  /** The button's label. */
  submit: string
  /** What comes after saving. Without it the form stays, and says "Saved." */
  onSaved?(): void
  id?: string
  autoFocus?: boolean
  children?: ReactNode
}

/** Who the researcher is, for the author of what they make. */
export function MeForm({ submit, onSaved, id, autoFocus = false, children }: MeFormProps) {
  const [stored, setStored] = useState<Me | null>(null)
  const [me, setMe] = useState({ name: '', email: '' })
  const [saving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const show = (record: Me) => {
    setStored(record)
    setMe({ name: record.name, email: record.email })
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: read once, when the form opens
  useEffect(() => {
    quillmoor.app
      .me()
      .then(show)
      .catch((problem) => setError(errorText(problem)))
  }, [])

  const unchanged = stored?.set === true && me.name === stored.name && me.email === stored.email
  const save = async (event: FormEvent) => {
    event.preventDefault()
    setSaving(true)
    setError(null)
    try {
      show(await quillmoor.app.setMe(me))
      onSaved?.()
    } catch (problem) {
      setError(errorText(problem))
    } finally {
      setSaving(false)
    }
  }

  return (
    <form className="qm-me-form" id={id} onSubmit={save}>
      <Labelled label="Your name">
        <input
          className="qm-field"
          required
          // biome-ignore lint/a11y/noAutofocus: only where the form is all there is to do
          autoFocus={autoFocus}
          value={me.name}
          onChange={(event) => setMe({ ...me, name: event.target.value })}
        />
      </Labelled>
      <Labelled label="E-mail address">
        <input
          className="qm-field"
          type="email"
          value={me.email}
          onChange={(event) => setMe({ ...me, email: event.target.value })}
        />
      </Labelled>
      {children}
      {error && (
        <p className="qm-field-error" role="alert">
          {error}
        </p>
      )}
      <div className="qm-settings-row">
        <Button
          kind="primary"
          type="submit"
          disabled={saving || !me.name.trim() || (!onSaved && unchanged)}
        >
          {saving ? 'Saving…' : submit}
        </Button>
        {!onSaved && unchanged && <span className="qm-quiet-text">Saved.</span>}
      </div>
    </form>
  )
}
