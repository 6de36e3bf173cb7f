import {
  type ChangeEvent,
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useImperativeHandle,
  useReducer,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'

export type SelectProps = Omit<ComponentProps<'select'>, 'onChange' | 'onKeyDown'> & {
  /** What was picked shows at once: until the promise it may give ends, the saved value waits. */
  onChange(event: ChangeEvent<HTMLSelectElement>): unknown
}

const WALKS = /^(Arrow\w+|Home|End|Page\w+)$/
/** Letters that follow each other faster belong to one name. */
const TYPING_MS = 1000

/** How soon a list that was closed without a pick shows what others wrote meanwhile. */
const LOOK_MS = 250

interface Offered {
  value: SelectProps['value']
  children?: ReactNode
}

/**
 * The options as they were when the list opened: while others write, no other may move under the mark.
 * The page isn't told when the browser closes it.
 */
function useOptions(now: Offered) {
  const list = useRef<HTMLSelectElement>(null)
  const shown = useRef(now)
  const [, draw] = useReducer((times: number) => times + 1, 0)
  const isOpen = list.current?.matches(':open') ?? false
  const offered = isOpen ? shown.current : now
  useEffect(() => {
    shown.current = offered
    if (!isOpen) return
    const timer = setInterval(() => !list.current?.matches(':open') && draw(), LOOK_MS)
    return () => clearInterval(timer)
  })
  return { list, offered, bringUpToDate: () => flushSync(draw) }
}

/**
 * A pick from a list, in the look of its text. What is picked is written at once, so that nothing is
 * picked in passing: the arrows open a closed list, everywhere as on macOS, and a name is typed to
 * its end first.
 */
export function PlainSelect({ ref, value, children, onChange, onBlur, ...select }: SelectProps) {
  const [picked, setPicked] = useState<{ value: string } | null>(null)
  const typed = useRef<{ timer: number; pick?: () => void } | null>(null)

  const { list, offered, bringUpToDate } = useOptions({ value, children })
  useImperativeHandle(ref, () => list.current as HTMLSelectElement, [list])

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
    bringUpToDate()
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
      ref={list}
      onPointerDown={bringUpToDate}
      value={picked?.value ?? offered.value}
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
    >
      {offered.children}
    </select>
  )
}
