import type { App } from '../app'
import { plainProblem } from '../plain-problem'

/** Nobody waits for what a menu item does: its failure is told in a box. */
export async function tellFailure(
  app: App,
  message: string,
  work: () => Promise<unknown>,
): Promise<void> {
  try {
    await work()
  } catch (problem) {
    await app.platform.ask({ kind: 'error', message, detail: plainProblem(problem) })
  }
}
