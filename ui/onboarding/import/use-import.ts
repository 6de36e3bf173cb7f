import { useEffect, useRef, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { ImportInput } from '../../../core/sessions/model/import'
import type { SessionRecord } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'

/** What is wrong from the start shows in the dialog; after that an import is left to the job list. */
const QUICK_FAILURE_MS = 1500

/** An import outlives its dialog: `onImported` may come long after `onClose`. */
export function useImport(onImported: (session: SessionRecord) => void, onClose: () => void) {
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

  const start = async (input: ImportInput) => {
    setBusy(true)
    setRefusal(null)
    const imported = quillmoor.run('research', 'importSession', input)
    imported.then(
      (session) => {
        dialog.current.imported = dialog.current.open
        onImported(session)
      },
      () => {},
    )
    try {
      await Promise.race([imported, new Promise((waited) => setTimeout(waited, QUICK_FAILURE_MS))])
      // The next file may have its dialog by now.
      if (dialog.current.open) onClose()
    } catch (problem) {
      setRefusal({ source: input.source, reason: errorText(problem) })
      setBusy(false)
    }
  }
  return { busy, refusal, start }
}
