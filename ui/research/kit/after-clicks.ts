/** Longer than people take for the next press of a double or triple click. */
const CLICKS_MS = 500

/** The last press of the mouse, and when it came to rest; null once a key was pressed. */
let last: { target: EventTarget | null; at: number } | null = null

if (typeof document !== 'undefined') {
  const before = { capture: true }
  const press = ({ target }: Event) => {
    last = { target, at: performance.now() }
  }
  addEventListener('pointerdown', press, before)
  // The hand is on its way to other words, which would be gone from there.
  const move = () => {
    const now = performance.now()
    if (last && now - last.at < CLICKS_MS) last.at = now
  }
  addEventListener('pointermove', move, { capture: true, passive: true })
  addEventListener('keydown', () => (last = null), before)
}

/** Whether the mouse was pressed there last, and no key since. */
export const wasPressed = (element: Element | null): boolean =>
  last?.target instanceof Node && element !== null && element.contains(last.target)

/**
 * For work that moves the words in a box: who selects them with a double or triple click would have
 * others with the second press. Where nobody pressed, it runs at once. Gives how to call it off.
 */
export function afterClicks(box: Element | null, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    const left = last && wasPressed(box) ? last.at + CLICKS_MS - performance.now() : 0
    if (left > 0) timer = setTimeout(look, left)
    else work()
  }
  look()
  return () => clearTimeout(timer)
}
