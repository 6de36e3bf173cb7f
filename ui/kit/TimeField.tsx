import { hundredths, parseTime } from '../../core/base/time'
import { formatTime } from '../../core/sessions/model/transcript'
import './field.css'
import { useTypedText } from './use-typed-text'

interface TimeFieldProps {
  label: string
  /** Seconds. */
  value: number
  /** False: refused, which the window has said; the time from before shows again. */
  onCommit(seconds: number): Promise<boolean>
}

/** One time, written to the tenth of a second. */
export function TimeField({ label, value, onCommit }: TimeFieldProps) {
  const { refused, draft, ...field } = useTypedText({
    saved: formatTime(value),
    async onCommit(text) {
      const seconds = parseTime(text)
      if (seconds === null) return false
      await onCommit(hundredths(seconds))
      return true
    },
  })
  return (
    <input
      {...field}
      className="qm-inline-field qm-time-field"
      aria-label={label}
      aria-invalid={refused}
      title={refused ? 'Write a time like 1:05.3' : `${label} (m:ss.s)`}
      spellCheck={false}
    />
  )
}
