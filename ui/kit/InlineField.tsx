import type { CSSProperties, Ref } from 'react'
import './field.css'
import { useTypedText } from './use-typed-text'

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
  const { refused, ...field } = useTypedText(
    value,
    async (text) => (await onCommit(text)) !== false,
  )
  return (
    <textarea
      rows={1}
      {...rest}
      {...field}
      aria-label={label}
      aria-invalid={refused}
      className={`qm-inline-field ${className}`.trim()}
    />
  )
}
