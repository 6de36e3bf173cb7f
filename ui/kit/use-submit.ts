import { useState } from 'react'
import { errorText } from '../../core/base/errors'

/** A form's one action: it can't run twice at once, and its failure stays in sight until the next try. */
export function useSubmit<Args extends unknown[]>(
  work: (...args: Args) => unknown,
): {
  busy: boolean
  error: string | null
  submit(...args: Args): Promise<void>
} {
  const [state, setState] = useState<{ busy: boolean; error: string | null }>({
    busy: false,
    error: null,
  })
  return {
    ...state,
    async submit(...args) {
      if (state.busy) return
      setState({ busy: true, error: null })
      try {
        await work(...args)
        setState({ busy: false, error: null })
      } catch (problem) {
        setState({ busy: false, error: errorText(problem) })
      }
    },
  }
}
