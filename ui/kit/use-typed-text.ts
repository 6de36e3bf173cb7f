import { type ChangeEvent, type FocusEvent, type KeyboardEvent, useRef, useState } from 'react'
import { fieldKeys } from './field-keys'
import { useLastSave } from './use-last-save'

type Field = HTMLInputElement | HTMLTextAreaElement

interface TypedText {
  value: string
  /** What stands there was left, but not kept. */
  refused: boolean
  onChange(event: ChangeEvent<Field>): void
  onBlur(event: FocusEvent<Field>): void
  onKeyDown(event: KeyboardEvent<Field>): void
}

/**
 * The text of a field that saves when it is left, and when it goes with its tab or Workspace. What
 * somebody types stays while the saved text changes under it.
 */
export function useTypedText(
  saved: string,
  /** Gets the trimmed text when it differs. False leaves it standing, to be mended. */
  onCommit: (text: string) => Promise<boolean>,
): TypedText {
  const [typed, setTyped] = useState<string | null>(null)
  const [refused, setRefused] = useState(false)
  const sending = useRef<{ text: string; end: Promise<void> } | null>(null)

  const send = async (text: string) => {
    const kept = text === saved.trim() || (await onCommit(text))
    setRefused(!kept)
    if (kept) setTyped((now) => (now?.trim() === text ? null : now))
  }
  const commit = (text: string): Promise<void> => {
    // A field can be left and go at once.
    if (sending.current?.text === text) return sending.current.end
    const end = send(text).finally(() => {
      if (sending.current?.end === end) sending.current = null
    })
    sending.current = { text, end }
    return end
  }

  useLastSave(() => (typed === null ? undefined : commit(typed.trim())))

  return {
    value: typed ?? saved,
    refused,
    onChange: ({ target }) => {
      setTyped(target.value)
      setRefused(false)
    },
    onBlur: ({ target }) => void commit(target.value.trim()),
    onKeyDown: fieldKeys(saved, () => setTyped(null)),
  }
}
