/*
 * Checks that one listener's error stops neither the other listeners of its message nor the
 * messages after it.
 */
import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { Connection } from './connection'

test('a listener that fails loses neither the others nor what came with its message', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const fromBrowser = new PassThrough()
  const session = new Connection(new PassThrough(), fromBrowser).session()
  const heard: string[] = []
  session.on('a', () => {
    throw new Error('a fault')
  })
  for (const method of ['a', 'b']) session.on(method, () => void heard.push(method))
  // Both messages arrive in one piece, so an error that escaped the first would lose the second.
  fromBrowser.write('{"method":"a"}\0{"method":"b"}\0')
  await expect.poll(() => heard).toEqual(['a', 'b'])
  expect(told).toHaveBeenCalledOnce()
  told.mockRestore()
})
