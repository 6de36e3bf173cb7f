import { useEffect, useState } from 'react'

const SHOWN_MS = 2400

/** Says for a moment that something is done; a newer text takes the place of the last. */
export function useBriefNotice(): [notice: React.ReactNode, say: (text: string) => void] {
  const [said, setSaid] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!said) return
    const timer = setTimeout(() => setSaid(null), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [said])
  const notice = said && (
    <span className="qm-brief-notice" role="status">
      {said.text}
    </span>
  )
  return [notice, (text) => setSaid({ text })]
}
