import { useState } from 'react'
import { errorText } from '../../core/base/errors'

/** A form's one action: it can't run twice at once, and its failure stays in sight until the next try. */
export function useSubmit<Args extends unknown[]>(
  work: (...args: Args) => unknown,
): {
  busy: boolean
  error: string | null
  /** What was thrown, to act on. */
  problem: unknown
  submit(...args: Args): Promise<void>
} {
  const [{ busy, problem }, setState] = useState<{ busy: boolean; problem?: unknown }>({
    busy: false,
  })
  return {
    busy,
    error: problem === undefined ? null : errorText(problem),
    problem,
    async submit(...args) {
      if (busy) return
      setState({ busy: true })
      try {
        await work(...args)
        setState({ busy: false })
      } catch (problem) {
        setState({ busy: false, problem })
      }
    },
  }
}
