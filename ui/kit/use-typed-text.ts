import {
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
  useReducer,
  useRef,
  useState,
} from 'react'
import type { TextKind } from './draft/edited'
import { type Draft, useDraft } from './draft/use-draft'
import { fieldKeys } from './field-keys'
import { useLastSave } from './use-last-save'

const WINDOW_LEFT_MS = 300

type Field = HTMLInputElement | HTMLTextAreaElement

interface Typing {
  /** As for `useDraft`. */
  id?: string | null
  saved: string
  /** Written as words, which others may change too; else the last one holds. */
  words?: TextKind
  /** Somebody else deleted what it belongs to. */
  isGone?: boolean
  /**
   * Gets the trimmed text when it differs, and what stood there when somebody began to type. False
   * leaves it standing, to be mended.
   */
  onCommit(text: string, from: string): Promise<boolean>
}

interface TypedText {
  value: string
  /** What stands there was left, but not kept. */
  refused: boolean
  /** For `SameWords`, below the field. */
  draft: Pick<Draft<{ text: string }>, 'questions' | 'pick'>
  onChange(event: ChangeEvent<Field>): void
  onFocus(): void
  onBlur(event: FocusEvent<Field>): void
  onKeyDown(event: KeyboardEvent<Field>): void
}

/**
 * The text of a field that saves when it is left, and when it goes with its tab or Workspace. What
 * somebody types stays while the saved text changes under it.
 */
export function useTypedText({
  id = null,
  saved,
  words,
  isGone = false,
  onCommit,
}: Typing): TypedText {
  const hasFocus = useRef(false)
  const [, draw] = useReducer((times: number) => times + 1, 0)
  const draft = useDraft({
    id,
    isHeld: hasFocus.current,
    saved: isGone ? null : { text: saved },
    texts: words ? { text: words } : {},
  })
  const [refused, setRefused] = useState(false)
  const sending = useRef<{ text: string; end: Promise<void> } | null>(null)

  const send = async () => {
    const isKept = await draft.save(async ({ text = '' }, { text: from = '' }) => {
      const typed = text.trim()
      return typed === from.trim() || onCommit(typed, from)
    })
    setRefused(!isKept)
  }
  const commit = (text: string): Promise<void> => {
    // A field can be left and go at once.
    if (sending.current?.text === text) return sending.current.end
    const end = send().finally(() => {
      if (sending.current?.end === end) sending.current = null
    })
    sending.current = { text, end }
    return end
  }

  const { value, changes } = draft
  useLastSave(() => (changes.text === undefined ? undefined : commit(value.text)))

  return {
    value: value.text,
    // It may have been kept since then.
    refused: refused && changes.text !== undefined,
    draft: {
      questions: draft.questions,
      pick(question, side) {
        draft.pick(question, side)
        send()
      },
    },
    onChange: ({ target }) => {
      draft.change({ text: target.value })
      setRefused(false)
    },
    onFocus() {
      hasFocus.current = true
    },
    onBlur({ target }) {
      hasFocus.current = false
      draw()
      const { value } = target
      // With the window: the app may be dying, and would take what is sent off now along.
      if (document.hasFocus()) commit(value)
      else setTimeout(() => commit(value), WINDOW_LEFT_MS)
    },
    onKeyDown: fieldKeys(saved, draft.drop),
  }
}
