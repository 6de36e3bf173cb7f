const STEP_MS = 200

/**
 * Ends something that shows for a while. The time stands still while the pointer or the keyboard is
 * on it: somebody still reads, or is about to press what it offers.
 */
export function passAway(element: () => Element | null, shownMs: number, end: () => void) {
  let left = shownMs
  const timer = setInterval(() => {
    if (element()?.matches(':hover, :focus-within')) return
    left -= STEP_MS
    if (left > 0) return
    clearInterval(timer)
    end()
  }, STEP_MS)
  return () => clearInterval(timer)
}
