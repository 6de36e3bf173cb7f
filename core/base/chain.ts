/** Runs steps one after another; a failed step goes to its caller and the next one runs. */
export interface Chain {
  run<T>(step: () => T | Promise<T>): Promise<T>
  /** Resolves once everything queued has ended, later arrivals included. */
  idle(): Promise<void>
}

export function createChain(): Chain {
  let last: Promise<unknown> = Promise.resolve()
  return {
    run(step) {
      const result = last.then(step)
      last = result.catch(() => undefined)
      return result
    },
    async idle() {
      for (let seen: unknown; seen !== last; ) {
        seen = last
        await last
      }
    },
  }
}
