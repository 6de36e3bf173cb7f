/**
 * Keeps a repeated load from piling up: one runs and at most one waits, and
 * whoever asks while one runs gets the answer of the next. A failed run
 * doesn't stop the one that waits.
 */
export function oneAtATime(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | null = null
  let waiting: Promise<void> | null = null
  const run = () => {
    const now = work().finally(() => {
      if (running === now) running = null
    })
    running = now
    return now
  }
  return () => {
    if (!running) return run()
    waiting ??= running
      .catch(() => {})
      .then(() => {
        waiting = null
        return run()
      })
    return waiting
  }
}
