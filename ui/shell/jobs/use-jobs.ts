/*
 * Keeps a component's list of jobs current, from one request and the pushes around it.
 */
import { useEffect, useState } from 'react'
import type { Job } from '../../../core/kernel/model/jobs'
import { quillmoor } from '../../bridge/quillmoor'

/** The open Workspace's jobs, in the order they were started. */
export function useJobs(): readonly Job[] {
  const [jobs, setJobs] = useState<readonly Job[]>([])
  useEffect(() => {
    let pushed = false
    const stop = quillmoor.jobs.onChanged((list) => {
      pushed = true
      setJobs(list)
    })
    quillmoor.jobs
      .list()
      .then((list) => {
        // An answer that comes after a push is dropped, or it could put an older list back.
        if (!pushed) setJobs(list)
      })
      .catch(() => {})
    return stop
  }, [])
  return jobs
}
