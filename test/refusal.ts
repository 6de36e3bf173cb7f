/** What a refused command tells the researcher. */
export const refusal = (command: Promise<unknown>): Promise<string> =>
  command.then(
    (result) => `not refused: ${JSON.stringify(result)}`,
    (problem: Error) => problem.message,
  )
