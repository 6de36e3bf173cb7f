import { isKind } from '../../core/base/errors'

/** Whether it worked; when it didn't, the window has said why, or the editor asks what stays. */
export const succeeds = (
  work: Promise<unknown>,
  onError: (problem: unknown) => void,
): Promise<boolean> =>
  work.then(
    () => true,
    (problem) => {
      if (!isKind(problem, 'same-words')) onError(problem)
      return false
    },
  )
