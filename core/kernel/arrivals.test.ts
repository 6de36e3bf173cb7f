/*
 * Watches a real temporary folder and checks which top-level names are offered as arrivals, and
 * when. Tests write either with `write`, as somebody outside the app would, or through
 * `workspace`, which counts as the app's own work. Since offers come only after a settle time,
 * they are polled for. Where nothing may come, the tests wait several settle times before they
 * look.
 */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const SETTLE_MS = 200
const watched = (dataRoot?: string) =>
  temporaryWorkspace({ watch: true, arrivals: true, arrivalSettleMs: SETTLE_MS, dataRoot })

test('what somebody dropped is offered once it has arrived whole', async () => {
  const { workspace, write, root } = await watched()
  // Time passes as the test says: a busy machine may take long from one piece to the next.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Runs even when an expectation fails; otherwise the later tests would inherit timers that never
  // fire by themselves.
  onTestFinished(() => void vi.useRealTimers())
  const told = vi.fn()
  workspace.onArrivals(told)
  await write('call.mp4', 'a')
  // Each round lets half the settle time pass and then changes the size. Six rounds make three
  // settle times in all, yet the file isn't offered, because every notice starts the wait anew.
  for (let n = 0; n < 6; n++) {
    await workspace.indexIdle()
    vi.advanceTimersByTime(SETTLE_MS / 2)
    await write('call.mp4', 'a'.repeat(n + 2)) // still being copied
    expect(workspace.arrivals()).toEqual([])
  }
  await write('Interviews/one.vtt', '1')
  await write('Interviews/deep/two.vtt', '2')
  // Not counted, so the folder is offered with two files.
  await write('Interviews/.hidden', '3')
  await expect.poll(() => workspace.arrivals()).toHaveLength(2)
  // Both settle at about the same time.
  expect(new Set(workspace.arrivals())).toEqual(
    new Set([
      { path: 'call.mp4', name: 'call.mp4', folder: false, files: 1 },
      { path: 'Interviews', name: 'Interviews', folder: true, files: 2 },
    ]),
  )
  await rm(join(root, 'call.mp4'))
  await expect.poll(() => workspace.arrivals()).toHaveLength(1)
  // Two offers and one withdrawal.
  expect(told).toHaveBeenCalledTimes(3)
})

test('nothing of the app, the agent or the layout is offered, and nothing empty', async () => {
  const { workspace, write, root } = await watched()
  await workspace.writeFile('by-the-app.md', 'x')
  await workspace.history.action({ actor: 'agent', label: 'Agent' }, async () => {
    await workspace.writeFile('agent/notes.md', 'x')
  })
  await write('studies/a/plan.md', 'x')
  await write('AGENTS.md', 'x')
  await write('.env', 'x')
  await mkdir(join(root, 'empty'))
  // Written last, so that once it is offered the others have had their chance. The extra wait
  // catches any that would come late.
  await write('last.md', 'x')
  await expect.poll(() => workspace.arrivals()).toHaveLength(1)
  await wait(SETTLE_MS * 3)
  expect(workspace.arrivals()).toMatchObject([{ path: 'last.md' }])
})

test('a dismissed name stays away, also the next time the Workspace opens', async () => {
  const { workspace, write, root, dataRoot } = await watched()
  await write('a.md', 'x')
  await expect.poll(() => workspace.arrivals()).toHaveLength(1)
  // The leading `./` must not matter, and the offer is gone as soon as the call is over.
  await workspace.dismissArrival('./a.md')
  expect(workspace.arrivals()).toEqual([])
  await workspace.close()

  const { openWorkspace } = await import('../index')
  // The same `dataRoot` leads to the state that was kept before closing; with another one the
  // dismissal would be unknown.
  const again = await openWorkspace(root, {
    dataRoot,
    arrivals: true,
    arrivalSettleMs: SETTLE_MS,
  })
  await write('a.md', 'xx')
  // Proof that arrivals work in the reopened Workspace, so the absence of `a.md` means something.
  await write('b.md', 'x')
  await expect.poll(() => again.arrivals()).toMatchObject([{ path: 'b.md' }])
  await again.close()
})

test('what arrives under the name of a folder that was sorted is offered', async () => {
  const { workspace, write } = await watched()
  const arrive = async () => {
    await write('Interviews/one.vtt', '1')
    await expect.poll(() => workspace.arrivals()).toMatchObject([{ path: 'Interviews' }])
  }
  await arrive()
  // Sorting empties the folder first. The dismissal is then forgotten because nothing of that name
  // is left, and the name can be offered again.
  await workspace.remove('Interviews/one.vtt')
  await workspace.dismissArrival('Interviews', { sorted: true })
  const state = join((await workspace.stateDir())!, 'state/arrivals.json')
  await expect.poll(() => readFile(state, 'utf8')).not.toContain('Interviews')
  await arrive()
  // The app had one of that name, too.
  await workspace.writeFile('Calls/one.vtt', '1')
  // Gives the app's own folder time to be recognised as such before it is removed. After the
  // removal, the name has to count as new again.
  await wait(SETTLE_MS * 3)
  await workspace.remove('Calls')
  await wait(SETTLE_MS * 3)
  await write('Calls/two.vtt', '2')
  await expect.poll(() => workspace.arrivals()).toHaveLength(2)
})

test('a sorted folder goes only when nothing is left in it', async () => {
  const { workspace, write, root } = await watched()
  // A file that programs leave behind doesn't keep a sorted folder alive, but `left.md` does, and
  // then its neighbour stays, too. A single file is never removed by sorting.
  await write('done/deep/.DS_Store', 'x')
  await write('half/left.md', 'x')
  await write('half/.DS_Store', 'x')
  await writeFile(join(root, 'file.md'), 'x')
  for (const path of ['done', 'half', 'file.md']) {
    await workspace.dismissArrival(path, { sorted: true })
  }
  expect(await workspace.exists('done')).toBe(false)
  expect(await workspace.exists('half/.DS_Store')).toBe(true)
  expect(await workspace.exists('file.md')).toBe(true)
  await expect(workspace.dismissArrival('.')).rejects.toThrow('Cannot dismiss the Workspace root')
})
