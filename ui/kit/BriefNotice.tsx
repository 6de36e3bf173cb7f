import { useEffect, useState } from 'react'

const SHOWN_MS = 2400
/** What went wrong beside it can be a sentence or two. */
const READING_MS_A_LETTER = 60

/** Over everything, so that nothing moves away from under the pointer. */
const float = (notice: HTMLElement | null) => notice?.showPopover()

/**
 * Says for a moment that something is done; a newer text takes the place of the last. It stands
 * beside the button whose popover it is given to as part of the trigger.
 */
export function useBriefNotice(): [notice: React.ReactNode, say: (text: string) => void] {
  const [said, setSaid] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!said) return
    const shown = Math.max(SHOWN_MS, said.text.length * READING_MS_A_LETTER)
    const timer = setTimeout(() => setSaid(null), shown)
    return () => clearTimeout(timer)
  }, [said])
  const notice = said && (
    <span ref={float} popover="manual" className="qm-brief-notice" role="status">
      {said.text}
    </span>
  )
  return [notice, (text) => setSaid({ text })]
}
