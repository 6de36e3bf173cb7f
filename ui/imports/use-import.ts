import { useEffect, useRef, useState } from 'react'
import { errorText, isKind } from '../../core/base/errors'
import { basename } from '../../core/base/text'

interface Importing<Input, Result> {
  run(input: Input): Promise<Result>
  /**
   * What is wrong from the start shows in the dialog; after this long an import is left to the
   * job list.
   */
  quickFailureMs: number
  onImported(result: Result): void
  onClose(): void
  /** Why nothing was imported, once the dialog has gone. */
  onError(problem: unknown): void
}

/** An import outlives its dialog: `onImported` may come long after `onClose`. */
export function useImport<Input extends { source: string }, Result>({
  run,
  quickFailureMs,
  onImported,
  onClose,
  onError,
}: Importing<Input, Result>) {
  const [busy, setBusy] = useState(false)
  /** Why a file was refused; another one may be fine. */
  const [refusal, setRefusal] = useState<{ source: string; reason: string } | null>(null)
  const dialog = useRef({ open: false, imported: false })
  useEffect(() => {
    const { current } = dialog
    current.open = true
    return () => {
      current.open = false
      // It gave the keyboard back to where it was, but the new Session is in front now.
      if (current.imported && document.activeElement instanceof HTMLElement)
        document.activeElement.blur()
    }
  }, [])

  const start = async (input: Input) => {
    setBusy(true)
    setRefusal(null)
    const imported = run(input)
    imported.then(
      (session) => {
        dialog.current.imported = dialog.current.open
        onImported(session)
      },
      (problem) => {
        // Not every import has a job that could tell.
        if (!dialog.current.open && !isKind(problem, 'cancelled'))
          onError(`Couldn't import ${basename(input.source)}: ${errorText(problem)}`)
      },
    )
    try {
      await Promise.race([imported, new Promise((waited) => setTimeout(waited, quickFailureMs))])
      // The next file may have its dialog by now.
      if (!dialog.current.open) return
      dialog.current.open = false
      onClose()
    } catch (problem) {
      setRefusal({ source: input.source, reason: errorText(problem) })
      setBusy(false)
    }
  }
  return { busy, refusal, start }
}
