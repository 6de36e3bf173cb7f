/** Whether it worked; when it didn't, the window has said why. */
export const succeeds = (
  work: Promise<unknown>,
  onError: (problem: unknown) => void,
): Promise<boolean> =>
  work.then(
    () => true,
    (problem) => {
      onError(problem)
      return false
    },
  )
