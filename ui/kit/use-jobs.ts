import type { Job } from '../../core/kernel/model/jobs'
import { quillmoor } from '../bridge/quillmoor'
import { usePushed } from './use-pushed'

const NO_JOBS: readonly Job[] = []

/** The open Workspace's jobs, in the order they were started. */
export const useJobs = (): readonly Job[] =>
  usePushed(NO_JOBS, quillmoor.jobs.list, quillmoor.jobs.onChanged)
