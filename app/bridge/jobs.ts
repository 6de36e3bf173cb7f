/*
 * Answers requests about background jobs from the open Workspace, and can start a sample job that
 * only waits and reports.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { ReadableError } from '../../core/base/errors'
import type { Handlers } from './handler'

const SAMPLE_STEPS = 20
const SAMPLE_STEP_MS = 400

/**
 * With no Workspace open, the first four answer an empty list, false or nothing instead of
 * failing; the sample needs one.
 */
export const jobHandlers: Handlers<'jobs'> = {
  'jobs:list': ({ workspaceIfOpen }) => workspaceIfOpen()?.jobs.list() ?? [],
  'jobs:logs': ({ workspaceIfOpen }, id) => workspaceIfOpen()?.jobs.logs(id) ?? [],
  'jobs:cancel': ({ workspaceIfOpen }, id) => workspaceIfOpen()?.jobs.cancel(id) ?? false,
  'jobs:clearFinished': ({ workspaceIfOpen }) => workspaceIfOpen()?.jobs.clearFinished(),
  /** Something to look at while the job tray is worked on. */
  'jobs:sample'({ app, workspace }) {
    if (app.platform.life.packaged)
      throw new ReadableError('Sample jobs exist only in development builds')
    workspace().jobs.start({ kind: 'sample', title: 'Sample job' }, async (job) => {
      for (let step = 1; step <= SAMPLE_STEPS; step++) {
        await wait(SAMPLE_STEP_MS)
        // Asked after each wait, so about every 400 ms over the 8 seconds.
        job.checkCancelled()
        job.log(`Step ${step} done`)
        // A fraction up to 1: step 5 of 20 gives 0.25.
        job.progress(step / SAMPLE_STEPS, `step ${step} of ${SAMPLE_STEPS}`)
      }
    })
  },
}
