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

test('a burst of changes is told at its start and its end, a lone one soon', async () => {
  vi.useFakeTimers()
  const { onWorkspaceChange } = await import('./workspace-changes')
  const told: number[] = []
  const stop = onWorkspaceChange((changes) => void told.push(changes.length))
  const one: ChangeEvent = { path: 'a.md', kind: 'changed', nodeKind: 'file' }
  for (let n = 0; n < 50; n++) {
    change([one])
    await vi.advanceTimersByTimeAsync(n % 2 ? 20 : 100)
  }
  await vi.advanceTimersByTimeAsync(1000)
  expect(told).toEqual([1, 49])

  change([one])
  await vi.advanceTimersByTimeAsync(100)
  expect(told).toEqual([1, 49, 1])
  stop()
})
