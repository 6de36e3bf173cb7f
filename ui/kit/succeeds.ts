import { errorText } from '../../core/base/errors'

/** Whether it worked; when it didn't, the window has said why. */
export const succeeds = (
  work: Promise<unknown>,
  onError: (message: string) => void,
): Promise<boolean> =>
  work.then(
    () => true,
    (problem) => {
      onError(errorText(problem))
      return false
    },
  )
