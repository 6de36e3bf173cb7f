/*
 * Drives a job runner through queueing, cancelling, failing and its limits, then through a
 * Workspace's History. Where a state has to be looked at while a job runs, the work is held: it
 * waits on a promise that the test resolves, so the test decides when it ends. The last test takes
 * the Workspace's own runner, because it needs real entries to record into; the others make a
 * fresh one, whose ids begin at `job-1`.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import { createJobRunner } from './jobs'
import type { JobContext } from './model/jobs'

const JOB = { kind: 'sample', title: 'Sample' }

/** Work that ends when it is told to, and hands out its context. */
function heldWork() {
  let release!: () => void
  const end = new Promise<void>((resolve) => {
    release = resolve
  })
  // Filled when the runner calls the work, which is a step after `start`: a test has to wait
  // before it asks for the context.
  let context: JobContext | undefined
  const work = async (given: JobContext) => {
    context = given
    await end
    return 'value'
  }
  return { work, release, context: () => context! }
}

test('two jobs run at once, the others in the order they came', async () => {
  const runner = createJobRunner()
  const held = [1, 2, 3, 4].map(heldWork)
  const started = held.map(({ work }) => runner.start(JOB, work))
  const states = () => runner.list().map((job) => job.state)
  expect(states()).toEqual(['running', 'running', 'queued', 'queued'])
  await wait()
  held[1]!.release()
  expect(await started[1]!.result).toBe('value')
  // Job 2 gave its place to job 3 in the same step that settled its result, so the waiting test
  // already finds 3 running.
  expect(states()).toEqual(['running', 'done', 'running', 'queued'])
  expect(runner.get('job-2')).toMatchObject({ progress: 1, error: null })
  // Queued jobs count as active too: 1 and 3 run, 4 waits.
  expect(runner.activeCount()).toBe(3)
  for (const { release } of held) release()
  await runner.idle()
  expect(states()).toEqual(['done', 'done', 'done', 'done'])
  runner.clearFinished()
  expect(runner.list()).toEqual([])
})

test('a queued job is cancelled at once, a running one when its work ends', async () => {
  const runner = createJobRunner({ concurrency: 1 })
  const seen: string[] = []
  runner.onChange((jobs) => seen.push(jobs.map(({ state }) => state).join()))
  const running = heldWork()
  const first = runner.start(JOB, running.work)
  // Fails the test should the cancelled job run after all.
  const second = runner.start(JOB, () => expect.unreachable())
  const third = runner.start({ ...JOB, cancellable: false }, () => 'always')
  await wait()
  running.context().progress(0.5, 'Half')
  runner.cancelAll()
  await expect(second.result).rejects.toThrow('Cancelled')
  expect(runner.get(first.id)).toMatchObject({ state: 'running', detail: 'Cancelling…' })
  // A late report may replace the detail, but leaves `cancelling` as it is.
  running.context().progress(0.5, 'Still at it')
  expect(runner.get(first.id)?.cancelling).toBe(true)
  expect(running.context().signal.aborted).toBe(true)
  expect(() => running.context().checkCancelled()).toThrow('Cancelled')
  // The work still returns 'value', yet the job ends as cancelled, since its signal was aborted.
  running.release()
  await expect(first.result).rejects.toThrow('Cancelled')
  expect(runner.get(first.id)).toMatchObject({ state: 'cancelled', detail: null, progress: 0.5 })
  expect(await third.result).toBe('always')
  // Two have ended and `job-9` never was, so nothing is left to cancel. `map` hands over an index
  // as well, which `cancel` leaves alone.
  expect([first.id, third.id, 'job-9'].map(runner.cancel)).toEqual([false, false, false])
  expect(seen.at(-1)).toBe('cancelled,cancelled,done')
})

test.each([
  [new Error('No disk\nat line 3'), 'No disk'],
  [new TypeError(''), 'TypeError'],
  ['Words', 'Words'],
  [{}, 'The job failed for an unknown reason'],
])('a job that fails with %j says %j', async (problem, message) => {
  const runner = createJobRunner()
  const { id, result } = runner.start(JOB, () => {
    throw problem
  })
  // The starter gets the very thing that was thrown; the job holds a text made from it.
  await expect(result).rejects.toBe(problem)
  expect(runner.get(id)).toMatchObject({ state: 'failed', error: message })
})

test('progress stays between 0 and 1, and logs and lists stay short', async () => {
  const runner = createJobRunner({ keepFinished: 2, maxLogLines: 3 })
  const shown: (number | null)[] = []
  const { id, result } = runner.start(JOB, ({ progress, log }) => {
    for (const fraction of [1.7, -1, null]) {
      progress(fraction, 'Step')
      shown.push(runner.get('job-1')!.progress)
    }
    progress(0.2)
    expect(runner.get('job-1')!.detail).toBe('Step')
    // Four lines into a log of three: 'a' is dropped.
    for (const line of 'abcd') log(line)
  })
  await result
  expect(shown).toEqual([1, 0, null])
  expect([runner.logs(id), runner.get(id)!.logLines]).toEqual([['b', 'c', 'd'], 3])
  for (let n = 0; n < 2; n++) await runner.start(JOB, () => n).result
  expect(runner.list().map((job) => job.id)).toEqual(['job-2', 'job-3'])
})

test('a job records into the action that started it, however late it runs', async () => {
  const { workspace } = await temporaryWorkspace()
  const { history, jobs } = workspace
  // They take the two places a runner has by default, so that the writing jobs wait until the
  // actions that started them are over.
  const held = [1, 2].map(heldWork)
  for (const { work } of held) jobs.start(JOB, work)
  const start = (name: string) =>
    history.within(`Import ${name}`, async () => {
      await workspace.writeFile(`${name}.md`, '1')
      jobs.start(JOB, () => workspace.writeFile(`${name}-text.md`, '2'))
    })
  await Promise.all([start('a'), start('b')])
  for (const { release } of held) release()
  await jobs.idle()
  const entries = await history.list()
  const shown = entries.map(({ label, files }) => `${label}: ${files.map(({ path }) => path)}`)
  expect(shown.sort()).toEqual(['Import a: a.md,a-text.md', 'Import b: b.md,b-text.md'])
})
