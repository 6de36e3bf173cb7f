/*
 * Edits one colour through two inputs, the system's picker and a typed hex field, which both end
 * in onCommit with a lower-case colour that starts with #. The picker is uncontrolled: one effect
 * listens for its native change event, the other writes a newly saved value into it.
 */
import { useEffect, useRef } from 'react'
import { COLOUR } from '../../../core/reports/model/brand-preset'
import { useLatest } from '../../kit/use-latest'
import { useTypedText } from '../../kit/use-typed-text'

/** The system's picker knows six digits only. */
const sixDigits = (colour: string): string =>
  colour.length === 4 ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour

export function ColourSetting({
  value,
  onCommit,
}: {
  value: string
  onCommit(colour: string): Promise<unknown>
}) {
  const picker = useRef<HTMLInputElement>(null)
  const latest = useLatest({ value, onCommit })
  // React tells of every colour while the picker is dragged; the element itself, of the chosen one.
  useEffect(() => {
    const field = picker.current
    const chosen = () => {
      const colour = field?.value.toLowerCase()
      // The short form counts as the same colour: with #abc saved, choosing #aabbcc commits
      // nothing.
      if (colour && colour !== sixDigits(latest.current.value).toLowerCase())
        latest.current.onCommit(colour)
    }
    field?.addEventListener('change', chosen)
    return () => field?.removeEventListener('change', chosen)
  }, [latest])
  useEffect(() => {
    if (picker.current) picker.current.value = sixDigits(value)
  }, [value])

  const { refused, draft, ...field } = useTypedText({
    saved: value,
    async onCommit(text) {
      // The # may be left out: FF0000 becomes #ff0000. Text that COLOUR doesn't match is not
      // committed.
      const colour = `#${text.replace(/^#/, '')}`.toLowerCase()
      if (colour !== value && COLOUR.test(colour)) await onCommit(colour)
      return true
    },
  })
  return (
    <>
      <input ref={picker} type="color" aria-label="Pick a colour" defaultValue={sixDigits(value)} />
      <input {...field} className="qm-field qm-mono" spellCheck={false} aria-label="Hex colour" />
    </>
  )
}
