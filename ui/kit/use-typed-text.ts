import { type ChangeEvent, type FocusEvent, type KeyboardEvent, useEffect, useState } from 'react'
import { fieldKeys } from './field-keys'
import { useLatest } from './use-latest'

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
 * The text of a field that saves when it is left. What somebody types stays
 * while the saved text changes under it.
 */
export function useTypedText(
  saved: string,
  /** Gets the trimmed text when it differs. False leaves it standing, to be mended. */
  onCommit: (text: string) => Promise<boolean>,
): TypedText {
  const [typed, setTyped] = useState<string | null>(null)
  const [refused, setRefused] = useState(false)
  const commit = async (text: string) => {
    const kept = text === saved.trim() || (await onCommit(text))
    setRefused(!kept)
    if (kept) setTyped((now) => (now?.trim() === text ? null : now))
  }

  const latest = useLatest({ typed, commit })
  useEffect(
    () => () => {
      // A tab can close without anybody leaving the field.
      const { typed, commit } = latest.current
      if (typed !== null) commit(typed.trim())
    },
    [latest],
  )

  return {
    value: typed ?? saved,
    refused,
    onChange: ({ target }) => {
      setTyped(target.value)
      setRefused(false)
    },
    onBlur: ({ target }) => commit(target.value.trim()),
    onKeyDown: fieldKeys(saved, () => setTyped(null)),
  }
}
