/*
 * Building blocks for a form of settings: a labelled frame, a line of text and a list of fonts.
 * The last two show the value that the caller passes and hand a new one to its onCommit.
 */
import type { ReactNode } from 'react'
import { Select } from '../../kit/fields'
import { useTypedText } from '../../kit/use-typed-text'

/** One of a brand's settings, with its name. */
export const Setting = ({
  label,
  hint,
  children,
}: {
  label: string
  hint?: string
  children: ReactNode
}) => (
  <fieldset className="qm-setting" aria-label={label}>
    <span title={hint}>{label}</span>
    <div>{children}</div>
  </fieldset>
)

/** A line of text that saves when it is left. */
export function TextSetting({
  value,
  placeholder,
  required = false,
  onCommit,
}: {
  value: string
  placeholder?: string
  /** An empty text is taken back. */
  required?: boolean
  onCommit(text: string): Promise<void>
}) {
  const { refused, ...field } = useTypedText(value, async (text) => {
    if (text || !required) await onCommit(text)
    return true
  })
  return <input {...field} className="qm-field" placeholder={placeholder} />
}

export function FontSetting({
  value,
  fonts,
  onCommit,
}: {
  value: string
  fonts: readonly string[]
  onCommit(font: string): void
}) {
  // Case doesn't matter, so a saved "arial" selects the listed "Arial". A font that isn't listed
  // gets an option of its own, because a select can't show a value without one.
  const known = fonts.find((font) => font.toLowerCase() === value.toLowerCase())
  return (
    <Select value={known ?? value} onChange={({ target }) => onCommit(target.value)}>
      {!known && <option>{value}</option>}
      {fonts.map((font) => (
        <option key={font}>{font}</option>
      ))}
    </Select>
  )
}
