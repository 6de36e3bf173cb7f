import { useRef, useState } from 'react'
import { LAST_DAY, spelledDay, wholeYear } from './days'
import { useLastSave } from './use-last-save'
import { useLatest } from './use-latest'

const COMMIT_MS = 1200

interface DateFieldProps {
  /** `YYYY-MM-DD` */
  value: string | null
  /** The day shown is only the one of the import. */
  imported: boolean
  onChange(day: string | null): void
  title?: string
}

/** A day; a typed one is committed shortly after, so that a half-typed year isn't saved. */
export function DateField({ value, imported, onChange, title }: DateFieldProps) {
  const stored = value ?? ''
  const [typed, setTyped] = useState(stored)
  const [shown, setShown] = useState(stored)
  /** The last day that was taken from the record or sent to it. */
  const [settled, setSettled] = useState(stored)
  if (shown !== stored) {
    setShown(stored)
    // A day typed since then is still to be sent.
    if (typed === settled) {
      setTyped(stored)
      setSettled(stored)
    }
  }
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const commit = useLatest((isDone: boolean) => {
    clearTimeout(timer.current)
    const day = isDone ? wholeYear(typed) : typed
    // The record may still get a day that was sent earlier.
    const isSaved = day === stored && day === settled
    const isDay = /^([1-9]\d{3}-\d{2}-\d{2})?$/.test(day)
    if (isDone) setTyped(isDay ? day : settled)
    if (isSaved || !isDay) return
    setSettled(day)
    onChange(day || null)
  })
  useLastSave(() => commit.current(true))

  const usual = imported
    ? 'The day it was imported. Set when the Session took place.'
    : 'When the Session took place'
  return (
    <span className="qm-date">
      <span aria-hidden="true">{typed ? spelledDay(typed) : 'Set a date'}</span>
      <input
        type="date"
        max={LAST_DAY}
        aria-label="Date"
        title={title ?? usual}
        value={typed}
        onChange={(event) => {
          setTyped(event.target.value)
          clearTimeout(timer.current)
          timer.current = setTimeout(() => commit.current(false), COMMIT_MS)
        }}
        onBlur={() => commit.current(true)}
        onKeyDown={({ key }) => key === 'Enter' && commit.current(true)}
      />
    </span>
  )
}
