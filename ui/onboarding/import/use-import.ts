import { useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { ImportInput } from '../../../core/sessions/model/import'
import type { SessionRecord } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'

/** What is wrong from the start shows in the dialog; after that an import is left to the job list. */
const QUICK_FAILURE_MS = 1500

/** An import outlives its dialog: `onImported` may come long after `onClose`. */
export function useImport(onImported: (session: SessionRecord) => void, onClose: () => void) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const start = async (input: ImportInput) => {
    setBusy(true)
    setError(null)
    const imported = quillmoor.run('research', 'importSession', input)
    imported.then(onImported, () => {})
    try {
      await Promise.race([imported, new Promise((waited) => setTimeout(waited, QUICK_FAILURE_MS))])
      onClose()
    } catch (problem) {
      setError(errorText(problem))
      setBusy(false)
    }
  }
  return { busy, error, start }
}
