/*
 * Checks that a failed job counts as failed only until a later job of the same kind and subject is
 * in the list.
 */
import { expect, test } from 'vitest'
import type { Job, JobState } from '../../../core/kernel/model/jobs'
import { jobsInOrder, statusText } from './job-order'

const job = (id: string, state: JobState, subject: string | null = null) =>
  ({ id, kind: 'research.transcribe', state, subject }) as Job

test('failed jobs are named and stand first, until they are tried again', () => {
  const jobs = [job('a', 'failed', 'S01'), job('b', 'failed', 'S02'), job('c', 'done')]
  expect(statusText(jobs)).toBe('2 jobs failed')
  expect(jobsInOrder(jobs).map(({ id }) => id)).toEqual(['b', 'a', 'c'])
  // Same kind and subject as `a`, so only `b` still counts as failed, whatever becomes of `d`.
  jobs.push(job('d', 'running', 'S01'))
  expect(statusText(jobs)).toBe('1 job, 1 failed')
  jobs.push(job('e', 'done', 'S02'))
  expect(jobsInOrder(jobs).map(({ id }) => id)).toEqual(['e', 'd', 'c', 'b', 'a'])
})
