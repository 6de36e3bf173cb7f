/*
 * Checks the order of queued steps by the notes they leave: each writes its name when it begins
 * and when it ends, so steps that overlap show up as a b a b. The Workspaces are plain objects
 * without a state folder, so the queues in memory are at work here and no lock files.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { serially } from './serially'

/** Steps that note when they begin and end: `a a b b` when they took turns. */
function notebook() {
  const notes: string[] = []
  const step =
    (name: string, inside: () => unknown = () => undefined) =>
    async () => {
      notes.push(name)
      // The pause lets another step begin in between if nothing holds it back; without it an
      // overlap could go unnoticed.
      await wait(5)
      await inside()
      notes.push(name)
    }
  return { step, read: () => notes.join(' ') }
}

test('steps of one Workspace take turns, also after one that failed; others don’t wait', async () => {
  const { step, read } = notebook()
  const workspace = {}
  const fail = () => Promise.reject(new Error('no'))
  // The failing step is queued first, so a and b show that the queue goes on after a failure.
  const second = serially(workspace, fail)
  await Promise.all([
    serially(workspace, step('a')),
    expect(second).rejects.toThrow('no'),
    serially(workspace, step('b')),
  ])
  expect(read()).toBe('a a b b')
  // A step of another Workspace has a queue of its own; if it waited for the outer step, this line
  // would hang.
  await serially(workspace, () => serially({}, step('other')))
})

test('a step that queues again runs at once, and its own steps take turns', async () => {
  const { step, read } = notebook()
  const workspace = {}
  const nested = () =>
    Promise.all([
      serially(workspace, step('b')),
      serially(
        workspace,
        step('c', () => serially(workspace, step('d'))),
      ),
    ])
  await Promise.all([serially(workspace, step('a', nested)), serially(workspace, step('e'))])
  // Inside a, its steps b and c take turns, and d runs within c, which waits for it. The step e
  // was queued outside a, so it comes after all of them.
  expect(read()).toBe('a b b c d d c a e e')
})

test('what a step left behind joins the queue of everybody', async () => {
  const { step, read } = notebook()
  const workspace = {}
  let late: Promise<unknown> = Promise.resolve()
  let unwaited: Promise<unknown> = Promise.resolve()
  await serially(workspace, async () => {
    unwaited = serially(workspace, step('unwaited'))
    // A job goes on after the step that started it.
    late = wait(20).then(() => serially(workspace, step('late')))
  })
  await Promise.all([
    late,
    unwaited,
    serially(
      workspace,
      step('next', () => wait(20)),
    ),
  ])
  // The unwaited step still belongs to the ended one and holds up next. The late one is queued
  // after about 20 ms, while next is running; its starter has ended, so it goes to the back of the
  // common queue.
  expect(read()).toBe('unwaited unwaited next next late late')
})
