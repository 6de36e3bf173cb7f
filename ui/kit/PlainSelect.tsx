import { type ChangeEvent, type ComponentProps, type KeyboardEvent, useRef, useState } from 'react'

export type SelectProps = Omit<ComponentProps<'select'>, 'onChange' | 'onKeyDown'> & {
  /** What was picked shows at once: until the promise it may give ends, the saved value waits. */
  onChange(event: ChangeEvent<HTMLSelectElement>): unknown
}

const WALKS = /^(Arrow\w+|Home|End|Page\w+)$/
/** Letters that follow each other faster belong to one name. */
const TYPING_MS = 1000

/**
 * A pick from a list, in the look of its text. What is picked is written at once, so that nothing is
 * picked in passing: the arrows open a closed list, everywhere as on macOS, and a name is typed to
 * its end first.
 */
export function PlainSelect({ value, onChange, onBlur, ...select }: SelectProps) {
  const [picked, setPicked] = useState<{ value: string } | null>(null)
  const typed = useRef<{ timer: number; pick?: () => void } | null>(null)

  const pick = (event: ChangeEvent<HTMLSelectElement>, now: { value: string }) => {
    const end = () => setPicked((last) => (last === now ? null : last))
    const saved = onChange(event)
    if (saved instanceof Promise) saved.then(end, end)
    else end()
  }
  const endTyping = () => {
    clearTimeout(typed.current?.timer)
    const last = typed.current
    typed.current = null
    last?.pick?.()
  }
  const onKeyDown = (event: KeyboardEvent<HTMLSelectElement>) => {
    const { key, ctrlKey, metaKey, altKey, currentTarget } = event
    if (ctrlKey || metaKey || altKey) return
    if (WALKS.test(key)) {
      event.preventDefault()
      endTyping()
      currentTarget.showPicker()
    } else if (key.length === 1 && (key !== ' ' || typed.current)) {
      clearTimeout(typed.current?.timer)
      typed.current = { ...typed.current, timer: window.setTimeout(endTyping, TYPING_MS) }
    } else endTyping()
  }
  return (
    <select
      {...select}
      value={picked?.value ?? value}
      onKeyDown={onKeyDown}
      onBlur={(event) => {
        endTyping()
        onBlur?.(event)
      }}
      onChange={(event) => {
        const now = { value: event.target.value }
        setPicked(now)
        if (typed.current) typed.current.pick = () => pick(event, now)
        else pick(event, now)
      }}
    />
  )
}
