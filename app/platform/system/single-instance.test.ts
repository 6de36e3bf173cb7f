/*
 * Tries beOnlyInstance on real sockets in a temporary folder: one left by a killed process, one
 * whose owner never answers, and one whose owner says it is ending. A start that wins gets a
 * function to let go, and one that gives way gets null.
 */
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
  // Returns once the child has killed itself, so the dead socket is there before the four starts
  // begin.
  spawnSync(process.execPath, ['-e', crash, socket])
  let asked = 0
  const show = () => {
    asked++
    return 'shown' as const
  }
  const starts = await Promise.all([1, 2, 3, 4].map(() => beOnlyInstance(socket, show)))
  const running = starts.filter((letGo) => letGo !== null)
  // The winner clears the dead socket and listens; the other three reach it and each asks once.
  expect([running.length, asked]).toEqual([1, 3])
  running[0]?.()
})

test('an app that is too busy to answer still runs', async () => {
  const socket = await socketIn()
  // It takes connections but never writes, so the client gives up after its 2000 ms and counts the
  // app as running.
  const busy = createServer(() => undefined)
  await new Promise<void>((listening) => busy.listen(socket, listening))
  onTestFinished(() => void busy.close())
  expect(await beOnlyInstance(socket, () => 'shown')).toBeNull()
})

test('a start while the app ends waits for it and takes its place', async () => {
  const socket = await socketIn()
  const ending = createServer((client) => {
    client.write('ending\n')
    // The waiting client sees its connection close after 300 ms. By then the server no longer
    // listens, so one start can take the socket and the other finds that one running.
    setTimeout(() => ending.close(() => undefined) && client.end(), 300)
  })
  await new Promise<void>((listening) => ending.listen(socket, listening))
  const starts = await Promise.all([1, 2].map(() => beOnlyInstance(socket, () => 'shown')))
  expect(starts.filter((letGo) => letGo !== null)).toHaveLength(1)
  for (const letGo of starts) letGo?.()
})
