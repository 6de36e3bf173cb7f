import type { CSSProperties, Ref } from 'react'
import { SameWords } from './draft/SameWords'
import './field.css'
import { useTypedText } from './use-typed-text'

interface InlineFieldProps {
  /** Of what the text is. */
  id: string
  value: string
  /** Its accessible name. */
  label: string
  placeholder?: string
  /**
   * Gets the trimmed text when it changed, and what stood there before. False: it wasn't kept, so the
   * typed text stays.
   */
  onCommit(text: string, from: string): unknown
  className?: string
  style?: CSSProperties
  disabled?: boolean
  /** Somebody else deleted what it belongs to. */
  isGone?: boolean
  ref?: Ref<HTMLTextAreaElement>
}

/** Text edited where it stands; leaving the field saves it. */
export function InlineField({
  id,
  value,
  label,
  isGone,
  onCommit,
  className = '',
  ...rest
}: InlineFieldProps) {
  const { refused, draft, ...field } = useTypedText({
    id,
    saved: value,
    words: 'text',
    isGone,
    onCommit: async (text, from) => (await onCommit(text, from)) !== false,
  })
  return (
    <>
      <textarea
        rows={1}
        {...rest}
        {...field}
        aria-label={label}
        aria-invalid={refused}
        className={`qm-inline-field ${className}`.trim()}
      />
      <SameWords draft={draft} />
    </>
  )
}
