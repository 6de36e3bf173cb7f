/*
 * Plays bursts of changes on fake timers to see how they are gathered into batches. The bridge is
 * mocked so that `change` holds the listener the module registers, and calling it stands for a
 * change in the Workspace.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import type { ChangeEvent } from '../../core/kernel/model/files'

let change = (_batch: ChangeEvent[]) => {}
vi.mock('../bridge/quillmoor', () => ({
  quillmoor: {
    workspace: {
      onChanged(listener: typeof change) {
        change = listener
        return () => {}
      },
    },
  },
}))

// Other files' tests have loaded the real one, and go on with that.
vi.resetModules()
afterAll(() => void vi.resetModules())
afterEach(() => void vi.useRealTimers())

test.each([
  ['start and end', 1000, [1, 49]],
  ['start and end, and meanwhile,', 100, [1, 34, 15]],
])(
  'a burst is told at its %s where reading takes %d ms, a lone change soon',
  async (_, readingMs, expected) => {
    vi.useFakeTimers()
    // A fresh module for each row: `toldAt` and `readingMs` of the last one would shift the waits.
    vi.resetModules()
    const { onWorkspaceChange } = await import('./workspace-changes')
    const told: number[] = []
    const stop = onWorkspaceChange((changes) => {
      told.push(changes.length)
      return new Promise((read) => setTimeout(read, readingMs))
    })
    const one: ChangeEvent = { path: 'a.md', kind: 'changed', nodeKind: 'file' }
    for (let n = 0; n < 50; n++) {
      change([one])
      await vi.advanceTimersByTimeAsync(n % 2 ? 20 : 100)
    }
    await vi.advanceTimersByTimeAsync(2000)
    // With readings of 100 ms the second batch opens at 100 ms and is told 2000 ms later, with 34
    // changes.
    expect(told).toEqual(expected)

    change([one])
    await vi.advanceTimersByTimeAsync(100)
    expect(told).toEqual([...expected, 1])
    stop()
  },
)
