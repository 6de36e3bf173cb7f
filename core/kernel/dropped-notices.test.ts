/*
 * Runs the real tree watcher on a temporary folder while its source of system notices is replaced,
 * so that a test decides which changes are announced. Batches land in `told` as "kind path" lines,
 * and `splice(0)` empties that list between steps. What was never announced must then turn up
 * through `lookThrough`, a notice for a parent folder, or the passing of time.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'

/** A system that drops all notices but those that the test gives. */
const system = vi.hoisted(() => ({ tell: (_path: string) => {} }))
vi.mock('./watch-notices', () => ({
  startNotices: (_root: string, onNotice: (path: string) => void) => {
    system.tell = onNotice
    return { follow() {}, unfollow() {}, covers: () => true, close() {} }
  },
}))

// Other files' tests have loaded the real one, and go on with that.
vi.resetModules()
/**
 * Imported only after the mock is set and the modules are reset; a watcher loaded earlier would
 * hold on to the real notices.
 */
const { watchTree } = await import('./watcher')
afterAll(() => void vi.resetModules())

async function watched() {
  const root = await temporaryFolder('dropped')
  const at = (path: string) => join(root, path)
  await mkdir(at('a'))
  for (const name of ['a/old.md', 'a/same.md', 'a/told.md', 'a/gone.md'])
    await writeFile(at(name), 'x')
  const told: string[] = []
  const watcher = await watchTree({
    root,
    isIgnored: (path) => path.endsWith('.tmp'),
    batchMs: 10,
    onBatch: (batch) => told.push(...batch.map(({ kind, path }) => `${kind} ${path}`)),
  })
  onTestFinished(watcher.close)
  // Without a look before the changes there would be nothing settled to compare with; the files
  // made above must not count as news.
  await watcher.lookThrough()
  const changeMuch = async () => {
    await writeFile(at('a/old.md'), 'a teammate’s words')
    await writeFile(at('a/told.md'), 'told')
    // `isIgnored` covers this name, so it must be missing from every expected list.
    await writeFile(at('a/left-out.tmp'), '')
    await rm(at('a/gone.md'))
    await mkdir(at('new/deep'), { recursive: true })
    await writeFile(at('new/deep/n.md'), 'n')
  }
  return { watcher, told, at, changeMuch }
}

/**
 * In the order of the batch: a folder comes before what it holds. `a/same.md` was never touched,
 * and `a/told.md` has its own notice.
 */
const DROPPED = [
  'removed a/gone.md',
  'changed a/old.md',
  'added new',
  'added new/deep',
  'added new/deep/n.md',
]

test('a look through the tree tells what the system dropped, and nothing else', async () => {
  const { watcher, told, changeMuch } = await watched()
  await watcher.lookThrough()
  await watcher.idle()
  expect(told).toEqual([])
  await changeMuch()
  system.tell('a/told.md')
  await watcher.idle()
  expect(told.splice(0)).toEqual(['changed a/told.md'])
  await watcher.lookThrough()
  await watcher.idle()
  expect(told.splice(0)).toEqual(DROPPED)
  await watcher.lookThrough()
  await watcher.idle()
  expect(told).toEqual([])
})

test('one notice for many changes tells them all, and a late one what is there by now', async () => {
  const { watcher, told, at, changeMuch } = await watched()
  await changeMuch()
  await writeFile(at('a/gone.md'), 'back')
  // `a/gone.md` was removed and written again before its notice, so it counts as changed. The
  // notice for `new` alone brings the two entries below it.
  for (const path of ['new', 'a/gone.md']) system.tell(path)
  await watcher.idle()
  expect(told.splice(0)).toEqual(['changed a/gone.md', ...DROPPED.slice(2)])
  await rm(at('new/deep/n.md'))
  for (const path of ['new/deep', 'new/deep/n.md', 'new/deep/n.md']) system.tell(path)
  await watcher.idle()
  expect(told).toEqual(['removed new/deep/n.md'])
})

test('one notice that comes through is enough for the others, and without any nobody looks', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { told, changeMuch } = await watched()
  expect(vi.getTimerCount()).toBe(1) // for the Workspace's own folder
  await changeMuch()
  system.tell('a/told.md')
  await expect
    .poll(() => {
      // Each poll moves the faked clock on by a minute, so the test needn't wait for the watcher's
      // own delay.
      vi.advanceTimersByTime(60_000)
      return told
    })
    .toEqual(expect.arrayContaining(DROPPED))
})
