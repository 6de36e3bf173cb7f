import { useMemo, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { say } from '../../kit/say'

export interface WindowNotice {
  text: string
  kind: 'info' | 'error'
  /** Leads to what the notice is about. */
  show?: () => void
}

export interface Notices {
  showInfo(text: string, show?: () => void): void
  /** Shows why something failed: the error as it was caught, or a sentence. */
  failed(problem: unknown): void
  /** It has been there long enough. */
  end(): void
}

/** The status bar's one line of news. */
export function useNotices(): [WindowNotice | null, Notices] {
  const [notice, setNotice] = useState<WindowNotice | null>(null)
  const notices = useMemo<Notices>(
    () => ({
      showInfo(text, show) {
        setNotice({ text, kind: 'info', ...(show && { show }) })
        say(text)
      },
      failed: (problem) => setNotice({ text: errorText(problem), kind: 'error' }),
      end: () => setNotice(null),
    }),
    [],
  )
  return [notice, notices]
}
