import type { SyncProblem } from '../model/git-sync'

/** Ends a Sync early; whoever started it is told why. */
export class SyncStopped extends Error {
  constructor(readonly problem: SyncProblem) {
    super(problem.message)
  }
}

export function stopSync(message: string): never {
  throw new SyncStopped({ kind: 'failed', message })
}
