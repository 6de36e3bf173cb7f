import { type CSSProperties, type Ref, useState } from 'react'
import './field.css'
import { fieldKeys } from './field-keys'

interface InlineFieldProps {
  value: string
  /** Its accessible name. */
  label: string
  placeholder?: string
  /** Gets the trimmed text when it changed. False: it wasn't kept, so the typed text stays. */
  onCommit(text: string): unknown
  className?: string
  style?: CSSProperties
  disabled?: boolean
  ref?: Ref<HTMLTextAreaElement>
}

/** Text edited where it stands; leaving the field saves it. */
export function InlineField({ value, label, onCommit, className = '', ...rest }: InlineFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  // A new stored text replaces what was typed over the old one.
  const [stored, setStored] = useState(value)
  if (stored !== value) {
    setStored(value)
    setTyped(null)
  }

  const commit = async (text: string) => {
    if (text === value.trim()) return setTyped(null)
    if ((await onCommit(text)) !== false) setTyped((now) => (now?.trim() === text ? null : now))
  }

  return (
    <textarea
      rows={1}
      {...rest}
      aria-label={label}
      className={`qm-inline-field ${className}`.trim()}
      value={typed ?? value}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={(event) => commit(event.target.value.trim())}
      onKeyDown={fieldKeys(value, () => setTyped(null))}
    />
  )
}
