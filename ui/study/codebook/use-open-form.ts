import { useEffect, useState } from 'react'
import { unsavedEdits } from '../../kit/draft/unsaved'

/**
 * Only one form is open at a time. One that was left for another, or with its page, opens again after
 * that while words stand in it: nobody would see that they aren't saved.
 */
export function useOpenForm<Open extends object>(
  /** Every form of the page, by what its words are kept as; null until they are known. */
  forms: ReadonlyMap<string, Open> | null,
): [Open | null, (open: Open | null) => void, (done: Open | null) => void] {
  const [open, setOpen] = useState<Open | null>(null)
  const left = (done: Open | null) => {
    const isDone = (form: Open) => JSON.stringify(form) === JSON.stringify(done)
    const found = [...(forms ?? [])].find(
      ([id, form]) => !isDone(form) && unsavedEdits(id).read() !== undefined,
    )
    return found?.[1] ?? null
  }
  const isKnown = forms !== null
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens
  useEffect(() => {
    if (isKnown) setOpen((now) => now ?? left(null))
  }, [isKnown])
  return [
    open,
    (next) => setOpen(next ?? left(open)),
    // By now another form may be open.
    (done) => setOpen((now) => (now === done ? left(done) : now)),
  ]
}
