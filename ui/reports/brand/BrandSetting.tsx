import { createContext, type ReactNode, useContext } from 'react'
import { SameWords } from '../../kit/draft/SameWords'
import { Select } from '../../kit/fields'
import { useTypedText } from '../../kit/use-typed-text'

/** What the field in a setting is called. */
const SettingName = createContext('')

/** One of a brand's settings, with its name. */
export const BrandSetting = ({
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
    <div>
      <SettingName value={label}>{children}</SettingName>
    </div>
  </fieldset>
)

/** A line of text that saves when it is left. */
export function TextSetting({
  id,
  value,
  placeholder,
  required = false,
  onCommit,
}: {
  id: string
  value: string
  placeholder?: string
  /** An empty text is taken back. */
  required?: boolean
  /** False: refused, which the window has said. */
  onCommit(text: string, from: string): Promise<boolean>
}) {
  const { refused, draft, ...field } = useTypedText({
    id,
    saved: value,
    words: 'line',
    onCommit: async (text, from) => (!text && required) || onCommit(text, from),
  })
  return (
    <>
      <input
        {...field}
        className="qm-field"
        aria-label={useContext(SettingName)}
        placeholder={placeholder}
      />
      <SameWords draft={draft} />
    </>
  )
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
  const known = fonts.find((font) => font.toLowerCase() === value.toLowerCase())
  return (
    <Select
      aria-label={useContext(SettingName)}
      value={known ?? value}
      onChange={({ target }) => onCommit(target.value)}
    >
      {!known && <option>{value}</option>}
      {fonts.map((font) => (
        <option key={font}>{font}</option>
      ))}
    </Select>
  )
}
