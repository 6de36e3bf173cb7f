import { useEffect, useRef, useState } from 'react'
import { passAway } from './pass-away'
import { say } from './say'

const SHOWN_MS = 2400
/** What went wrong beside it can be a sentence or two. */
const READING_MS_A_LETTER = 60

/**
 * Says for a moment that something is done; a newer text takes the place of the last. It stands
 * beside the button whose popover it is given to as part of the trigger.
 */
export function useBriefNotice(): [notice: React.ReactNode, say: (text: string) => void] {
  const [said, setSaid] = useState<{ text: string } | null>(null)
  const box = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!said) return
    const shown = Math.max(SHOWN_MS, said.text.length * READING_MS_A_LETTER)
    // Over everything, so that nothing moves away from under the pointer.
    box.current?.showPopover()
    // In a small window it lies over buttons, and stays while the pointer is on it.
    box.current?.addEventListener('click', () => setSaid(null), { once: true })
    return passAway(
      () => box.current,
      shown,
      () => setSaid(null),
    )
  }, [said])
  const notice = said && (
    <span ref={box} popover="manual" className="qm-brief-notice">
      {said.text}
    </span>
  )
  return [
    notice,
    (text) => {
      setSaid({ text })
      say(text)
    },
  ]
}
