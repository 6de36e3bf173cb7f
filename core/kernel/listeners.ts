import { messageOf } from '../base/errors'

export interface Listeners<Args extends unknown[]> {
  add(listener: (...args: Args) => unknown): () => void
  /** Calls everyone in the order they came; one that fails doesn't stop the others. */
  tell(...args: Args): void
  clear(): void
}

export function createListeners<Args extends unknown[]>(): Listeners<Args> {
  // Wrapped, so that one function added twice is told twice and leaves once.
  const all = new Set<{ listener: (...args: Args) => unknown }>()
  return {
    add(listener) {
      const entry = { listener }
      all.add(entry)
      return () => void all.delete(entry)
    },
    tell(...args) {
      for (const { listener } of [...all]) {
        try {
          listener(...args)
        } catch (problem) {
          console.error(`A listener failed: ${messageOf(problem)}`)
        }
      }
    },
    clear: () => all.clear(),
  }
}
