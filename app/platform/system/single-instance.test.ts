import { spawnSync } from 'node:child_process'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { beOnlyInstance } from './single-instance'

const socketIn = async () => join(await temporaryFolder('data'), 'window.sock')

test('of several starts at once after a crash, exactly one goes on', async () => {
  const socket = await socketIn()
  const crash = `require('net').createServer().listen(process.argv[1], () => process.kill(process.pid, 'SIGKILL'))`
  spawnSync(process.execPath, ['-e', crash, socket])
  let asked = 0
  const starts = await Promise.all([1, 2, 3, 4].map(() => beOnlyInstance(socket, () => asked++)))
  const running = starts.filter((letGo) => letGo !== null)
  expect([running.length, asked]).toEqual([1, 3])
  running[0]?.()
})

test('an app that is too busy to answer still runs', async () => {
  const socket = await socketIn()
  const busy = createServer(() => undefined)
  await new Promise<void>((listening) => busy.listen(socket, listening))
  onTestFinished(() => void busy.close())
  expect(await beOnlyInstance(socket, () => undefined)).toBeNull()
})
