import { isKind } from '../../core/base/errors'

/**
 * Whether it worked; when it didn't, the window has said why. That somebody else changed the same
 * words goes on to the editor, which asks what stays.
 */
export const succeeds = (
  work: Promise<unknown>,
  onError: (problem: unknown) => void,
): Promise<boolean> =>
  work.then(
    () => true,
    (problem) => {
      if (isKind(problem, 'same-words')) throw problem
      onError(problem)
      return false
    },
  )
