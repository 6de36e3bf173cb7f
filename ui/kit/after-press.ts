/** What waits for the pointer to be let go; null while nothing is pressed. */
let waiting: (() => void)[] | null = null

const release = () => {
  const works = waiting ?? []
  waiting = null
  for (const work of works) work()
}

if (typeof document !== 'undefined') {
  const before = { capture: true }
  addEventListener('pointerdown', () => (waiting ??= []), before)
  addEventListener('pointerup', release, before)
  addEventListener('pointercancel', release, before)
}

/**
 * For work that moves the page: the button that the researcher is pressing must still
 * lie under the pointer when it is let go, or the click is lost. It runs before that click.
 */
export function afterPress(work: () => void): void {
  if (waiting) waiting.push(work)
  else work()
}
