import { useMemo, useRef, useState } from 'react'
import { errorText } from '../../../core/base/errors'

const SHOWN_MS = 6_000
const SHOWN_WITH_ACTION_MS = 10_000

export interface Notice {
  text: string
  kind: 'info' | 'error'
  /** Leads to what the notice is about. */
  show?: () => void
}

export interface Notices {
  showInfo(text: string, show?: () => void): void
  /** Shows why something failed: the error as it was caught, or a sentence. */
  failed(problem: unknown): void
}

/** The status bar's one line of news. */
export function useNotices(): [Notice | null, Notices] {
  const [notice, setNotice] = useState<Notice | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const notices = useMemo<Notices>(() => {
    const put = (next: Notice) => {
      clearTimeout(timer.current)
      setNotice(next)
      timer.current = setTimeout(() => setNotice(null), next.show ? SHOWN_WITH_ACTION_MS : SHOWN_MS)
    }
    return {
      showInfo: (text, show) => put({ text, kind: 'info', ...(show && { show }) }),
      failed: (problem) => put({ text: errorText(problem), kind: 'error' }),
    }
  }, [])
  return [notice, notices]
}
